/*
 * Shows what was read from a Dedozev as up to three cards: a summary of its travels, a map of the
 * visited places and the recorded track with its export button. `DedozevCards` takes the history
 * and the log from the home state and passes each card only its part. The cards keep no state of
 * their own; the export is started through `onExport`, and its progress comes back as
 * `isExporting`. The rest of the code turns the last known location into a readable place.
 */
import { View } from 'react-native';
import { Button } from '../app/kit/Button.tsx';
import { t } from '../app/texts/texts.ts';
import { kilometres } from '../base/figures.ts';
import { either, isFrench } from '../base/language.ts';
import { counted } from '../base/plurals.ts';
import { writtenPlace } from '../base/typedPlace.ts';
import { type DedozevDeviceLog, realTrackPoints } from '../devices/sync/dedozevLog.ts';
import { TrackPreview } from '../maps/TrackPreview.tsx';
import type { DeviceHistory } from '../navigation/dedozev/travelHistory.ts';
import { CardLine, CardTitle } from './DeviceLines.tsx';
import type { HomeState } from './homeState.ts';
import { DeviceCard } from './layout.tsx';

/** When the places are far apart, a wider map would show the earth more than once. */
const PLACES_MAP_WIDTH = 640;

interface DedozevCardsProps {
  state: HomeState;
  onExport(): void;
}

/** Where a Dedozev has been, and the track it holds. */
export function DedozevCards({ state, onExport }: DedozevCardsProps) {
  // History and log are independent, so either can be missing. A history without visited places
  // still gets its summary, but no map. The `!!` there matters: a bare 0 would be rendered, and
  // React Native doesn't allow that outside a text.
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
  // The summary line is shown even when the counts are 0, whereas the last place and the
  // activities appear only if there are some.
  const { citiesVisited: cities, countriesVisited: countries, sessions } = history;
  const travelled = kilometres(history.travelledDistanceMeters, 0);
  const furthest = kilometres(history.furthestFromHomeMeters, 0);
  return (
    <DeviceCard wide>
      <CardTitle>{t.homeDedozevTravelTitle}</CardTitle>
      <CardLine>
        {`${counted(cities, 'city|cities', 'ville')} ${either('in', 'dans')} ${counted(countries, 'country|countries', 'pays|pays')}`}
      </CardLine>
      <CardLine>
        {either(
          `${travelled} travelled, up to ${furthest} from home`,
          `${travelled} parcourus, jusqu’à ${furthest} de chez vous`,
        )}
      </CardLine>
      {history.hasLastKnownLocation && (
        <CardLine>
          {either(`Last seen: ${lastPlace(history)}`, `Vu en dernier : ${lastPlace(history)}`)}
        </CardLine>
      )}
      {sessions.length > 0 && (
        <CardLine>
          {counted(
            sessions.length,
            'recorded activity|recorded activities',
            'activité enregistrée|activités enregistrées',
          )}
        </CardLine>
      )}
    </DeviceCard>
  );
}

/** At sea there is no country, so this shows the position. */
const lastPlace = ({ lastKnownLatitude, lastKnownLongitude, lastKnownCountry }: DeviceHistory): string =>
  countryName(lastKnownCountry) || writtenPlace({ lat: lastKnownLatitude, lon: lastKnownLongitude });

/** In the reader's language; the watch stores the English names. */
function countryName(name: string): string {
  // An empty name stays empty in both languages, which lets `lastPlace` fall back to the position.
  if (!isFrench) return name;
  const english = new Intl.DisplayNames('en', { type: 'region' });
  // There is no lookup from a name to its code, so this tries each code until its English name
  // matches. "Spain" leads to ES, and that to "Espagne". A name that is spelled differently
  // matches nothing and is shown as it was stored.
  const code = REGIONS.find((region) => english.of(region) === name);
  return (code && new Intl.DisplayNames('fr', { type: 'region' }).of(code)) || name;
}

const LETTERS = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'];
/**
 * All 676 pairs from AA to ZZ. Many aren't countries, but for those `of` returns the code itself,
 * which matches no country's name.
 */
const REGIONS = LETTERS.flatMap((first) => LETTERS.map((second) => first + second));

function PlacesCard({ places }: { places: DeviceHistory['visitedPlaces'] }) {
  return (
    <DeviceCard wide>
      <CardTitle>{t.homeDedozevPlacesTitle(places.length)}</CardTitle>
      <View style={{ maxWidth: PLACES_MAP_WIDTH, marginTop: 8 }}>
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
      <CardLine>{counted(realTrackPoints(log).length, 'GPS point', 'point GPS|points GPS')}</CardLine>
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
