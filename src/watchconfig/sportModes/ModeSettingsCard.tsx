import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '../../app/kit/Button.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { PickChip } from '../../app/kit/PickChip.tsx';
import { Problem } from '../../app/kit/Problem.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Toggle } from '../../app/kit/Toggle.tsx';
import { useGrown } from '../../app/kit/useGrown.ts';
import { t } from '../../app/texts/texts.ts';
import { typedPlainly, ungrouped } from '../../base/figures.ts';
import { either, labelled } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { NotSaved } from '../NotSaved.tsx';
import { SENSORS, type SensorName } from './activityDefaults.ts';
import type { ModeChanges, ModeSettingsView } from './decode.ts';
import { longestName, nameProblem } from './nameProblem.ts';
import type { CustomModes } from './readModes.ts';
import type { ModeProps } from './sportModes.ts';

interface PartProps {
  settings: ModeSettingsView;
  disabled: boolean;
  onChange(changes: ModeChanges): void;
}

export function ModeSettingsCard({ modes, mode, position }: ModeProps) {
  const { held, job } = useStore(modes);
  const part: PartProps = {
    settings: mode.settings,
    disabled: job !== null,
    onChange: (changes) => modes.changeMode(position, changes),
  };
  return (
    <Section>
      {held && <NamePart {...part} held={held} />}
      <AutolapPart {...part} />
      <HeartRatePart {...part} />
      <SensorsPart {...part} />
    </Section>
  );
}

/** Keeps what the user types until the watch's own value changes. */
function useDraft<T>(held: T): [value: T, type: (value: T) => void] {
  const [draft, setDraft] = useState({ held, value: held });
  return [draft.held === held ? draft.value : held, (value) => setDraft({ held, value })];
}

function NamePart({ settings, disabled, onChange, held }: PartProps & { held: CustomModes }) {
  const [text, setText] = useDraft(settings.name);
  const name = text.trim();
  const problem = nameProblem(name, held.isLegacy);
  const isChanged = name !== settings.name;
  return (
    <>
      <Row style={styles.line}>
        <FieldRow
          caption={t.sportModesNameLabel}
          value={text}
          maxLength={longestName(held)}
          editable={!disabled}
          onChangeText={setText}
        />
        <Button
          label={t.sportModesRenameBtn}
          grow={false}
          disabled={disabled || problem !== null || !name || !isChanged}
          onPress={() => onChange({ name })}
        />
      </Row>
      <Note problem={problem} isChanged={isChanged} />
    </>
  );
}

function AutolapPart({ settings, disabled, onChange }: PartProps) {
  const [text, setText] = useDraft(String(settings.autolap));
  const autolap = typedPlainly(ungrouped(text));
  const problem = numberProblem(autolap);
  const isChanged = autolap !== settings.autolap;
  return (
    <>
      <Row style={styles.line}>
        <FieldRow
          caption={t.sportModesAutolapLabel}
          value={text}
          inputMode="numeric"
          editable={!disabled}
          onChangeText={setText}
        />
        <Button
          label={t.sportModesSetBtn}
          accessibilityLabel={labelled(t.sportModesSetBtn, t.sportModesAutolapLabel)}
          grow={false}
          disabled={disabled || Number.isNaN(autolap) || problem !== null || !isChanged}
          onPress={() => onChange({ autolap })}
        />
      </Row>
      <Note problem={problem} isChanged={isChanged} />
    </>
  );
}

function HeartRatePart({ settings, disabled, onChange }: PartProps) {
  const [isOn, setOn] = useDraft(settings.hrLimitsUse !== 0);
  const [lowText, setLow] = useDraft(String(settings.hrLow));
  const [highText, setHigh] = useDraft(String(settings.hrHigh));
  const [hrLow, hrHigh] = [typedPlainly(lowText), typedPlainly(highText)];
  const problem = numberProblem(hrLow) ?? numberProblem(hrHigh);
  const fieldsWidth = useGrown(130);
  const changes = { hrLow, hrHigh, hrLimitsUse: Number(isOn) };
  const isChanged =
    hrLow !== settings.hrLow || hrHigh !== settings.hrHigh || isOn !== (settings.hrLimitsUse !== 0);
  return (
    <Stack gap={4} caption={t.sportModesHrLimitsLabel}>
      <Row gap={10} style={{ alignItems: 'flex-end' }}>
        <View style={styles.toggle}>
          <Toggle
            value={isOn}
            onValueChange={setOn}
            disabled={disabled}
            accessibilityLabel={t.sportModesHrLimitsLabel}
          />
        </View>
        <Row wrap={false} style={[styles.fields, { flexBasis: fieldsWidth }]}>
          {[
            { label: t.sportModesHrLowLabel, text: lowText, type: setLow },
            { label: t.sportModesHrHighLabel, text: highText, type: setHigh },
          ].map(({ label, text, type }) => (
            <FieldRow
              key={label}
              caption={label}
              value={text}
              inputMode="numeric"
              editable={!disabled}
              onChangeText={type}
            />
          ))}
        </Row>
        <Button
          label={t.sportModesSetBtn}
          accessibilityLabel={labelled(t.sportModesSetBtn, t.sportModesHrLimitsLabel)}
          grow={false}
          disabled={disabled || Number.isNaN(hrLow + hrHigh) || problem !== null || !isChanged}
          onPress={() => onChange(changes)}
        />
      </Row>
      <Note problem={problem} isChanged={isChanged} />
    </Stack>
  );
}

const sensorNames = (): [SensorName, string][] => [
  ['hrBelt', either('Heart-rate strap', 'Ceinture cardio')],
  ['footPod', either('Foot pod', 'Capteur de foulée')],
  ['bikePod', either('Bike pod', 'Capteur vélo')],
  ['powerPod', either('Power pod', 'Capteur de puissance')],
];

const SensorsPart = ({ settings, disabled, onChange }: PartProps) => (
  <Stack gap={6} caption={t.sportModesPodsLabel}>
    <Row>
      {sensorNames().map(([sensor, label]) => (
        <PickChip
          key={sensor}
          label={label}
          picked={(settings.useHw & SENSORS[sensor]) !== 0}
          disabled={disabled}
          onPress={() => onChange({ useHw: settings.useHw ^ SENSORS[sensor] })}
        />
      ))}
    </Row>
  </Stack>
);

const LARGEST = 65535;

/** Refuses numbers that the watch would store as different ones. */
const numberProblem = (value: number): string | null =>
  value < 0 || value > LARGEST || value % 1 > 0
    ? either(
        `The watch accepts whole numbers from 0 to ${LARGEST}.`,
        `La montre accepte les nombres entiers de 0 à ${LARGEST}.`,
      )
    : null;

const Note = ({ problem, isChanged }: { problem: string | null; isChanged: boolean }) =>
  problem ? <Problem text={problem} /> : isChanged && <NotSaved />;

const styles = StyleSheet.create({
  line: { alignItems: 'flex-end' },
  fields: { flexGrow: 1, flexShrink: 1 },
  // As high as the fields next to it.
  toggle: { height: 44, justifyContent: 'center' },
});
