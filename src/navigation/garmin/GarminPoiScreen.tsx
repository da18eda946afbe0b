/*
 * Shows the POIs of a Garmin device, with cards to send a file, export the files and list the
 * places. The places kind given to the board decides what is read and accepted, and the three
 * cards work on that one board.
 */
import { Column, Columns } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { t } from '../../app/texts/texts.ts';
import { writtenPlace } from '../../base/typedPlace.ts';
import { ExportCard, OnDeviceCard, SendCard } from './GarminCards.tsx';
import { garminPlaces } from './garminKinds.ts';
import { useGarminBoard } from './useGarminBoard.ts';

export function GarminPoiScreen() {
  // One file can hold many places, so the list key below joins drive, file name and position in
  // the file. Two places of the same name in one file thus stay separate rows.
  const board = useGarminBoard(garminPlaces);
  return (
    <Page isWide>
      <Columns>
        <Column>
          <SendCard
            board={board}
            title={t.garminPoiSendSection}
            description={t.garminPoiSendDesc}
            buttonLabel={t.garminPoiSendBtn}
            doneText={t.garminPoiSendDone}
          />
          <ExportCard
            board={board}
            title={t.garminPoiRetrieveSection}
            description={t.garminPoiRetrieveDesc}
            buttonLabel={t.garminPoiRetrieveBtn}
            doneText={t.garminPoiRetrieveDone}
          />
        </Column>
        <Column>
          <OnDeviceCard
            board={board}
            title={t.garminPoiOnDeviceSection}
            readingText={t.garminPoiOnDeviceReading}
            emptyText={t.garminPoiOnDeviceEmpty}
            describe={({ volumeIndex, fileName, position, waypoint }) => ({
              key: `${volumeIndex}/${fileName}/${position}`,
              name: waypoint.name,
              detail: writtenPlace(waypoint),
              points: [waypoint],
            })}
          />
        </Column>
      </Columns>
    </Page>
  );
}
