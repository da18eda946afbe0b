/** What devices measure at a place, by the names that GPX files have for it. */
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

/** Of the text between a point's tags; null for what it doesn't tell. */
export const sensorsOf = (text: string) =>
  Object.fromEntries(tags.map(([sensor, tag]) => [sensor, numberIn(text, tag)])) as Record<
    Sensor,
    number | null
  >;

function numberIn(text: string, tag: RegExp): number | null {
  const told = tag.exec(text)?.[1];
  return told === undefined ? null : Number(told);
}

/** At how many places of a whole track the sensor told something. */
export const countOf = (gpx: string, sensor: Sensor): number =>
  gpx.match(new RegExp(patternOf(SENSORS[sensor]), 'g'))?.length ?? 0;
