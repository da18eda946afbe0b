import { Button } from '../../app/kit/Button.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { fmtDateTime } from '../../base/dates.ts';
import { written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import type { WeightDiary } from './weightDiary.ts';

/** Asks about a weight that may be somebody else's. Shows nothing when there is none. */
export function WhoCard({ diary }: { diary: WeightDiary }) {
  const asked = useStore(diary, ({ weighIns }) => weighIns.findLast(({ by }) => by === 'unknown'));
  if (!asked) return null;
  const weight = `${written(asked.weightKg, 1)} kg`;
  const time = fmtDateTime(asked.t * 1000);
  return (
    <Section
      title={either(`${weight}: is that you?`, `${weight} : est-ce vous ?`)}
      description={either(
        `The scale measured it on ${time}. It won’t count until you answer.`,
        `La balance l’a mesuré le ${time}. Il ne comptera qu’après votre réponse.`,
      )}
    >
      <Row>
        <Button label={either('Yes', 'Oui')} onPress={() => diary.answerWho(asked, true)} />
        <Button
          label={either('Somebody else', 'Quelqu’un d’autre')}
          variant="outline"
          onPress={() => diary.answerWho(asked, false)}
        />
      </Row>
    </Section>
  );
}
