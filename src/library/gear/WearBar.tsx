/*
 * Shows wear as a bar with its percentage beside it.
 */
import { View } from 'react-native';
import { Row } from '../../app/kit/layout.tsx';
import { ProgressBar } from '../../app/kit/ProgressBar.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { percentText } from '../../base/figures.ts';

interface WearBarProps {
  /** What is wearing out. */
  label: string;
  /** May exceed 100. */
  percent: number;
  color: string;
}

/**
 * The figure is rounded down, so 99.9 reads as 99 and not as done; below zero it shows 0. The bar
 * gets the raw value.
 */
export const WearBar = (bar: WearBarProps) => (
  <Row gap={10} wrap={false}>
    <View style={{ flex: 1 }}>
      <ProgressBar {...bar} />
    </View>
    <Words as="small" tone="muted" align="right" tabular style={{ minWidth: 42 }}>
      {percentText(Math.max(0, Math.floor(bar.percent)))}
    </Words>
  </Row>
);
