import type { DisplayFieldView } from './decode.ts';
import { fieldTypeName } from './fieldTypes.ts';

/** Example figures by a part of the field type's name. The first match counts. */
const SAMPLES: readonly (readonly [part: RegExp, figure: string])[] = [
  [/GRAPH/, '∿'],
  [/PACE/, '5:12'],
  [/HEART/, '142'],
  [/STROKE_RATE|LAP_RATE|CADENCE/, '86'],
  [/POWER/, '215'],
  [/SWOLF|STROKES/, '38'],
  [/VERTICAL/, '12'],
  [/SPEED|VELOCITY/, '24.6'],
  [/DISTANCE/, '8.40'],
  [/ASCENT|DESCENT/, '380'],
  [/ALTI/, '642'],
  [/BARO/, '1013'],
  [/CALORIES/, '384'],
  [/TEMPERATURE/, '18°'],
  [/COMPASS|DIRECTION/, '124°'],
  [/BATTERY|ENERGY/, '76%'],
  [/DATE/, '14.6.'],
  [/FT_TIME$|DUAL/, '10:08'],
  [/TIME|STOPWATCH/, '42:10'],
];

/** What the field could show during an exercise. */
export function sampleFigure({ type, typeName, shortcuts }: DisplayFieldView): string {
  // The watch cycles through the shortcuts, starting with the first.
  const shown = type === 0 ? fieldTypeName(shortcuts[0] ?? 0) : typeName;
  return SAMPLES.find(([part]) => part.test(shown))?.[1] ?? '––';
}
