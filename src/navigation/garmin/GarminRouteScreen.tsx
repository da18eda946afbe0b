import { Button } from '../../app/kit/Button.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { StatusLine } from '../../app/kit/StatusLine.tsx';
import { t } from '../../app/texts/texts.ts';
import { useStore } from '../../base/store.ts';
import { readGpxDirFile } from '../../devices/garmin/garminStorage.ts';
import { routeStats } from '../routeTexts.ts';
import { saveGpx } from '../savedGpx.ts';
import { DeviceItem, ExportCard, OnDeviceCard, SendCard } from './GarminCards.tsx';
import { type GarminBoard, type GarminKind, isGarminBusy } from './garminBoard.ts';
import { type GarminRoutePreview, isGarminRouteFile, listGarminRoutePreviews } from './garminGpx.ts';
import { useGarminBoard } from './useGarminBoard.ts';

const routes: GarminKind<GarminRoutePreview> = {
  isWanted: isGarminRouteFile,
  list: listGarminRoutePreviews,
  save: async ({ volumeIndex, fileName }) => saveGpx(fileName, await readGpxDirFile(volumeIndex, fileName)),
};

export function GarminRouteScreen() {
  const board = useGarminBoard(routes);
  return (
    <Page>
      <SendCard
        board={board}
        title={t.garminRouteSendSection}
        description={t.garminRouteSendDesc}
        buttonLabel={t.garminRouteSendBtn}
        doneText={t.garminRouteSendDone}
      />
      <PinsCard board={board} />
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
