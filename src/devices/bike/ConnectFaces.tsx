import { ActivityIndicator } from 'react-native';
import { Button } from '../../app/kit/Button.tsx';
import { Card } from '../../app/kit/Card.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useColors } from '../../app/theme.tsx';
import { either } from '../../base/language.ts';

export function ConnectingCard({ text }: { text: string }) {
  const colors = useColors();
  return (
    <Card>
      <Row gap={12} wrap={false}>
        <ActivityIndicator size="small" color={colors.primary} />
        <Words live tone="muted" style={{ flex: 1 }}>
          {text}
        </Words>
      </Row>
    </Card>
  );
}

interface FailedCardProps {
  error: string;
  /** What the user can do about it. */
  hint: string;
  onRetry(): void;
}

export const FailedCard = ({ error, hint, onRetry }: FailedCardProps) => (
  <Card>
    <Stack>
      <Words live tone="alert">
        {error}
      </Words>
      <Words tone="muted">{hint}</Words>
      <Button icon="sync" label={either('Retry', 'Réessayer')} onPress={onRetry} />
    </Stack>
  </Card>
);
