import { useEffect } from 'react';
import { Card } from '../app/kit/Card.tsx';
import { Row } from '../app/kit/layout.tsx';
import { TextLink } from '../app/kit/TextLink.tsx';
import { Words } from '../app/kit/Words.tsx';
import { either } from '../base/language.ts';
import { phone } from '../phone/phone.ts';

interface TroubleCardProps {
  text: string;
  onRetry(): void;
}

/**
 * Says why some figures are missing or old, and shows nothing while all is well. Retries by itself once the network is
 * back.
 */
export function TroubleCard({ text, onRetry }: TroubleCardProps) {
  useEffect(() => (text ? phone().surroundings.onOnline(onRetry) : undefined), [text, onRetry]);
  if (!text) return null;
  return (
    <Card>
      <Row spread wrap={false}>
        <Words tone="alert" live style={{ flexShrink: 1 }}>
          {text}
        </Words>
        <TextLink label={either('Try again', 'Réessayer')} onPress={onRetry} />
      </Row>
    </Card>
  );
}
