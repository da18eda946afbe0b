import { Page } from '../../app/kit/Page.tsx';
import { t } from '../../app/texts/texts.ts';
import { placesGpx } from '../placesGpx.ts';
import { gpxFileName, saveGpx } from '../savedGpx.ts';
import { DeviceItem, ExportCard, OnDeviceCard, SendCard } from './GarminCards.tsx';
import type { GarminKind } from './garminBoard.ts';
import { type GarminPoiPreview, isGarminWaypointFile, listGarminPoiPreviews } from './garminGpx.ts';
import { useGarminBoard } from './useGarminBoard.ts';

const places: GarminKind<GarminPoiPreview> = {
  isWanted: isGarminWaypointFile,
  list: listGarminPoiPreviews,
  save: ({ waypoint }) => saveGpx(gpxFileName(waypoint.name, 'poi'), placesGpx([waypoint])),
};

export function GarminPoiScreen() {
  const board = useGarminBoard(places);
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
        {(place) => {
          const { name, latitude, longitude } = place.waypoint;
          return (
            <DeviceItem
              key={`${place.volumeIndex}/${place.fileName}/${place.position}`}
              board={board}
              item={place}
              name={name}
              detail={t.poiCoords(latitude, longitude)}
              points={[{ lat: latitude, lon: longitude }]}
            />
          );
        }}
      </OnDeviceCard>
    </Page>
  );
}
