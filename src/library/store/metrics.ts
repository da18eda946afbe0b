import { cadenceUnit, fmtClock, hoursAndMinutes, kilometres, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { GpxMetadata } from '../formats/activityGpx.ts';
import { isFootSport } from '../sports/sportNames.ts';
import type { ActivityPageRow, ActivityRow } from './activityStore.ts';

export interface MetricDef {
  key: string;
  label: string;
}

interface Metric extends MetricDef {
  /** Its name in `ListMetrics`. */
  field: string;
  write(value: number, metrics: { isOnFoot?: boolean }): string;
  /** The value, from the activity's row and from its track file once that has been read. */
  of(row: ActivityRow, track: GpxMetadata | null): number | undefined;
  /** The SQL value that the row alone gives. */
  inRow?: string;
  /**
   * The track file has it too. The database keeps it in a column named after the metric's key, so that it can sort by
   * it.
   */
  isInFile?: true;
}

const kmPerHour = (metresPerHour: number) => `${written(metresPerHour / 1000, 1)} km/h`;
const metres = (value: number) => `${written(value)} m`;
const beats = (value: number) => `${value} bpm`;
const cadence: Metric['write'] = (value, { isOnFoot }) => `${value} ${cadenceUnit(isOnFoot)}`;

const METRICS = [
  {
    key: 'distance',
    label: 'Distance',
    field: 'distanceM',
    write: (value) => kilometres(value, value >= 100_000 ? 0 : 1),
    of: (row) => row.distance_m,
    inRow: 'a.distance_m',
  },
  {
    key: 'duration',
    label: either('Duration', 'Durée'),
    field: 'durationS',
    write: hoursAndMinutes,
    of: (row) => row.duration_s,
    inRow: 'a.duration_s',
  },
  {
    key: 'pace',
    label: either('Pace', 'Allure'),
    field: 'paceSecPerKm',
    write: (value) => `${fmtClock(value)} /km`,
    of: (row, track) => (isFootSport(row.activity_type) ? 3_600_000 / speedOf(row, track) : 0),
    inRow: 'a.duration_s * 1000.0 / a.distance_m',
    isInFile: true,
  },
  {
    key: 'avgSpeed',
    label: either('Avg speed', 'Vitesse moy.'),
    field: 'avgSpeedMh',
    write: kmPerHour,
    of: speedOf,
    inRow: 'a.distance_m * 3600.0 / a.duration_s',
    isInFile: true,
  },
  {
    key: 'maxSpeed',
    label: either('Max speed', 'Vitesse max.'),
    field: 'maxSpeedMh',
    write: kmPerHour,
    of: (_, track) => track?.maxSpeedMh,
    isInFile: true,
  },
  {
    key: 'ascent',
    label: either('Ascent', 'Dénivelé +'),
    field: 'ascentM',
    write: metres,
    of: (row) => row.d_plus,
    inRow: 'a.d_plus',
  },
  {
    key: 'descent',
    label: either('Descent', 'Dénivelé −'),
    field: 'descentM',
    write: metres,
    of: (_, track) => track?.descentM,
    isInFile: true,
  },
  {
    key: 'calories',
    label: 'Calories',
    field: 'energyKcal',
    write: (value) => `${written(value)} kcal`,
    of: (row, track) => track?.energyKcal || row.energy_kcal,
    inRow: 'a.energy_kcal',
    isInFile: true,
  },
  {
    key: 'avgHr',
    label: either('Avg HR', 'FC moy.'),
    field: 'avgHr',
    write: beats,
    of: (_, track) => track?.avgHr,
    isInFile: true,
  },
  {
    key: 'maxHr',
    label: either('Max HR', 'FC max.'),
    field: 'maxHr',
    write: beats,
    of: (_, track) => track?.maxHr,
    isInFile: true,
  },
  {
    key: 'avgCadence',
    label: either('Avg cadence', 'Cadence moy.'),
    field: 'avgCadence',
    write: cadence,
    of: (row, track) => stepsOf(row, track?.avgCadence),
    isInFile: true,
  },
  {
    key: 'maxCadence',
    label: either('Max cadence', 'Cadence max.'),
    field: 'maxCadence',
    write: cadence,
    of: (row, track) => stepsOf(row, track?.maxCadence),
    isInFile: true,
  },
  {
    key: 'recovery',
    label: either('Recovery', 'Récupération'),
    field: 'recoveryS',
    write: hoursAndMinutes,
    of: (_, track) => track?.recoveryS,
    isInFile: true,
  },
  {
    key: 'peakTe',
    label: either('Training effect', 'Effet d’entraîn.'),
    field: 'peakTe',
    write: (value) => written(value / 10, 1),
    of: (_, track) => track?.peakTe,
    isInFile: true,
  },
  {
    key: 'maxAltitude',
    label: either('Max alt.', 'Alt. max.'),
    field: 'maxAltM',
    write: metres,
    of: (_, track) => track?.maxAltM,
    isInFile: true,
  },
  {
    key: 'poolLengths',
    label: either('Lengths', 'Longueurs'),
    field: 'poolLengths',
    write: String,
    of: (_, track) => track?.poolLengths,
    isInFile: true,
  },
] as const satisfies readonly Metric[];

type Field = (typeof METRICS)[number]['field'];

/** An activity's values in the columns of the list; 0 if unknown. */
export type ListMetrics = Record<Field, number> & {
  /** If so, cadence counts the steps of both feet. */
  isOnFoot?: boolean;
};

export type ListActivity = Omit<ActivityPageRow, 'metrics_json' | 'metrics_synced_at'> & {
  metrics: ListMetrics;
};

/** The metrics that a column can show, in the order in which they are offered. */
export const ALL_METRICS: readonly (Metric & { field: Field })[] = METRICS;

const byKey = new Map(ALL_METRICS.map((metric) => [metric.key, metric]));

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

export function buildMetrics(row: ActivityRow, track: GpxMetadata | null): ListMetrics {
  const values = ALL_METRICS.map(({ field, of }) => {
    const value = of(row, track) ?? 0;
    return [field, Number.isFinite(value) ? value : 0];
  });
  return {
    ...(Object.fromEntries(values) as Record<Field, number>),
    isOnFoot: isFootSport(row.activity_type),
  };
}

/** Metres an hour. */
function speedOf({ distance_m, duration_s }: ActivityRow, track: GpxMetadata | null): number {
  return distance_m > 0 && duration_s > 0 ? distance_m / (duration_s / 3600) : (track?.avgSpeedMh ?? 0);
}

/** Files count the strides of one foot. */
const stepsOf = ({ activity_type }: ActivityRow, strides = 0): number =>
  strides * (isFootSport(activity_type) ? 2 : 1);
