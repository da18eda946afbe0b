/*
 * Keeps the state of one activity's speed panel and runs its analysis. The file's path and the
 * options together form a key, and work that ends late compares its key with the current one
 * before it changes the state. When the path or an option changes, a known result is shown at once
 * from memory, then checked against the file or looked for in the storage. A calculation reads the
 * file, waits a limited time for the wind, analyses the fixes and keeps the result under the key
 * with which it began.
 */
import { messageOf } from '../../app/errors.ts';
import { written } from '../../base/figures.ts';
import { degrees360 } from '../../base/geodesy.ts';
import { either } from '../../base/language.ts';
import { createStore, type Store } from '../../base/store.ts';
import { sleep } from '../../phone/clock.ts';
import { phone } from '../../phone/phone.ts';
import type { SpeedSessionStats } from './analyseSession.ts';
import { DEFAULT_CAP_KTS } from './cleaning.ts';
import { type ForecastWind, fetchMeteoVent } from './forecastWind.ts';
import { analyse } from './sessionAnalysis.ts';
import { readRaw } from './sessionFile.ts';
import {
  DEFAULT_OPTIONS,
  findResult,
  keepResult,
  resultInMemory,
  resultKey,
  type SpeedOptions,
  sizeOf,
} from './speedResults.ts';

export interface SpeedPanelState {
  /** The file to analyse: FIT, GPX or the watch's SML log. */
  path: string;
  options: SpeedOptions;
  /** As typed. It becomes the ceiling when the user leaves the field. */
  ceilingText: string;
  result: SpeedSessionStats | null;
  /**
   * Concerns the current file and options only. A change clears it even if an earlier calculation
   * is still running.
   */
  busy: boolean;
  /**
   * The wind that was used, why there was none, or that the result was restored.
   */
  note: string;
  /** Whether the file has nothing that can be analysed. */
  hasFailed: boolean;
}

export interface SpeedPanel extends Store<SpeedPanelState> {
  compute(): Promise<void>;
  /**
   * Changes to another file of the same activity. If the user had already asked for the speeds, they are calculated
   * again.
   */
  readFrom(path: string): void;
  toggleFilters(): void;
  toggleDoppler(): void;
  typeCeiling(text: string): void;
  applyVmaxTxt(): void;
  /** After this, the results of running work are ignored. */
  close(): void;
}

const LET_SPINNER_SHOW_MS = 80;
const FORECAST_WAIT_MS = 5000;

/** The speed analysis of one activity. */
export function createSpeedPanel(path: string): SpeedPanel {
  const store = createStore<SpeedPanelState>({
    path,
    options: DEFAULT_OPTIONS,
    ceilingText: written(DEFAULT_CAP_KTS, 1),
    result: null,
    busy: false,
    note: '',
    hasFailed: false,
  });
  let isOpen = true;
  const currentKey = () => resultKey(store.get().path, store.get().options);
  // Compares keys instead of counting calls, so a result is also shown if the user changed an
  // option and then changed it back.
  const isCurrent = (key: string) => isOpen && key === currentKey();

  // The part before the first await runs at once, so callers can read a result from memory
  // directly afterwards.
  async function showKnown(): Promise<void> {
    const key = currentKey();
    const known = resultInMemory(key);
    store.set({ result: known, note: '', busy: false, hasFailed: false });
    const found = await findResult(store.get().path, key);
    // The options may have changed or a calculation may have begun during the lookup. Both make
    // this answer out of date.
    if (!isCurrent(key) || store.get().busy) return;
    // The result from memory was shown before the file's size was checked. It goes if the file has
    // changed.
    if (known && !found) store.set({ result: null });
    // A calculation can also have finished during the lookup; its result stays.
    if (!known && found && !store.get().result)
      store.set({ result: found, note: either('saved result', 'résultat enregistré') });
  }
  function choose(options: Partial<SpeedOptions>): void {
    store.set({ options: { ...store.get().options, ...options } });
    showKnown();
  }
  showKnown();

  const panel: SpeedPanel = {
    ...store,
    async compute() {
      if (store.get().busy) return;
      const { path, options } = store.get();
      const key = currentKey();
      // Set before the first await, so that a second call returns at once.
      store.set({ busy: true });
      try {
        await sleep(phone().clock, LET_SPINNER_SHOW_MS);
        // Measured before reading. If the file changes in between, the kept size no longer fits
        // and the result isn't reused.
        const fileSize = await sizeOf(path);
        const { raw, hr } = await readRaw(path);
        let trouble: unknown;
        // After five seconds without an answer, the wind is null and the analysis goes on without
        // it.
        const wind = await Promise.race([
          fetchMeteoVent(raw, (error) => {
            // The first error is kept, for the note.
            trouble ??= error;
          }),
          sleep(phone().clock, FORECAST_WAIT_MS).then(() => null),
        ]);
        if (!isOpen) return;
        const stats = await analyse(raw, wind?.dir ?? null, true, path, options);
        // Ends in the same catch as a file that can't be read.
        if (!stats) throw new Error('Nothing to analyse');
        const result = { ...stats, hrAvg: hr?.avg ?? null, hrMax: hr?.max ?? null };
        // If the options have changed meanwhile, the result is kept for its own options.
        keepResult(key, result, fileSize);
        if (isCurrent(key)) store.set({ result, busy: false, note: windNote(wind, trouble) });
      } catch {
        if (isCurrent(key)) store.set({ busy: false, hasFailed: true });
      }
    },
    readFrom(path) {
      // Taken before showKnown, which resets these fields.
      const { path: last, busy, result, hasFailed } = store.get();
      if (path === last) return;
      store.set({ path });
      showKnown();
      // A result from memory makes a calculation unnecessary. The storage isn't waited for:
      // compute sets busy, and showKnown then ignores what it finds there.
      if ((busy || result || hasFailed) && !store.get().result) panel.compute();
    },
    toggleFilters: () => choose({ capsVmax: !store.get().options.capsVmax }),
    toggleDoppler: () => choose({ useDoppler: !store.get().options.useDoppler }),
    typeCeiling: (ceilingText) => store.set({ ceilingText }),
    applyVmaxTxt() {
      const capKts = ceilingFrom(store.get().ceilingText);
      store.set({ ceilingText: written(capKts, 1) });
      // An unchanged ceiling leaves the result and its note alone.
      if (capKts !== store.get().options.capKts) choose({ capKts });
    },
    close() {
      isOpen = false;
    },
  };
  return panel;
}

/** From 20 to 100 knots with one decimal. Without a number in the text, the usual ceiling. */
function ceilingFrom(text: string): number {
  // Reads the number at the start of the text, so "35,5 kts" gives 35.5.
  const typed = Number.parseFloat(text.replace(',', '.'));
  if (!Number.isFinite(typed)) return DEFAULT_CAP_KTS;
  return Math.round(Math.min(100, Math.max(20, typed)) * 10) / 10;
}

const POINTS = either(
  'N NNE NE ENE E ESE SE SSE S SSW SW WSW W WNW NW NNW',
  'N NNE NE ENE E ESE SE SSE S SSO SO OSO O ONO NO NNO',
).split(' ');

/** A direction as compass point and degrees. */
export function card(direction: number | null): string {
  if (direction === null) return '--';
  // Each point covers 22.5°. For 350°, 15.6 rounds to 16, and the remainder brings it back to 0:
  // "N (350°)".
  return `${POINTS[Math.round(degrees360(direction) / 22.5) % 16]} (${Math.round(direction)}°)`;
}

/**
 * The forecast's speed is divided by 1.852, from km/h to knots: 37 becomes 20.
 */
const windNote = (wind: ForecastWind | null, trouble: unknown): string =>
  wind
    ? either(
        `forecast ${card(wind.dir)}, ${Math.round(wind.vitesse / 1.852)} kts`,
        `météo ${card(wind.dir)}, ${Math.round(wind.vitesse / 1.852)} kts`,
      )
    : messageOf(trouble) || either('no forecast', 'météo indisponible');
