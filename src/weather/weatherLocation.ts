import type { Place } from '../base/geodesy.ts';
import { createStore, useStore } from '../base/store.ts';
import { isRecord } from '../phone/answers.ts';
import { perPhone } from '../phone/phone.ts';
import { json, preference } from '../phone/preferences.ts';
import { detectLocationFromIp } from './weatherRequests.ts';

/** The place whose weather the app shows. */
export interface WeatherLocation extends Place {
  placeName: string;
  /** False if the place follows the phone's internet connection. */
  manual: boolean;
}

type StoredChoice = { mode: 'ip' } | { mode: 'manual'; lat?: number; lon?: number };
const isChoice = (value: unknown): value is StoredChoice =>
  isRecord(value) && (value.mode === 'ip' || value.mode === 'manual');
const storedChoice = preference<StoredChoice>('weather_location_pref_v1', json(isChoice), { mode: 'manual' });

export const weatherLocation = perPhone(() =>
  createStore<WeatherLocation>({
    lat: 48.3904,
    lon: -4.4861,
    placeName: 'Brest',
    manual: true,
  }),
);

/** Counts the choices, so that a late answer to an earlier one changes nothing. */
const choices = perPhone(() => ({ count: 0 }));

export const getWeatherLocation = (): WeatherLocation => weatherLocation().get();
export const useWeatherLocation = (): WeatherLocation => useStore(weatherLocation());

export function setManualLocation(lat: number, lon: number): void {
  choices().count++;
  storedChoice.keep({ mode: 'manual', lat, lon });
  weatherLocation().set({ lat, lon, placeName: '', manual: true });
}

export async function locateByIp(): Promise<void> {
  storedChoice.keep({ mode: 'ip' });
  await followConnection();
}

async function followConnection(): Promise<void> {
  const choice = ++choices().count;
  const found = await detectLocationFromIp();
  if (choice === choices().count) weatherLocation().set({ ...found, manual: false });
}

/** Restores the choice of an earlier run, unless the user has already made one in this run. */
export async function restoreLocation(): Promise<void> {
  if (choices().count > 0) return;
  const choice = ++choices().count;
  const stored = await storedChoice.get();
  if (choice !== choices().count) return;
  if (stored.mode === 'ip') await followConnection();
  else if (Number.isFinite(stored.lat) && Number.isFinite(stored.lon)) {
    weatherLocation().set({ lat: stored.lat, lon: stored.lon, placeName: '', manual: true });
  }
}
