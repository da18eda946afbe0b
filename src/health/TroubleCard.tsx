import { useEffect } from 'react';
import { Button } from '../app/kit/Button.tsx';
import { Section } from '../app/kit/Section.tsx';
import { Words } from '../app/kit/Words.tsx';
import { either } from '../base/language.ts';
import { phone } from '../phone/phone.ts';

interface TroubleCardProps {
  text: string;
  onRetry(): void;
}

/** Why some figures are missing or old; nothing while all is well. Once the network is back, it tries again itself. */
export const TroubleCard = (props: TroubleCardProps) => props.text && <Trouble {...props} />;

function Trouble({ text, onRetry }: TroubleCardProps) {
  useEffect(() => phone().surroundings.onOnline(onRetry), [onRetry]);
  return (
    <Section>
      <Words tone="alert" live>
        {text}
      </Words>
      <Button label={either('Try again', 'Réessayer')} variant="outline" grow={false} onPress={onRetry} />
    </Section>
  );
}
