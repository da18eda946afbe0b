import { BusyLine } from '../../app/kit/BusyLine.tsx';
import { Button } from '../../app/kit/Button.tsx';
import { Card } from '../../app/kit/Card.tsx';
import { Stack } from '../../app/kit/layout.tsx';
import { Problem } from '../../app/kit/Problem.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { either } from '../../base/language.ts';

interface ConnectFaceProps {
  /** What is happening, shown until there is an error. */
  progress: string;
  error: string | null;
  /** What the user can do about it. */
  hint: string;
  onRetry(): void;
}

/** Stands in for a bike computer's cards until it is connected. */
export const ConnectFace = ({ progress, error, hint, onRetry }: ConnectFaceProps) => (
  <Card>
    {error === null ? (
      <BusyLine text={progress} />
    ) : (
      <Stack>
        <Problem text={error} />
        <Words tone="muted">{hint}</Words>
        <Button icon="sync" label={either('Retry', 'Réessayer')} onPress={onRetry} />
      </Stack>
    )}
  </Card>
);
