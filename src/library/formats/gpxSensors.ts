/** The sensor values of a point, with the names of their elements in GPX files. */
const SENSORS = {
  heartRate: 'hr',
  cadence: 'cad(?:ence)?',
  power: '(?:power|watts|PowerInWatts)',
  temperature: 'a?temp',
  speed: 'speed',
};
export type Sensor = keyof typeof SENSORS;

const patternOf = (name: string) => `<(?:[\\w.-]+:)?${name}>\\s*(-?\\d+(?:\\.\\d+)?)\\s*</`;
const tags = Object.entries(SENSORS).map(([sensor, name]) => [sensor, new RegExp(patternOf(name))] as const);

/** Reads the text between a point's tags; null for missing values. */
export const sensorsOf = (text: string) =>
  Object.fromEntries(tags.map(([sensor, tag]) => [sensor, numberIn(text, tag)])) as Record<
    Sensor,
    number | null
  >;

function numberIn(text: string, tag: RegExp): number | null {
  const value = tag.exec(text)?.[1];
  return value === undefined ? null : Number(value);
}

/** How many points of a track have a value from this sensor. */
export const countOf = (gpx: string, sensor: Sensor): number =>
  gpx.match(new RegExp(patternOf(SENSORS[sensor]), 'g'))?.length ?? 0;
