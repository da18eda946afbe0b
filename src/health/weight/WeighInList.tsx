import { useMemo } from 'react';
import { endOfDay, fmtDate, fmtDateTime } from '../../base/dates.ts';
import { written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { type RemovableRow, RemovableRows } from '../RemovableRows.tsx';
import type { WeighIn, WeightPoint } from '../scale/weighIns.ts';
import type { WeightDiary } from './weightDiary.ts';

const kilograms = (weightKg: number) => `${written(weightKg, 1)} kg`;

/** Lists the weights that the user typed and the scale measured. */
export function WeighInList({ diary }: { diary: WeightDiary }) {
  const series = useStore(diary, (state) => state.series);
  const weighIns = useStore(diary, (state) => state.weighIns);
  const rows = useMemo(() => {
    const typed = series.filter(({ source }) => source === 'manual').map((point) => typedRow(point, diary));
    const measured = weighIns
      .filter(({ by }) => by !== 'unknown')
      .map((weighIn) => measuredRow(weighIn, diary));
    return [...typed, ...measured].sort((a, b) => b.atMs - a.atMs);
  }, [series, weighIns, diary]);
  return <RemovableRows title={either('Weigh-ins', 'Pesées')} rows={rows} />;
}

type Row = RemovableRow & { atMs: number };

const typedRow = (point: WeightPoint, diary: WeightDiary): Row => ({
  key: point.date,
  atMs: endOfDay(point.date),
  title: fmtDate(point.date),
  detail: either('Typed', 'Saisie'),
  value: kilograms(point.weightKg),
  onRemove: () => diary.removeTyped(point),
});

const measuredRow = (weighIn: WeighIn, diary: WeightDiary): Row => ({
  key: String(weighIn.t),
  atMs: weighIn.t * 1000,
  title: fmtDateTime(weighIn.t * 1000),
  detail: weighIn.by
    ? either('Scale, somebody else', 'Balance, quelqu’un d’autre')
    : either('Scale', 'Balance'),
  value: kilograms(weighIn.weightKg),
  onRemove: () => diary.removeMeasured(weighIn),
  other: {
    label: weighIn.by ? either('It was me', 'C’était moi') : either('Not me', 'Pas moi'),
    onPress: () => diary.answerWho(weighIn, weighIn.by !== undefined),
  },
});
