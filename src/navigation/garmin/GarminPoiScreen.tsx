import { Page } from '../../app/kit/Page.tsx';
import { t } from '../../app/texts/texts.ts';
import { useStore } from '../../base/store.ts';
import { ItemButton } from '../ItemButton.tsx';
import { MapItem } from '../MapItem.tsx';
import { placesGpx } from '../placesGpx.ts';
import { gpxFileName, saveGpx } from '../savedGpx.ts';
import { ExportCard, OnDeviceCard, SendCard } from './GarminCards.tsx';
import type { GarminBoard, GarminKind } from './garminBoard.ts';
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
        {(place) => <PlaceItem key={keyOf(place)} board={board} place={place} />}
      </OnDeviceCard>
    </Page>
  );
}

const keyOf = ({ volumeIndex, fileName, position }: GarminPoiPreview) =>
  `${volumeIndex}/${fileName}/${position}`;

function PlaceItem({ board, place }: { board: GarminBoard<GarminPoiPreview>; place: GarminPoiPreview }) {
  const { saving } = useStore(board);
  const { name, latitude, longitude } = place.waypoint;
  return (
    <MapItem
      name={name}
      detail={t.poiCoords(latitude, longitude)}
      points={[{ lat: latitude, lon: longitude }]}
    >
      <ItemButton
        label={t.poiItemExportBtn}
        of={name}
        loading={saving === place}
        disabled={saving !== null}
        onPress={() => board.saveOne(place)}
      />
    </MapItem>
  );
}
