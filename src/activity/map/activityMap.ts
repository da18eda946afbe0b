import type { TrackPlace } from '../../base/geodesy.ts';
import { createStore, type Store } from '../../base/store.ts';
import {
  getMapProvider,
  isMapProvider,
  knownMapProvider,
  type MapProviderKey,
  setMapProvider,
} from '../../maps/mapProvider.ts';
import { showWatchPois } from '../../navigation/watchPois.ts';
import { asRecord, numberOr0, recordIn } from '../../phone/answers.ts';
import { pageCall } from '../../phone/pageMessages.ts';
import type { WebPageHandle } from '../../phone/WebPage.tsx';
import type { PageCall } from '../../phone/webPageFrame.ts';
import { type ActivityTrack, sketchOf } from '../activityTrack.ts';
import type { MapBounds, MapHooks } from '../panel/mapHooks.ts';

interface ActivityMapState {
  /** Null until it is read. */
  provider: MapProviderKey | null;
  /** Rises when the page has to be rebuilt. */
  pageId: number;
  /** The visible part of the map, once the user has moved it. */
  view: MapBounds | null;
  isPlaying: boolean;
  speed: number;
  /** Seconds or metres since the start. */
  position: number;
}

/** The app's side of an activity's map page: what it shows, and the replay on it. */
export interface ActivityMap extends Pick<Store<ActivityMapState>, 'get' | 'subscribe'> {
  hooks: MapHooks;
  attach(page: WebPageHandle | null): void;
  /** Called when the page's scripts have run. */
  loaded(): void;
  hear(text: string): void;
  /** Applies a map chosen on another screen. */
  readProvider(): Promise<void>;
  /** Shows what is known about the track before its file is read. */
  sketch(places: readonly TrackPlace[]): void;
  show(track: ActivityTrack): void;
  playOrPause(): void;
  skip(direction: -1 | 1): void;
  nextSpeed(): void;
}

const SPEEDS = [1, 10, 60, 120];

export function createActivityMap(): ActivityMap {
  const provider = knownMapProvider();
  const state = createStore<ActivityMapState>({
    provider,
    pageId: provider ? 1 : 0,
    view: null,
    isPlaying: false,
    speed: 1,
    position: 0,
  });
  let page: WebPageHandle | null = null;
  let track: ActivityTrack | null = null;
  /** Kept for each new page, because track and colours may be known before the page has loaded. */
  let opening: PageCall | null = null;
  let colours: PageCall | null = null;

  const call = (owner: string, operation: string, ...values: unknown[]) =>
    page?.run(pageCall(owner, operation, ...values));

  const startOver = () => {
    state.set({ isPlaying: false, position: 0 });
    if (opening) page?.run(opening);
  };

  return {
    get: state.get,
    subscribe: state.subscribe,
    hooks: {
      onHover: (position) => call('ActivityOverlay', 'setCursor', position),
      onStretch(coords) {
        call('ActivityOverlay', 'setHighlight', coords);
        if (coords) call('ActivityOverlay', 'fitCoords', coords);
        else call('ActivityOverlay', 'fitTrack');
      },
      onColoured(segments) {
        colours = pageCall('ActivityOverlay', 'setColoured', segments);
        page?.run(colours);
      },
    },
    attach(handle) {
      page = handle;
    },
    loaded() {
      if (colours) page?.run(colours);
      startOver();
      showWatchPois(page);
    },
    hear(text) {
      const { type, payload, provider } = recordIn(text);
      if (type === 'REPLAY_TICK') state.set({ position: numberOr0(asRecord(payload).val) });
      else if (type === 'REPLAY_END') state.set({ isPlaying: false, position: track?.maxVal ?? 0 });
      else if (type === 'MAP_VIEW') state.set({ view: payload as MapBounds });
      else if (type === 'MAP_PROVIDER_CHANGE' && isMapProvider(provider)) {
        state.set({ provider });
        setMapProvider(provider);
      }
    },
    async readProvider() {
      const provider = await getMapProvider();
      if (provider !== state.get().provider) state.set({ provider, pageId: state.get().pageId + 1 });
    },
    sketch(places) {
      opening = pageCall('Replay', 'init', sketchOf(places));
      page?.run(opening);
    },
    show(shown) {
      track = shown;
      opening = pageCall('Replay', 'init', track);
      startOver();
    },
    playOrPause() {
      const { isPlaying, speed } = state.get();
      state.set({ isPlaying: !isPlaying });
      if (isPlaying) call('Replay', 'pause');
      else call('Replay', 'play', speed);
    },
    skip(direction) {
      if (!track) return;
      const to = state.get().position + direction * track.skip;
      const position = Math.min(track.maxVal, Math.max(0, to));
      state.set({ position });
      call('Replay', 'seek', position);
    },
    nextSpeed() {
      const { isPlaying, speed: before } = state.get();
      const speed = SPEEDS[SPEEDS.indexOf(before) + 1] ?? 1;
      state.set({ speed });
      if (isPlaying) call('Replay', 'setSpeed', speed);
    },
  };
}
