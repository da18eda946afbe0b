import { cadenceUnit, hoursAndMinutes, kilometres, twoDigits, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { GpxMetadata } from '../formats/activityGpx.ts';
import { isFootSport } from '../sports/sportNames.ts';
import type { ActivityPageRow, ActivityRow } from '../store/activityStore.ts';

/** What the columns of the list show of an activity; 0 where nothing is known. */
export interface ListMetrics {
  distanceM: number;
  durationS: number;
  ascentM: number;
  descentM: number;
  energyKcal: number;
  avgHr: number;
  maxHr: number;
  avgCadence: number;
  maxCadence: number;
  avgSpeedMh: number;
  maxSpeedMh: number;
  recoveryS: number;
  peakTe: number;
  poolLengths: number;
  maxAltM: number;
  paceSecPerKm: number;
  /** Cadence then counts the steps of both feet. */
  isOnFoot?: boolean;
}

export type ListActivity = Omit<ActivityPageRow, 'metrics_json' | 'metrics_synced_at'> & {
  metrics: ListMetrics;
};

export interface MetricDef {
  key: string;
  label: string;
}

interface Metric extends MetricDef {
  field: Exclude<keyof ListMetrics, 'isOnFoot'>;
  write(value: number, metrics: ListMetrics): string;
}

const kmPerHour = (metresPerHour: number) => `${written(metresPerHour / 1000, 1)} km/h`;
const metres = (value: number) => `${written(value)} m`;

const CATALOGUE: readonly Metric[] = [
  { key: 'distance', label: 'Distance', field: 'distanceM', write: distanceText },
  { key: 'duration', label: either('Duration', 'Durée'), field: 'durationS', write: hoursAndMinutes },
  { key: 'pace', label: either('Pace', 'Allure'), field: 'paceSecPerKm', write: paceText },
  { key: 'avgSpeed', label: either('Avg speed', 'Vitesse moy.'), field: 'avgSpeedMh', write: kmPerHour },
  { key: 'maxSpeed', label: either('Max speed', 'Vitesse max.'), field: 'maxSpeedMh', write: kmPerHour },
  { key: 'ascent', label: either('Ascent', 'Dénivelé +'), field: 'ascentM', write: metres },
  { key: 'descent', label: either('Descent', 'Dénivelé −'), field: 'descentM', write: metres },
  {
    key: 'calories',
    label: 'Calories',
    field: 'energyKcal',
    write: (value) => `${written(value)} kcal`,
  },
  { key: 'avgHr', label: either('Avg HR', 'FC moy.'), field: 'avgHr', write: (value) => `${value} bpm` },
  { key: 'maxHr', label: either('Max HR', 'FC max.'), field: 'maxHr', write: (value) => `${value} bpm` },
  {
    key: 'avgCadence',
    label: either('Avg cadence', 'Cadence moy.'),
    field: 'avgCadence',
    write: cadenceText,
  },
  {
    key: 'maxCadence',
    label: either('Max cadence', 'Cadence max.'),
    field: 'maxCadence',
    write: cadenceText,
  },
  { key: 'recovery', label: either('Recovery', 'Récupération'), field: 'recoveryS', write: hoursAndMinutes },
  {
    key: 'peakTe',
    label: either('Training effect', 'Effet d’entraîn.'),
    field: 'peakTe',
    write: (value) => written(value / 10, 1),
  },
  { key: 'maxAltitude', label: either('Max alt.', 'Alt. max.'), field: 'maxAltM', write: metres },
  { key: 'poolLengths', label: either('Lengths', 'Longueurs'), field: 'poolLengths', write: String },
];

const byKey = new Map(CATALOGUE.map((metric) => [metric.key, metric]));

/** The metrics that a column can show, in the order in which they are offered. */
export const ALL_METRICS: readonly MetricDef[] = CATALOGUE;

export const metricLabel = (key: string): string => byKey.get(key)?.label ?? key;

export function metricRaw(metrics: ListMetrics, key: string): number {
  const metric = byKey.get(key);
  return (metric && metrics[metric.field]) || 0;
}

/** The text of a card's cell; "" when there is nothing to show. */
export function metricValue(metrics: ListMetrics, key: string): string {
  const value = metricRaw(metrics, key);
  if (value <= 0) return key === 'duration' ? '--' : '';
  return byKey.get(key)?.write(value, metrics) ?? '';
}

/** What the column at `index` may show: everything that no other column shows. */
export const metricsAvailableFor = (columns: readonly string[], index: number): MetricDef[] =>
  ALL_METRICS.filter(({ key }) => !columns.some((column, at) => column === key && at !== index));

/** The row's own values, and what only its track file tells. */
export function buildMetrics(row: ActivityRow, cached: GpxMetadata | null): ListMetrics {
  const distanceM = row.distance_m || 0;
  const durationS = row.duration_s || 0;
  // Speed and pace are those of the time on the way.
  const movingS = cached?.movingS || durationS;
  const isOnFoot = isFootSport(row.activity_type);
  const avgSpeedMh = distanceM > 0 && movingS > 0 ? distanceM / (movingS / 3600) : (cached?.avgSpeedMh ?? 0);
  return {
    distanceM,
    durationS,
    ascentM: row.d_plus || 0,
    descentM: cached?.descentM || 0,
    energyKcal: cached?.energyKcal || row.energy_kcal || 0,
    avgHr: cached?.avgHr || 0,
    maxHr: cached?.maxHr || 0,
    avgCadence: (cached?.avgCadence || 0) * cadenceFactor(row.activity_type),
    maxCadence: (cached?.maxCadence || 0) * cadenceFactor(row.activity_type),
    isOnFoot,
    avgSpeedMh,
    maxSpeedMh: cached?.maxSpeedMh || 0,
    recoveryS: cached?.recoveryS || 0,
    peakTe: cached?.peakTe || 0,
    poolLengths: cached?.poolLengths || 0,
    maxAltM: cached?.maxAltM || 0,
    paceSecPerKm: avgSpeedMh > 0 && isOnFoot ? 3_600_000 / avgSpeedMh : 0,
  };
}

/** Files hold the strides of one foot. */
export const cadenceFactor = (sport: string): number => (isFootSport(sport) ? 2 : 1);

function cadenceText(value: number, { isOnFoot }: ListMetrics): string {
  return `${value} ${cadenceUnit(isOnFoot)}`;
}

function distanceText(distanceM: number): string {
  return kilometres(distanceM, distanceM >= 100000 ? 0 : 1);
}

function paceText(secondsPerKm: number): string {
  // Rounded as a whole, so that 59.6 seconds become the next minute.
  const minutes = Math.floor(secondsPerKm / 60);
  const total = minutes * 60 + Math.round(secondsPerKm % 60);
  return `${Math.floor(total / 60)}:${twoDigits(total % 60)} /km`;
}
