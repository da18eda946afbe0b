import { ActivityIndicator } from 'react-native';
import { useColors } from '../theme.tsx';
import { Row } from './layout.tsx';
import { Words } from './Words.tsx';

/** Says what is going on at the moment, after a spinner. */
export function BusyLine({ text }: { text: string }) {
  const colors = useColors();
  return (
    <Row gap={10} wrap={false}>
      <ActivityIndicator size="small" color={colors.primary} />
      <Words tone="muted" live style={{ flexShrink: 1 }}>
        {text}
      </Words>
    </Row>
  );
}
