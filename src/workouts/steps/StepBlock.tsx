/*
 * Draws one row of a workout and turns each tap or typed number into a partial change of that row.
 * It keeps no state of the workout: the row comes in through the props, and a change goes up with
 * the row's position and returns as a new row. `StepBlock` binds the position once, so its parts
 * `Length`, `Target` and `StepExtras` just name the fields that change. Because it is wrapped in
 * `memo`, it is skipped only while all its props stay identical, callbacks included.
 */
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { IconButton } from '../../app/kit/IconButton.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Movers, type MoversProps } from '../../app/kit/Movers.tsx';
import { PickChip } from '../../app/kit/PickChip.tsx';
import { Tick } from '../../app/kit/Tick.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { cornerRadius, useColors } from '../../app/theme.tsx';
import { wholeNumber } from '../../base/figures.ts';
import { either, labelled } from '../../base/language.ts';
import { LONGEST_TEXT, PHASE_WORD } from '../watchapps/watchSource.ts';
import { nextOf, nextType } from './editSteps.ts';
import { NumberField } from './NumberField.tsx';
import { type DeviceCaps, isMarker, type WorkoutStepRow } from './stepRow.ts';
import {
  DURATION_LABELS,
  INFO_TEXTS,
  lightOnLimits,
  type StepInfo,
  TARGET_LABELS,
  TYPE_LABELS,
  targetText,
} from './stepTexts.ts';
import { WORDS, wordOf } from './swimWords.ts';

/** The callbacks get the step's position in the workout. */
interface StepBlockProps extends MoversProps {
  row: WorkoutStepRow;
  /**
   * The lengths and targets that the device accepts. They are what the chips step through.
   */
  caps: DeviceCaps;
  /**
   * Whether the row lies within a repeat.
   */
  isIndented: boolean;
  /** Whether the workout is for a watch, which shows a text with each step and flashes its backlight. */
  forWatch: boolean;
  /** The language of the stroke words. Null when it isn't a swim. */
  strokes: string | null;
  /**
   * The explanation that is open below this step, or null. The parent holds it, so that opening
   * one can close another.
   */
  openInfo: StepInfo | null;
  /**
   * Gets just the fields that change, which the parent merges into the row.
   */
  onChange(at: number, changes: Partial<WorkoutStepRow>): void;
  onStroke(at: number): void;
  onInfo(at: number, info: StepInfo): void;
  onRemove(at: number): void;
}

/** One step of a workout, or a marker of a repeat. Tapping a chip switches to its next value. */
export const StepBlock = memo(function StepBlock(props: StepBlockProps) {
  const { row, at, caps, isIndented, forWatch, onRemove } = props;
  const colors = useColors();
  // Adds the position, which the parts below don't know.
  const onChange = (changes: Partial<WorkoutStepRow>) => props.onChange(at, changes);
  // A marker has no length, target or watch text, so it gets its type chip, the buttons and, at
  // the start of a repeat, the count.
  const isStep = !isMarker(row);
  // A repeat count is held at 1 or more. If 0 is typed, the row gets 1, and since that isn't the
  // number the field reported, the field shows 1 in place of the typed text.
  return (
    <View
      role="group"
      aria-label={either(`Step ${at + 1}`, `Étape ${at + 1}`)}
      style={[
        styles.block,
        isIndented && styles.indented,
        { backgroundColor: isStep ? colors.cardNested : undefined, borderColor: colors.border },
      ]}
    >
      <Row gap={0} wrap={false} style={styles.first}>
        <Row gap={4} style={styles.controls}>
          <PickChip
            label={TYPE_LABELS[row.stepType] ?? ''}
            name={labelled('Type', TYPE_LABELS[row.stepType] ?? row.stepType)}
            onPress={() => onChange({ stepType: nextType(row) })}
          />
          {row.stepType === 'repeatStart' && (
            <NumberField
              label={either('Repeats', 'Répétitions')}
              value={row.repeatCount}
              onChange={(count) => onChange({ repeatCount: Math.max(1, wholeNumber(count)) })}
            />
          )}
          {isStep && <Length row={row} caps={caps} onChange={onChange} />}
        </Row>
        <Movers {...props} />
        <IconButton
          icon="delete"
          label={either('Remove step', 'Supprimer l’étape')}
          onPress={() => onRemove(at)}
        />
      </Row>
      {isStep && <Target row={row} caps={caps} isSwim={props.strokes !== null} onChange={onChange} />}
      {isStep && forWatch && <StepExtras {...props} onChange={onChange} />}
    </View>
  );
});

/**
 * What the parts share. Their `onChange` already knows the position, unlike the one in
 * `StepBlockProps`.
 */
interface PartProps extends Pick<StepBlockProps, 'row' | 'caps'> {
  onChange(changes: Partial<WorkoutStepRow>): void;
}

/**
 * A kind that isn't listed gets no unit, so its field accepts plain numbers and not times such as
 * "4:30".
 */
const TIME_UNITS: Record<string, 'min' | 's'> = { time_min: 'min', time_s: 's' };

/**
 * A step that ends with the Lap button has no number to type, but keeps the chip so that another
 * kind can be chosen. While a typed time can't be read, NaN arrives in `durationValue`, so
 * whatever reads the rows must expect it.
 */
function Length({ row: { durationKind, durationValue }, caps, onChange }: PartProps) {
  return (
    <>
      {durationKind !== 'lap' && (
        <NumberField
          label={either('Length', 'Durée')}
          value={durationValue}
          unit={TIME_UNITS[durationKind]}
          onChange={(value) => onChange({ durationValue: value })}
        />
      )}
      <CyclingChip
        name={either('Until', 'Jusqu’à')}
        labels={DURATION_LABELS}
        choices={caps.durations}
        value={durationKind}
        onChange={(kind) => onChange({ durationKind: kind })}
      />
    </>
  );
}

interface TargetProps extends PartProps {
  /**
   * Passed on to the wording of the additional targets.
   */
  isSwim: boolean;
}

/**
 * A limit of 0 means that this side is open: 200 and 0 appear as "200 – ∞". Switching the kind
 * also clears `also`, because those additional targets belong to the earlier choice and can't be
 * edited here.
 */
function Target({ row: { targetKind, targetMin, targetMax, also }, caps, isSwim, onChange }: TargetProps) {
  // A pace is held in minutes, so "4:30" is typed as a time and stored as 4.5. The other targets
  // are plain numbers.
  const unit = targetKind === 'pace' ? 'min' : undefined;
  // The names of the additional targets serve as keys, so they must differ within a step.
  return (
    <Row gap={4}>
      <CyclingChip
        name={either('Target', 'Cible')}
        labels={TARGET_LABELS}
        choices={caps.targets}
        value={targetKind}
        onChange={(kind) => onChange({ targetKind: kind, also: undefined })}
      />
      {targetKind !== 'none' && (
        <Row gap={6} wrap={false}>
          <NumberField
            label={either('Lower limit', 'Limite basse')}
            value={targetMin}
            unit={unit}
            whenEmpty="0"
            onChange={(value) => onChange({ targetMin: value })}
          />
          <Words>–</Words>
          <NumberField
            label={either('Upper limit', 'Limite haute')}
            value={targetMax}
            unit={unit}
            whenEmpty="∞"
            onChange={(value) => onChange({ targetMax: value })}
          />
        </Row>
      )}
      {also?.map((target) => (
        <Words key={target.targetName} as="small" tone="muted">
          + {targetText(target, isSwim)}
        </Words>
      ))}
    </Row>
  );
}

interface CyclingChipProps {
  name: string;
  labels: Record<string, string>;
  choices: readonly string[];
  value: string;
  onChange(value: string): void;
}

/** Tapping it switches to the next choice. It marks a value that the device doesn't accept. */
function CyclingChip({ name, labels, choices, value, onChange }: CyclingChipProps) {
  // The value may be one that this device doesn't accept. It is kept and marked until the user
  // taps, instead of being replaced silently.
  const fits = choices.includes(value);
  // A value without a label is shown as it is.
  const label = `${labels[value] ?? value}${fits ? '' : ' ⚠'}`;
  return (
    <PickChip
      label={label}
      name={labelled(name, label)}
      picked={!fits}
      onPress={() => onChange(nextOf(choices, value))}
    />
  );
}

type StepExtrasProps = PartProps &
  Pick<StepBlockProps, 'at' | 'strokes' | 'openInfo' | 'onStroke' | 'onInfo'>;

/** The text and lights of the watch during a step. */
function StepExtras({ at, row, strokes, openInfo, onChange, onStroke, onInfo }: StepExtrasProps) {
  // Null in two cases: the workout isn't a swim, or no stroke word is found in the text. The chip
  // is hidden in the first and reads "Stroke" in the second.
  const stroke = strokes === null ? null : wordOf(row.stepText, strokes);
  // Both info buttons come from here. They report their kind, and the parent decides whether that
  // opens or closes the explanation.
  const info = (kind: StepInfo) => (
    <IconButton
      icon="info"
      label={either('What this does', 'À quoi cela sert')}
      pressed={openInfo === kind}
      onPress={() => onInfo(at, kind)}
    />
  );
  // An unset `lightStart` counts as on, so its tick is missing only after an explicit false. The
  // light for the limits is offered only with a target, as there are no limits otherwise. An empty
  // text shows the phase word as its placeholder, or "Step" for a type without one.
  return (
    <Stack gap={4}>
      <Row gap={6} wrap={false}>
        {strokes !== null && (
          <PickChip
            label={WORDS.find(({ id }) => id === stroke?.id)?.label ?? either('Stroke', 'Nage')}
            picked={stroke !== null}
            onPress={() => onStroke(at)}
          />
        )}
        <View style={styles.grow}>
          <FieldRow
            accessibilityLabel={either('Text on the watch', 'Texte sur la montre')}
            placeholder={either('On watch: ', 'Sur la montre : ') + (PHASE_WORD[row.stepType] ?? 'Step')}
            maxLength={LONGEST_TEXT}
            value={row.stepText}
            onChangeText={(stepText) => onChange({ stepText })}
          />
        </View>
      </Row>
      <Row gap={0} wrap={false} spread>
        <Tick
          label={either('Light On at each step', 'Lumière à chaque étape')}
          checked={row.lightStart !== false}
          onChange={(lightStart) => onChange({ lightStart })}
        />
        {info('step')}
      </Row>
      {row.targetKind !== 'none' && (
        <Row gap={0} wrap={false} spread>
          <Tick
            label={lightOnLimits(row.targetKind)}
            checked={row.lightLimits}
            onChange={(lightLimits) => onChange({ lightLimits })}
          />
          {info('limit')}
        </Row>
      )}
      {openInfo && (
        <Words as="small" tone="muted" live>
          {INFO_TEXTS[openInfo]}
        </Words>
      )}
    </Stack>
  );
}

/**
 * `first` aligns to the top, so the buttons stay beside the first line when the controls wrap.
 */
const styles = StyleSheet.create({
  block: { gap: 6, padding: 8, borderWidth: 1, borderRadius: cornerRadius.small },
  indented: { marginLeft: 14 },
  first: { alignItems: 'flex-start' },
  // Keeps the controls in line with the button, even when they wrap onto several rows.
  controls: { flex: 1, minHeight: 44, alignContent: 'center' },
  grow: { flex: 1 },
});
