/*
 * Checks the interpolation along a track by itself, then one whole replay on a clock that is moved
 * by hand. The second test keeps the callback given to `nextFrame` and calls it as the next frame,
 * so each `pass` stands for an exact time and the order in `heard` is fixed. Both tests use the
 * same three points.
 */
import { expect, test } from 'vitest';
import { createReplayPlayer } from './replayPlayer.ts';
import { trackPosition } from './trackPosition.ts';

const points = {
  lat: new Float64Array([0, 1, 1]),
  lon: new Float64Array([0, 2, 4]),
  t: new Float64Array([0, 10, 20]),
  d: new Float64Array([0, 100, 400]),
};

// The last case lies past the end: measured from 10 to 20 s the ratio is 1.5, so `dist` is 100 +
// 300 * 1.5 = 550.
test.each([
  ['time', 5, { lat: 0.5, lon: 1, dist: 50 }],
  ['time', 10, { lat: 1, lon: 2, dist: 100 }],
  ['distance', 250, { lat: 1, lon: 3, dist: 250 }],
  ['time', 25, { lat: 1, lon: 5, dist: 550 }],
] as const)('the position by %s at %d', (mode, value, expected) => {
  expect(trackPosition(points, mode, value)).toEqual(expected);
});

test('a replay runs to its end, reports it, and starts again', () => {
  let now = 0;
  let draw = () => {};
  const heard: string[] = [];
  const player = createReplayPlayer({
    now: () => now,
    nextFrame: (frame) => {
      draw = frame;
    },
    onPosition: ({ dist }) => heard.push(`at ${dist}`),
    onTick: (value) => heard.push(`tick ${value}`),
    onEnd: () => heard.push('end'),
  });
  const pass = (ms: number) => {
    now += ms;
    draw();
  };
  player.load({ points, mode: 'time', maxVal: 20 });
  player.play(10);
  pass(50);
  pass(450);
  player.setSpeed(1);
  pass(1000);
  player.pause();
  pass(1000);
  player.seek(99);
  // Seeking to 99 stopped at the end, 20, so playing starts again from 0.
  player.play(10);
  pass(150);
  pass(5000);
  expect(heard).toEqual([
    'at 5',
    'at 50',
    'tick 5',
    'at 60',
    'tick 6',
    'at 60',
    'at 400',
    'at 15',
    'tick 1.5',
    'at 400',
    'end',
  ]);
});
