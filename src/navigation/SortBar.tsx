import { PickChip } from '../app/kit/PickChip.tsx';
import { ScrollRow } from '../app/kit/ScrollRow.tsx';
import { Words } from '../app/kit/Words.tsx';
import { t } from '../app/texts/texts.ts';
import type { SortKey } from '../library/list/sortItems.ts';

const LABELS: Record<SortKey, string> = {
  uploaded: t.sortUploaded,
  name: t.sortName,
  distance: t.sortDistance,
  ascent: t.sortAscent,
};

interface SortBarProps {
  keys: readonly SortKey[];
  value: SortKey;
  onChange(key: SortKey): void;
}

/** Lets the user choose how a list is sorted. Shows nothing if there is no choice. */
export function SortBar({ keys, value, onChange }: SortBarProps) {
  if (keys.length < 2) return null;
  return (
    <ScrollRow role="radiogroup" aria-label={t.sortBy}>
      <Words tone="muted">{t.sortBy}</Words>
      {keys.map((key) => (
        <PickChip
          key={key}
          role="radio"
          label={LABELS[key]}
          picked={key === value}
          onPress={() => onChange(key)}
        />
      ))}
    </ScrollRow>
  );
}
