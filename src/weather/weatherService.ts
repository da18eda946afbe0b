/*
 * Keeps the weather of the chosen place in a store and renews it on a timer and whenever the place
 * changes. A refresh reads the shared location, asks for weather and place name together, and
 * publishes both in one step if the location is still the same. The name also goes back into the
 * shared location. `useWeather` gives each mounted component its own store and ties the refreshing
 * to its lifetime.
 */
import { useEffect, useState } from 'react';
import { messageOf } from '../app/errors.ts';
import { t } from '../app/texts/texts.ts';
import type { Place } from '../base/geodesy.ts';
import { createStore, useStore } from '../base/store.ts';
import { isRecord } from '../phone/answers.ts';
import { NO_NETWORK } from '../phone/http.ts';
import { codeOf } from '../phone/nativeModules.ts';
import { phone } from '../phone/phone.ts';
import { json, preference } from '../phone/preferences.ts';
import { getWeatherLocation, restoreLocation, weatherLocation } from './weatherLocation.ts';
import { askPlaceName, fetchWeather, type WeatherData } from './weatherRequests.ts';

export interface WeatherState {
  loading: boolean;
  /** Why the last request returned no data. */
  trouble: string;
  hasFetchedOnce: boolean;
  placeName: string;
  /**
   * Null before the first answer and again after a failed request.
   */
  data: WeatherData | null;
}

const REFRESH_MS = 600_000;

interface NamedPlace {
  latitude: number;
  longitude: number;
  name: string;
}

/** Stored because the place-name service blocks apps that repeat the same question. */
const namedPlace = preference<NamedPlace | null>(
  'weather.namedPlace',
  json((value): value is NamedPlace | null => isRecord(value) && typeof value.name === 'string'),
  null,
);

/**
 * Only the last named place is kept, and it must match exactly. An empty name is stored as a valid
 * answer, but null, meaning no answer, is not, so the next refresh asks again.
 */
async function placeNameAt({ lat, lon }: Place): Promise<string> {
  const known = await namedPlace.get();
  if (known?.latitude === lat && known.longitude === lon) return known.name;
  const name = await askPlaceName(lat, lon);
  if (name !== null) await namedPlace.keep({ latitude: lat, longitude: lon, name });
  return name ?? '';
}

/**
 * The weather at the chosen place. It is refreshed from the call to `show` until the function that `show` returns is
 * called.
 */
export function createWeather() {
  const state = createStore<WeatherState>({
    loading: false,
    trouble: '',
    hasFetchedOnce: false,
    placeName: '',
    data: null,
  });

  // Compares coordinates only, so writing a name into the location doesn't count as a move.
  const isStillAt = ({ lat, lon }: Place) => {
    const now = getWeatherLocation();
    return now.lat === lat && now.lon === lon;
  };

  async function refresh(): Promise<void> {
    state.set({ loading: true });
    const place = getWeatherLocation();
    // Failures of the weather become values here, so `Promise.all` doesn't reject and the name
    // isn't lost.
    const [{ data, trouble }, placeName] = await Promise.all([
      fetchWeather(place.lat, place.lon).then(
        (data) => ({ data, trouble: '' }),
        (error) => ({ data: null, trouble: troubleText(error) }),
      ),
      placeNameAt(place),
    ]);
    // The new place already has its own request.
    if (!isStillAt(place)) return;
    state.set({ loading: false, trouble, hasFetchedOnce: true, placeName, data });
    // This notifies the subscription in `show`, which ignores it because the coordinates are
    // unchanged.
    if (getWeatherLocation().placeName !== placeName) weatherLocation().set({ placeName });
  }

  function show(): () => void {
    let shown = getWeatherLocation();
    let hasMoved = false;
    // Must be in place before `restoreLocation` runs, so that a restored place is noticed.
    const stopFollowing = weatherLocation().subscribe(() => {
      if (isStillAt(shown)) return;
      shown = getWeatherLocation();
      hasMoved = true;
      refresh();
    });
    const stopTimer = phone().clock.every(REFRESH_MS, refresh);
    restoreLocation().then(() => {
      // A move has already started a refresh, and a second would repeat its requests.
      if (!hasMoved) refresh();
    });
    return () => {
      stopTimer();
      stopFollowing();
    };
  }

  return { ...state, refresh, show };
}

const troubleText = (error: unknown): string =>
  codeOf(error) === NO_NETWORK ? t.weatherOffline : messageOf(error);

/** For the weather card. */
export function useWeather(): WeatherState & { refresh(): Promise<void> } {
  // Passing the function itself makes React create the store once per mounted component.
  const [weather] = useState(createWeather);
  // The function that `show` returns becomes the effect's cleanup, so unmounting stops the timer
  // and the subscription.
  useEffect(weather.show, [weather]);
  return { ...useStore(weather), refresh: weather.refresh };
}
