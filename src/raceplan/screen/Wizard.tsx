import type { ComponentType } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '../../app/kit/Button.tsx';
import { Card } from '../../app/kit/Card.tsx';
import { useFocusOnChange } from '../../app/kit/keptFocus.ts';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useColors } from '../../app/theme.tsx';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { ControlsQuestion } from './ControlsQuestion.tsx';
import { PlannerStatus } from './PlannerStatus.tsx';
import { type PlannerProps, STEPS } from './planner.ts';
import { RouteQuestion } from './RouteQuestion.tsx';
import { HoursQuestion, SpeedQuestion, StartQuestion, TimeOffQuestion } from './rideQuestions.tsx';

/** Six questions, one at a time, that lead to the plan. */
export function Wizard({ planner, onPlan }: PlannerProps & { onPlan(): void }) {
  const step = useStore(planner, (state) => state.step);
  const isBusy = useStore(planner, (state) => state.isBusy);
  const hasRoute = useStore(planner, (state) => !!state.answers.gpx);
  const isLast = step === STEPS - 1;
  const [title, Question] = questions()[step]!;
  const heading = useFocusOnChange(step);
  return (
    <>
      <Words tone="muted">
        {either(
          "See when you'll reach each control, and whether you'll be there in time.",
          'Voyez quand vous serez à chaque contrôle, et si vous y serez à temps.',
        )}
      </Words>
      <Card>
        <Stack gap={16}>
          <Steps step={step} />
          <View ref={heading} style={styles.heading}>
            <Words as="title" level={2}>
              {title}
            </Words>
          </View>
          <Question planner={planner} />
          <Row>
            {step > 0 && (
              <Button
                label={either('◂ Back', '◂ Retour')}
                variant="text"
                tone="muted"
                grow={false}
                onPress={planner.back}
              />
            )}
            <Button
              label={
                !isLast
                  ? either('Next ▸', 'Suivant ▸')
                  : isBusy
                    ? either('Computing…', 'Calcul…')
                    : either('See my plan ▸', 'Voir mon plan ▸')
              }
              disabled={isBusy || !hasRoute}
              onPress={() => {
                planner.next();
                if (isLast) onPlan();
              }}
            />
          </Row>
          {!isLast && <PlannerStatus planner={planner} />}
        </Stack>
      </Card>
    </>
  );
}

const questions = (): readonly [title: string, Question: ComponentType<PlannerProps>][] => [
  [either('Your route', 'Votre itinéraire'), RouteQuestion],
  [either('When do you start?', 'Quand partez-vous ?'), StartQuestion],
  [either('How fast do you ride?', 'À quelle vitesse roulez-vous ?'), SpeedQuestion],
  [either('Time off the bike', 'Temps hors du vélo'), TimeOffQuestion],
  [either('Hours you never ride', 'Les heures où vous ne roulez jamais'), HoursQuestion],
  [either('Controls & time limits', 'Contrôles et délais'), ControlsQuestion],
];

function Steps({ step }: { step: number }) {
  const colors = useColors();
  return (
    <Row spread wrap={false}>
      <Words as="small" tone="muted" live>
        {either(`Step ${step + 1} of ${STEPS}`, `Étape ${step + 1} sur ${STEPS}`)}
      </Words>
      <Row gap={6} wrap={false}>
        {Array.from({ length: STEPS }, (_, at) => (
          <View
            key={at}
            style={[styles.dot, { backgroundColor: at <= step ? colors.primary : colors.border }]}
          />
        ))}
      </Row>
    </Row>
  );
}

const styles = StyleSheet.create({
  heading: { outlineWidth: 0 },
  dot: { width: 8, height: 8, borderRadius: 4 },
});
