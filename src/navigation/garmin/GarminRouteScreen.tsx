/*
 * Shows the routes of a Garmin device next to the phone's route library, and sends routes from the
 * library to the memory card or to other connected devices. Two stores carry the state: the board
 * for the Garmin device and its cards, and the sender for the other devices. A press on a library
 * route builds the list of possible targets, asks the user, scrolls to the top and starts the
 * chosen transfer. The library is read again as the board's sending phase changes, because a
 * picked file is saved there too.
 */
import { useEffect, useRef, useState } from 'react';
import type { ScrollView } from 'react-native';
import { showError } from '../../app/errors.ts';
import { Button } from '../../app/kit/Button.tsx';
import { Column, Columns, Row } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { StatusLine } from '../../app/kit/StatusLine.tsx';
import { t } from '../../app/texts/texts.ts';
import { useReadOnFocus } from '../../app/useReadOnFocus.ts';
import { either, labelled } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { withEjectHint } from '../../phone/drives.ts';
import { getLibraryGpx, listLibrary, type RouteLibraryEntry } from '../routeLibrary.ts';
import { askWhereToSend } from '../routes/askWhereToSend.ts';
import { createDeviceSending, type DeviceSender } from '../routes/deviceSending.ts';
import { LibraryCard } from '../routes/LibraryCard.tsx';
import { SendingStatus } from '../routes/SendingStatus.tsx';
import { useOtherDevices } from '../routes/useOtherDevices.ts';
import { routeStats } from '../routeTexts.ts';
import { ExportCard, noCardText, OnDeviceCard, SendCard } from './GarminCards.tsx';
import { cardOf, type GarminBoard, hasChoice, isGarminBusy } from './garminBoard.ts';
import type { GarminRoutePreview } from './garminGpx.ts';
import { garminRoutes } from './garminKinds.ts';
import { useGarminBoard } from './useGarminBoard.ts';

export function GarminRouteScreen() {
  const board = useGarminBoard(garminRoutes);
  // The function is passed without being called, so React creates one sender on the first render
  // and keeps it. A new one per render would lose the state of a running transfer.
  const [sender] = useState(createDeviceSending);
  // Lets a send from the library scroll up to the first column, where the status of both stores is
  // shown.
  const page = useRef<ScrollView>(null);
  return (
    <Page isWide scrollRef={page}>
      <Columns>
        <Column>
          <SendCard
            board={board}
            title={t.garminRouteSendSection}
            description={t.garminRouteSendDesc}
            buttonLabel={t.garminRouteSendBtn}
            doneText={t.garminRouteSendDone}
          >
            <SendingStatus sender={sender} />
          </SendCard>
          <PinsCard board={board} />
        </Column>
        <Column>
          <LibraryForDevice
            board={board}
            sender={sender}
            onSend={() => page.current?.scrollTo({ y: 0, animated: false })}
          />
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
            describe={(route) => ({
              key: `${route.volumeIndex}/${route.fileName}`,
              name: route.name,
              detail: routeStats(route, route.pointCount),
              points: route.points,
            })}
          />
        </Column>
      </Columns>
    </Page>
  );
}

interface LibraryForDeviceProps {
  board: GarminBoard<GarminRoutePreview>;
  sender: DeviceSender;
  /** The outcome is shown at the top of the page. */
  onSend(): void;
}

/** The route library. Its routes can be sent to this device, and to connected bike computers. */
function LibraryForDevice({ board, sender, onSend }: LibraryForDeviceProps) {
  // The middle value of the result isn't needed here. The reading function is also called after
  // changes to the library.
  const [library, , readLibrary] = useReadOnFocus(listLibrary, []);
  const isBoardBusy = useStore(board, isGarminBusy);
  const { sendingTo } = useStore(sender);
  const { sending } = useStore(board);
  // A file that was picked for the device is saved to the library too.
  useEffect(() => {
    // While the user is still picking, there is no new file to find. The later phases each trigger
    // a reading, as does the first render.
    if (sending !== 'picking') readLibrary();
  }, [sending, readLibrary]);
  // The card forms below already cover the Garmin device of this screen, so devices whose id
  // starts with 'garmin' are left out of the other targets.
  const bikes = useOtherDevices(sender).filter(({ device }) => !device.startsWith('garmin'));
  const askToSend = (entry: RouteLibraryEntry) => {
    // Read at the moment of the press and not from the last render. The same card then goes into
    // the labels and into the send calls, so they agree even if the choice changes while the
    // question is open.
    const card = cardOf(board.get());
    // The chosen device is shown far above, so these labels repeat its name.
    const labelFor = (form: string) => (hasChoice(board.get()) ? labelled(card?.name ?? '', form) : form);
    const forms = [
      {
        name: labelFor(either('Only the route', 'Itinéraire seul')),
        // With an entry the board sends that library route. Called without one, as in SendCard, it
        // lets the user pick a file.
        send: () => board.sendFile(entry, card),
      },
      { name: labelFor(t.garminEtrexTrackBtn), send: () => board.sendPinned('track', entry, card) },
      { name: labelFor(t.garminEtrexRouteBtn), send: () => board.sendPinned('route', entry, card) },
    ];
    const toBikes = bikes.map(({ name, send }) => ({
      name,
      // The GPX is read only once this target is chosen. As the function is async, a failed
      // reading becomes a rejected promise, which choose passes to showError.
      send: async () => send({ name: entry.name, source: await getLibraryGpx(entry.id) }),
    }));
    const choose = ({ send }: (typeof forms)[number]) => {
      // Scrolls first, so the progress is in view from the start of the transfer.
      onSend();
      send().catch(showError);
    };
    // Without a card the three forms are left out and only the other devices remain. The text
    // about the missing card goes along for the question to use.
    askWhereToSend(entry.name, [...(card ? forms : []), ...toBikes], choose, noCardText());
  };
  return (
    <LibraryCard
      library={library}
      onLibraryChanged={readLibrary}
      isSending={isBoardBusy || sendingTo !== null}
      onSend={askToSend}
    />
  );
}

/** The device only draws a line. These two forms also say where to turn. */
function PinsCard({ board }: { board: GarminBoard<GarminRoutePreview> }) {
  const { pinsText, cards } = useStore(board);
  // The hook stands on the left of the || so that it runs on every render. On the right it would
  // be skipped while the left side is true, and the order of hooks would change.
  const blocked = useStore(board, isGarminBusy) || !cards.length;
  return (
    <Section title={t.garminEtrexSection} description={t.garminEtrexDesc}>
      <Row>
        <Button label={t.garminEtrexTrackBtn} disabled={blocked} onPress={() => board.sendPinned('track')} />
        <Button label={t.garminEtrexRouteBtn} disabled={blocked} onPress={() => board.sendPinned('route')} />
      </Row>
      {pinsText !== '' && <StatusLine text={withEjectHint(pinsText, 'card')} />}
    </Section>
  );
}
