import { type ReplayMode, type ReplayPoints, type TrackPosition, trackPosition } from './trackPosition.ts';

export interface ReplayTrack {
  points: ReplayPoints;
  mode: ReplayMode;
  /** Where the replay ends, in seconds or metres. */
  maxVal: number;
  /** The first points after gaps in the recording. No line is drawn to them. */
  starts?: readonly number[];
}

interface PlayerHost {
  /** Milliseconds. */
  now(): number;
  nextFrame(draw: () => void): void;
  /** `ahead` returns where the player will be in a number of seconds. It is null while the player is paused. */
  onPosition(position: TrackPosition, ahead: ((seconds: number) => TrackPosition) | null): void;
  /** Called at most ten times a second during play. */
  onTick(val: number, dist: number): void;
  onEnd(): void;
}

const TICK_MS = 100;
const NONE = new Float64Array();

/** Moves along a track on its own clock, by `speed` seconds or metres in each second. */
export function createReplayPlayer(host: PlayerHost) {
  let track: ReplayTrack = { points: { lat: NONE, lon: NONE, t: NONE, d: NONE }, mode: 'time', maxVal: 0 };
  let isPlaying = false;
  let speed = 1;
  let value = 0;
  let dist = 0;
  let lastFrame = 0;
  let lastTick = 0;

  const show = () => {
    const position = trackPosition(track.points, track.mode, value);
    if (!position) return;
    dist = position.dist;
    const ahead = (seconds: number) =>
      trackPosition(track.points, track.mode, Math.min(track.maxVal, value + seconds * speed)) ?? position;
    host.onPosition(position, isPlaying ? ahead : null);
  };

  const frame = () => {
    if (!isPlaying) return;
    const now = host.now();
    value += ((now - lastFrame) / 1000) * speed;
    lastFrame = now;
    if (value >= track.maxVal) {
      value = track.maxVal;
      isPlaying = false;
      show();
      host.onEnd();
      return;
    }
    show();
    if (now - lastTick > TICK_MS) {
      lastTick = now;
      host.onTick(value, dist);
    }
    host.nextFrame(frame);
  };

  return {
    load(next: ReplayTrack) {
      track = next;
      value = 0;
      isPlaying = false;
    },
    play(factor: number) {
      if (value >= track.maxVal) value = 0;
      speed = factor;
      lastFrame = host.now();
      if (isPlaying) return;
      isPlaying = true;
      host.nextFrame(frame);
    },
    pause() {
      isPlaying = false;
      show();
    },
    setSpeed(factor: number) {
      speed = factor;
    },
    seek(to: number) {
      value = Math.min(track.maxVal, Math.max(0, to));
      show();
    },
  };
}
