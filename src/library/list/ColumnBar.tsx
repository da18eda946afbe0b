import { useRef, useState } from 'react';
import { Pressable, type ScrollView, StyleSheet, Text } from 'react-native';
import { Pill } from '../../app/kit/Pill.tsx';
import { ScrollRow } from '../../app/kit/ScrollRow.tsx';
import { TouchArea } from '../../app/kit/TouchArea.tsx';
import { t } from '../../app/texts/texts.ts';
import { useColors } from '../../app/theme.tsx';
import { ALL_METRICS, metricLabel, metricsAvailableFor } from '../store/metrics.ts';
import type { ViewMode } from './listPreferences.ts';
import { MetricColumnMenu } from './MetricColumnMenu.tsx';
import { ViewModeToggle } from './ViewModeToggle.tsx';

interface ColumnBarProps {
  mode: ViewMode;
  columns: readonly string[];
  sortKey: string;
  descending: boolean;
  onMode(mode: ViewMode): void;
  onColumns(columns: string[]): void;
  onSort(key: string, descending: boolean): void;
}

/** Lets the user choose what the cards show, and how they are sorted. */
export function ColumnBar({ mode, columns, sortKey, descending, onMode, onColumns, onSort }: ColumnBarProps) {
  const colors = useColors();
  const [open, setOpen] = useState<number | null>(null);
  const bar = useRef<ScrollView>(null);
  const isAdding = useRef(false);
  const current = open === null ? undefined : columns[open];
  const unused = ALL_METRICS.find(({ key }) => !columns.includes(key));
  return (
    <ScrollRow
      ref={bar}
      inset={12}
      onContentSizeChange={() => {
        // Keeps the button for the next column in reach.
        if (isAdding.current) bar.current?.scrollToEnd();
        isAdding.current = false;
      }}
    >
      <ViewModeToggle mode={mode} onChange={onMode} />
      {columns.map((key, at) => (
        <Pill
          key={key}
          label={metricLabel(key)}
          isActive={key === sortKey}
          mark={key === sortKey ? (descending ? '↓' : '↑') : undefined}
          onPress={() => setOpen(at)}
        />
      ))}
      {columns.length < ALL_METRICS.length && unused && (
        <Pressable
          role="button"
          aria-label={t.addColumn}
          onPress={() => {
            isAdding.current = true;
            onColumns([...columns, unused.key]);
          }}
          style={({ pressed, hovered }) => [
            styles.add,
            { borderColor: colors.border, backgroundColor: hovered ? colors.cardNested : colors.card },
            pressed && styles.pressed,
          ]}
        >
          <TouchArea x={4} y={5} />
          <Text style={[styles.plus, { color: colors.text }]}>+</Text>
        </Pressable>
      )}
      {open !== null && current !== undefined && (
        <MetricColumnMenu
          visible
          currentKey={current}
          metrics={metricsAvailableFor(columns, open)}
          canRemove={columns.length > 1}
          sorted={current === sortKey ? (descending ? 'down' : 'up') : null}
          onSort={(down) => onSort(current, down)}
          onPick={(key) => onColumns(columns.with(open, key))}
          onRemove={() => onColumns(columns.toSpliced(open, 1))}
          onClose={() => setOpen(null)}
        />
      )}
    </ScrollRow>
  );
}

const styles = StyleSheet.create({
  add: {
    width: 34,
    height: 34,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: 17,
  },
  pressed: { opacity: 0.7 },
  plus: { fontSize: 20, lineHeight: 22 },
});
