import { Page } from '../../app/kit/Page.tsx';
import { t } from '../../app/texts/texts.ts';
import { writtenPlace } from '../../base/typedPlace.ts';
import { DeviceItem, ExportCard, OnDeviceCard, SendCard } from './GarminCards.tsx';
import { garminPlaces } from './garminKinds.ts';
import { useGarminBoard } from './useGarminBoard.ts';

export function GarminPoiScreen() {
  const board = useGarminBoard(garminPlaces);
  return (
    <Page>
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
      <OnDeviceCard
        board={board}
        title={t.garminPoiOnDeviceSection}
        readingText={t.garminPoiOnDeviceReading}
        emptyText={t.garminPoiOnDeviceEmpty}
      >
        {(place) => (
          <DeviceItem
            key={`${place.volumeIndex}/${place.fileName}/${place.position}`}
            board={board}
            item={place}
            name={place.waypoint.name}
            detail={writtenPlace(place.waypoint)}
            points={[place.waypoint]}
          />
        )}
      </OnDeviceCard>
    </Page>
  );
}
