/*
 * Two cards about the connection to a device: one with a busy line while it is being made, one
 * with the error, a hint and a retry button after it failed. Neither keeps any state, so the
 * caller decides which one to show and what a retry does.
 */
import { BusyLine } from '../../app/kit/BusyLine.tsx';
import { Button } from '../../app/kit/Button.tsx';
import { Card } from '../../app/kit/Card.tsx';
import { Stack } from '../../app/kit/layout.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { either } from '../../base/language.ts';

export const ConnectingCard = ({ text }: { text: string }) => (
  <Card>
    <BusyLine text={text} />
  </Card>
);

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
