import { Card } from '../app/kit/Card.tsx';
import { Words } from '../app/kit/Words.tsx';

/** Why some figures are missing; nothing while all is well. */
export const TroubleCard = ({ text }: { text: string }) =>
  text && (
    <Card>
      <Words tone="alert" live>
        {text}
      </Words>
    </Card>
  );
