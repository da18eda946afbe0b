import { Row } from './layout.tsx';
import { Words, type WordsTone } from './Words.tsx';

interface FactRowProps {
  label: string;
  /** "—" stands for none. */
  value: string;
  tone?: WordsTone;
}

/** One of several facts below each other: its name at the left edge, what it is at the right one. */
export const FactRow = ({ label, value, tone }: FactRowProps) => (
  <Row gap={12} style={{ rowGap: 0 }}>
    <Words tone="muted">{label}</Words>
    <Words tone={tone} align="right" tabular selectable style={{ flex: 1 }}>
      {value || '—'}
    </Words>
  </Row>
);
