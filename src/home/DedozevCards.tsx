import { View } from 'react-native';
import { Button } from '../app/kit/Button.tsx';
import { t } from '../app/texts/texts.ts';
import { kilometres } from '../base/figures.ts';
import { type DedozevDeviceLog, realTrackPoints } from '../devices/sync/dedozevLog.ts';
import { TrackPreview } from '../maps/TrackPreview.tsx';
import type { DeviceHistory } from '../navigation/dedozev/travelHistory.ts';
import { CardLine, CardTitle } from './DeviceLines.tsx';
import type { HomeState } from './homeState.ts';
import { DeviceCard } from './layout.tsx';

/** A wider map would show more than the earth when the places lie far apart. */
const PLACES_MAP_WIDTH = 640;

interface DedozevCardsProps {
  state: HomeState;
  onExport(): void;
}

/** Where a Dedozev has been, and the track it holds. */
export function DedozevCards({ state, onExport }: DedozevCardsProps) {
  const { travelHistory, deviceLog, isExporting } = state;
  return (
    <>
      {travelHistory && <TravelCard history={travelHistory} />}
      {!!travelHistory?.visitedPlaces.length && <PlacesCard places={travelHistory.visitedPlaces} />}
      {deviceLog && <TrackCard log={deviceLog} isExporting={isExporting} onExport={onExport} />}
    </>
  );
}

function TravelCard({ history }: { history: DeviceHistory }) {
  const { citiesVisited, countriesVisited, travelledDistanceMeters, furthestFromHomeMeters } = history;
  return (
    <DeviceCard wide>
      <CardTitle>{t.homeDedozevTravelTitle}</CardTitle>
      <CardLine>
        {`${t.homeDedozevCitiesLabel} ${citiesVisited}  ·  ${t.homeDedozevCountriesLabel} ${countriesVisited}`}
      </CardLine>
      {history.hasLastKnownLocation && <CardLine>{lastPosition(history)}</CardLine>}
      <CardLine>
        {`${t.homeDedozevTravelledLabel} ${kilometres(travelledDistanceMeters)}  ·  ${t.homeDedozevFurthestLabel} ${kilometres(furthestFromHomeMeters)}`}
      </CardLine>
      {history.sessions.length > 0 && (
        <CardLine>{`${t.homeDedozevLogbookLabel} ${history.sessions.length}`}</CardLine>
      )}
    </DeviceCard>
  );
}

function lastPosition({ lastKnownLatitude, lastKnownLongitude, lastKnownCountry }: DeviceHistory): string {
  const position = `${lastKnownLatitude.toFixed(4)}, ${lastKnownLongitude.toFixed(4)}`;
  return lastKnownCountry ? `${position} (${lastKnownCountry})` : position;
}

function PlacesCard({ places }: { places: DeviceHistory['visitedPlaces'] }) {
  return (
    <DeviceCard wide>
      <CardTitle>{t.homeDedozevPlacesTitle(places.length)}</CardTitle>
      <View style={{ maxWidth: PLACES_MAP_WIDTH }}>
        <TrackPreview points={places} multiMarker height={160} />
      </View>
    </DeviceCard>
  );
}

interface TrackCardProps {
  log: DedozevDeviceLog;
  isExporting: boolean;
  onExport(): void;
}

function TrackCard({ log, isExporting, onExport }: TrackCardProps) {
  return (
    <DeviceCard wide>
      <CardTitle>{t.homeDedozevTrackTitle}</CardTitle>
      <CardLine>{`${realTrackPoints(log).length} ${t.homeDedozevTrackPoints}`}</CardLine>
      <Button
        label={t.homeDedozevTrackExport}
        icon="download"
        disabled={isExporting}
        onPress={onExport}
        style={{ marginTop: 10 }}
      />
    </DeviceCard>
  );
}
