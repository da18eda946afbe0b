import { ScrollView, StyleSheet, View } from 'react-native';
import { MenuRow } from '../../app/kit/MenuRow.tsx';
import { ModalCard } from '../../app/kit/ModalCard.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { useColors } from '../../app/theme.tsx';
import { type MetricDef, metricLabel } from '../store/metrics.ts';

interface MetricColumnMenuProps {
  visible: boolean;
  currentKey: string;
  metrics: readonly MetricDef[];
  canRemove: boolean;
  /** How the list is sorted by this column. */
  sorted: 'up' | 'down' | null;
  onSort(descending: boolean): void;
  onPick(key: string): void;
  onRemove(): void;
  onClose(): void;
}

/** Lets the user choose what a column of the list shows, and whether the list is sorted by it. */
export function MetricColumnMenu({
  visible,
  currentKey,
  metrics,
  canRemove,
  sorted,
  onSort,
  onPick,
  onRemove,
  onClose,
}: MetricColumnMenuProps) {
  const colors = useColors();
  const thenClose = (action: () => void) => () => {
    action();
    onClose();
  };
  return (
    <ModalCard visible={visible} label={metricLabel(currentKey)} onClose={onClose} style={styles.card}>
      <View style={styles.menu}>
        <Heading text={t.sortBy} />
        <View role="radiogroup" aria-label={t.sortBy}>
          <MenuRow
            label={`↑  ${t.colSortAsc}`}
            isCurrent={sorted === 'up'}
            onPress={thenClose(() => onSort(false))}
          />
          <MenuRow
            label={`↓  ${t.colSortDesc}`}
            isCurrent={sorted === 'down'}
            onPress={thenClose(() => onSort(true))}
          />
        </View>
        <Divider />
        <Heading text={t.colShow} />
        <ScrollView role="radiogroup" aria-label={t.colShow} style={styles.list}>
          {metrics.map(({ key, label }) => (
            <MenuRow
              key={key}
              label={label}
              isCurrent={key === currentKey}
              onPress={thenClose(() => onPick(key))}
            />
          ))}
        </ScrollView>
        {canRemove && (
          <>
            <Divider />
            <MenuRow icon="delete" label={t.colRemove} color={colors.error} onPress={thenClose(onRemove)} />
          </>
        )}
      </View>
    </ModalCard>
  );
}

const Heading = ({ text }: { text: string }) => (
  <Words as="caption" tone="muted" style={styles.heading}>
    {text}
  </Words>
);

const Divider = () => <View style={[styles.divider, { backgroundColor: useColors().border }]} />;

const styles = StyleSheet.create({
  card: { maxWidth: 340, maxHeight: '90%' },
  // If the list would be lower than this, the whole menu scrolls.
  menu: { flexShrink: 1, paddingVertical: 8, overflowY: 'auto' },
  list: { minHeight: 200 },
  heading: { paddingHorizontal: 18, paddingVertical: 6 },
  divider: { height: 1, marginVertical: 6 },
});
