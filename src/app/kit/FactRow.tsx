import { Row } from './layout.tsx';
import { Words, type WordsTone } from './Words.tsx';

interface FactRowProps {
  label: string;
  /** Shown as "—" if empty. */
  value: string;
  tone?: WordsTone;
}

/** One of several facts in a column: the label on the left, the value on the right. */
export const FactRow = ({ label, value, tone }: FactRowProps) => (
  <Row gap={12} style={{ rowGap: 0 }}>
    <Words tone="muted">{label}</Words>
    <Words tone={tone} align="right" tabular selectable style={{ flex: 1 }}>
      {value || '—'}
    </Words>
  </Row>
);
