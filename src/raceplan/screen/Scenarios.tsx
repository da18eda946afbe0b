/*
 * Lists the saved plans for comparison and holds the dialog that saves a new one. A scenario is
 * known by its name throughout: as row key, when opening, when deleting and when saving. The list
 * comes from the planner's store, and the changes go through the planner. The dialog keeps the
 * typed name to itself until it is confirmed.
 */
import { useState } from 'react';
import { Dialog } from '../../app/kit/Dialog.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { IconButton } from '../../app/kit/IconButton.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { TextLink } from '../../app/kit/TextLink.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { fmtDur } from '../engine/durationText.ts';
import type { ListedScenario } from '../savedPlans.ts';
import { freeName, titleOf } from './answers.ts';
import { signedDur, storedClockDay } from './planFigures.ts';
import type { PlannerProps } from './planner.ts';
import { toneOfMargin } from './signals.tsx';

interface ScenariosProps extends PlannerProps {
  /**
   * Called right after a scenario is asked to open; RacePlanScreen uses it to scroll to the top.
   */
  onPlan(): void;
}

/** Named plans, to compare and to open again. */
export function Scenarios({ planner, onPlan }: ScenariosProps) {
  const scenarios = useStore(planner, (state) => state.scenarios);
  // Without saved plans the whole section is left out, so there is no empty state to look after.
  if (!scenarios.length) return null;
  return (
    <Section title={either('Saved scenarios', 'Scénarios enregistrés')}>
      {scenarios.map((scenario) => (
        <ScenarioRow key={scenario.name} scenario={scenario} planner={planner} onPlan={onPlan} />
      ))}
    </Section>
  );
}

/**
 * One plan with its finish, total time and tightest margin. The names must differ, since the
 * parent uses them as keys.
 */
function ScenarioRow({ scenario, planner, onPlan }: ScenariosProps & { scenario: ListedScenario }) {
  const { name, summary } = scenario;
  // An absent margin becomes null, so both are shown alike, in the muted tone. A margin of 0 is a
  // real value and gets its tone from toneOfMargin.
  const { finish, elapsed_time_s, worst_margin_s: marginS = null } = summary;
  // The total time turns into null when it is missing and also when it is 0, so a zero is not
  // presented as a duration.
  const facts = [
    `${either('finish', 'arrivée')} ${storedClockDay(finish)}`,
    `${either('elapsed', 'total')} ${fmtDur(elapsed_time_s || null)}`,
  ];
  return (
    <Row wrap={false} role="group" aria-label={name}>
      <Stack gap={2} style={{ flex: 1 }}>
        <Words as="strong">{name}</Words>
        <Words as="small" tone="muted" tabular>
          {`${facts.join(' · ')} · ${either('tightest', 'marge')} `}
          <Words as="small" tone={marginS === null ? 'muted' : toneOfMargin(marginS)}>
            {signedDur(marginS)}
          </Words>
        </Words>
      </Stack>
      <TextLink
        label={either('Open', 'Ouvrir')}
        accessibilityLabel={either(`Open ${name}`, `Ouvrir ${name}`)}
        onPress={() => {
          // The scroll does not wait for the opening to finish, as nothing is awaited here.
          planner.openScenario(name);
          onPlan();
        }}
      />
      <IconButton
        icon="delete"
        label={either(`Delete ${name}`, `Supprimer ${name}`)}
        onPress={() => planner.deleteScenario(name)}
      />
    </Row>
  );
}

/**
 * Proposes a name made from the current answers, and saves under whatever the field contains on
 * confirming.
 */
export function SaveScenarioDialog({ planner, onClose }: PlannerProps & { onClose(): void }) {
  // Runs once per mounting and reads the store directly, without subscribing. Later changes to the
  // answers therefore cannot overwrite what the rider is typing. The names in use are handed to
  // freeName along with the proposal.
  const [name, setName] = useState(() => {
    const { answers, scenarios } = planner.get();
    const taken = scenarios.map((scenario) => scenario.name);
    return freeName(titleOf(answers, either('Scenario', 'Scénario')).trim(), taken);
  });
  // Shared by the OK button and the keyboard's submit key, so both behave alike. The name goes to
  // the planner as typed, without being trimmed here.
  const save = () => {
    onClose();
    planner.saveScenario(name);
  };
  return (
    <Dialog
      title={either('Save scenario', 'Enregistrer le scénario')}
      okLabel={either('Save', 'Enregistrer')}
      onClose={onClose}
      onOk={save}
    >
      <Words tone="muted">
        {either(
          'Name this scenario (e.g. "start 04:00, 2h sleep") to compare later.',
          'Nommez ce scénario (par exemple « départ 04:00, 2 h de sommeil ») pour comparer plus tard.',
        )}
      </Words>
      <FieldRow
        autoFocus
        selectTextOnFocus
        placeholder={either('Scenario name', 'Nom du scénario')}
        value={name}
        onChangeText={setName}
        onSubmitEditing={save}
      />
    </Dialog>
  );
}
