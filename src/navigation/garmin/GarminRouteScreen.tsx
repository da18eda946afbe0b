import { useRef } from 'react';
import type { ScrollView } from 'react-native';
import { Button } from '../../app/kit/Button.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { StatusLine } from '../../app/kit/StatusLine.tsx';
import { t } from '../../app/texts/texts.ts';
import { useReadOnFocus } from '../../app/useReadOnFocus.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { listLibrary, type RouteLibraryEntry } from '../routeLibrary.ts';
import { askWhereToSend } from '../routes/askWhereToSend.ts';
import { LibraryCard } from '../routes/LibraryCard.tsx';
import { routeStats } from '../routeTexts.ts';
import { DeviceItem, ExportCard, noCardText, OnDeviceCard, SendCard } from './GarminCards.tsx';
import { type GarminBoard, isGarminBusy } from './garminBoard.ts';
import type { GarminRoutePreview } from './garminGpx.ts';
import { garminRoutes } from './garminKinds.ts';
import { useGarminBoard } from './useGarminBoard.ts';

export function GarminRouteScreen() {
  const board = useGarminBoard(garminRoutes);
  const page = useRef<ScrollView>(null);
  return (
    <Page scrollRef={page}>
      <SendCard
        board={board}
        title={t.garminRouteSendSection}
        description={t.garminRouteSendDesc}
        buttonLabel={t.garminRouteSendBtn}
        doneText={t.garminRouteSendDone}
      />
      <PinsCard board={board} />
      <LibraryForDevice board={board} onSend={() => page.current?.scrollTo({ y: 0 })} />
      <ExportCard
        board={board}
        title={t.garminRouteExportSection}
        description={t.garminRouteExportDesc}
        buttonLabel={t.garminRouteExportBtn}
        doneText={t.garminRouteExportDone}
      />
      <OnDeviceCard
        board={board}
        title={t.garminRouteOnDeviceSection}
        readingText={t.garminRouteOnDeviceReading}
        emptyText={t.garminRouteOnDeviceEmpty}
      >
        {(route) => (
          <DeviceItem
            key={`${route.volumeIndex}/${route.fileName}`}
            board={board}
            item={route}
            name={route.name}
            detail={routeStats(route, route.pointCount)}
            points={route.points}
          />
        )}
      </OnDeviceCard>
    </Page>
  );
}

/** The routes that the phone keeps, which can go to the device too. */
function LibraryForDevice({ board, onSend }: { board: GarminBoard<GarminRoutePreview>; onSend(): void }) {
  const [library, , readLibrary] = useReadOnFocus(listLibrary, []);
  const isSending = useStore(board, isGarminBusy);
  const askToSend = (entry: RouteLibraryEntry) => {
    const forms = [
      { name: either('The route alone', 'La route seule'), send: () => board.sendFile(entry) },
      { name: t.garminEtrexTrackBtn, send: () => board.sendBuilt('track', entry) },
      { name: t.garminEtrexRouteBtn, send: () => board.sendBuilt('route', entry) },
    ];
    const choose = (form: (typeof forms)[number]) => {
      // Where its outcome is told.
      onSend();
      form.send();
    };
    askWhereToSend(entry.name, board.hasCard ? forms : [], choose, noCardText());
  };
  return (
    <LibraryCard library={library} onLibraryChanged={readLibrary} isSending={isSending} onSend={askToSend} />
  );
}

/** The device draws a line and tells no turns: these forms do. */
function PinsCard({ board }: { board: GarminBoard<GarminRoutePreview> }) {
  const { builtText } = useStore(board);
  const blocked = useStore(board, isGarminBusy) || !board.hasCard;
  return (
    <Section title={t.garminEtrexSection} description={t.garminEtrexDesc}>
      <Row>
        <Button label={t.garminEtrexTrackBtn} disabled={blocked} onPress={() => board.sendBuilt('track')} />
        <Button label={t.garminEtrexRouteBtn} disabled={blocked} onPress={() => board.sendBuilt('route')} />
      </Row>
      {builtText !== '' && <StatusLine text={builtText} />}
    </Section>
  );
}
