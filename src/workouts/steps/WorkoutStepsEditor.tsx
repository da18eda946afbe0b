/*
 * Edits the list of steps of a workout for the chosen device. The rows belong to the parent: each
 * edit builds a new list, hands it to `onChange` and is drawn when the list comes back. The only
 * state kept directly here is which explanation is open. The callbacks for the blocks go through
 * `useSteady`, which works together with the `memo` around `StepBlock`, so a new inline function
 * among those props would make every block draw again.
 */
import { useState } from 'react';
import { Text } from 'react-native';
import { Card } from '../../app/kit/Card.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { useMoves } from '../../app/kit/Movers.tsx';
import { PickChip } from '../../app/kit/PickChip.tsx';
import { Problem } from '../../app/kit/Problem.tsx';
import { useSteady } from '../../app/kit/useSteady.ts';
import { Words } from '../../app/kit/Words.tsx';
import { either } from '../../base/language.ts';
import { capsFor, isWatch } from './deviceCaps.ts';
import { addRepeat, addStep, changeRow, forPool, inRepeat, nextLanguage, nextStroke } from './editSteps.ts';
import { NumberField } from './NumberField.tsx';
import { StepBlock } from './StepBlock.tsx';
import type { WorkoutStepRow } from './stepRow.ts';
import type { StepInfo } from './stepTexts.ts';
import { LANGUAGES, type SwimKind } from './swimWords.ts';
import { workoutProblem } from './workoutProblem.ts';

interface WorkoutStepsEditorProps {
  rows: readonly WorkoutStepRow[];
  /**
   * Decides which lengths and targets are offered, and whether the settings for a watch appear.
   */
  device: string;
  /**
   * "" when the workout isn't a swim. The pool length is shown only for "pool".
   */
  swim: SwimKind;
  /**
   * In metres. Changes of a row and the stroke texts depend on it too.
   */
  poolLength: number;
  /** The language of the stroke words. */
  words: string;
  /** Called with the whole new list. */
  onChange(rows: readonly WorkoutStepRow[]): void;
  /**
   * Called after `onChange` has received the rows converted to the new length.
   */
  onPoolLength(metres: number): void;
  onWords(language: string): void;
}

export function WorkoutStepsEditor(props: WorkoutStepsEditorProps) {
  const { rows, device, swim, poolLength, words, onChange } = props;
  // One value for the whole list, so opening an explanation closes the one that was open
  // elsewhere.
  const [openInfo, setOpenInfo] = useState<{ index: number; info: StepInfo } | null>(null);
  const { moved, onMove } = useMoves(rows, onChange);
  const caps = capsFor(device, swim);
  const forWatch = isWatch(device);
  // Runs parallel to `rows`, with one entry for each position.
  const isInside = inRepeat(rows);
  // With hundreds of steps, typing only stays fast if the other steps aren't drawn again.
  const change = useSteady((index: number, changes: Partial<WorkoutStepRow>) =>
    onChange(changeRow(rows, index, changes, swim, poolLength)),
  );
  // Goes through `change`, so a chosen stroke is handled like a typed text.
  const changeStroke = useSteady((index: number) =>
    change(index, { stepText: nextStroke(rows[index]!, words, poolLength) }),
  );
  // A second tap on the same button closes the explanation. With another step or kind, the new one
  // takes its place.
  const toggleInfo = useSteady((index: number, info: StepInfo) =>
    setOpenInfo(openInfo?.index === index && openInfo.info === info ? null : { index, info }),
  );
  // Takes out this single row from a copy of the list. For a marker, the other end of its repeat
  // stays.
  const remove = useSteady((index: number) => onChange(rows.toSpliced(index, 1)));
  // Worked out from the current rows at each drawing, so the message follows the typing.
  const problem = workoutProblem(rows, device, swim);
  // The blocks are keyed by position, as rows have no id. After a move, a number field stays in
  // its place and shows the new row's value, because that differs from the one it had stored.
  // `moved` goes only to the block where the row has landed, so the others keep an unchanged null.
  return (
    <Stack>
      {forWatch && <BeepsNote />}
      {swim !== '' && <SwimBox {...props} />}
      {rows.map((row, index) => (
        <StepBlock
          key={index}
          row={row}
          at={index}
          isLast={index === rows.length - 1}
          caps={caps}
          isIndented={isInside[index] ?? false}
          forWatch={forWatch}
          strokes={swim === '' ? null : words}
          openInfo={openInfo?.index === index ? openInfo.info : null}
          onChange={change}
          onStroke={changeStroke}
          onInfo={toggleInfo}
          moved={moved?.to === index ? moved : null}
          onMove={onMove}
          onRemove={remove}
        />
      ))}
      <Row>
        <PickChip label={either('+ Step', '+ Étape')} onPress={() => onChange(addStep(rows))} />
        <PickChip label={either('+ Repeat', '+ Répétition')} onPress={() => onChange(addRepeat(rows))} />
      </Row>
      <Problem text={problem} />
    </Stack>
  );
}

const Strong = ({ children }: { children: string }) => <Text style={{ fontWeight: '700' }}>{children}</Text>;

/**
 * The sentence is cut into pieces around the bold words. Both languages must therefore keep the
 * same order of pieces, and the spaces at the ends of the pieces separate them from the bold
 * words.
 */
const BeepsNote = () => (
  <Card padding={12}>
    <Words as="small" tone="muted">
      <Strong>{either('Beeps', 'Les bips')}</Strong>
      {either(
        ' come from the watch and always sound: a ',
        ' viennent de la montre et sonnent toujours : une ',
      )}
      <Strong>{either('melody', 'mélodie')}</Strong>
      {either(
        ' when a step starts and when the workout ends; ',
        ' au début d’une étape et à la fin de la séance ; ',
      )}
      <Strong>{either('two quick beeps', 'deux bips courts')}</Strong>
      {either(
        " once you've been outside a step's target limits for 5 s, then every 15 s while you stay outside. The ",
        ' lorsque vous êtes hors des limites d’une étape depuis 5 s, puis toutes les 15 s tant que vous y restez. Les cases ',
      )}
      <Strong>{either('Light On', 'Lumière')}</Strong>
      {either(' ticks add a backlight flash to those moments.', ' y ajoutent un éclair du rétroéclairage.')}
    </Words>
  </Card>
);

/** Settings that only swimmers need. */
function SwimBox({
  rows,
  swim,
  poolLength,
  words,
  onChange,
  onPoolLength,
  onWords,
}: WorkoutStepsEditorProps) {
  // Runs for each number while it is being typed: on the way from 25 to 50, the rows are converted
  // to 5 first and then from 5 to 50.
  const changePool = (metres: number) => {
    // Written as a negation so that NaN is turned away along with 0 and negative numbers. A pool
    // without length couldn't be used to convert anything.
    if (!(metres > 0) || metres === poolLength) return;
    // The conversion needs both lengths, the old one from the props and the new one.
    onChange(forPool(rows, poolLength, metres));
    onPoolLength(metres);
  };
  // An unknown language id falls back to the first in the list, so the chip has a label in any
  // case.
  const language = LANGUAGES.find(({ id }) => id === words) ?? LANGUAGES[0];
  return (
    <Card padding={12}>
      <Stack>
        {swim === 'pool' && (
          <Row spread wrap={false}>
            <Words>{either('Pool length (m)', 'Longueur du bassin (m)')}</Words>
            <NumberField
              label={either('Pool length (m)', 'Longueur du bassin (m)')}
              value={poolLength}
              onChange={changePool}
            />
          </Row>
        )}
        <Row spread wrap={false}>
          <Words style={{ flexShrink: 1 }}>
            {either('Stroke words on the watch', 'Nages sur la montre en')}
          </Words>
          <PickChip label={language.label} onPress={() => onWords(nextLanguage(words))} />
        </Row>
        <Words as="small" tone="muted">
          {either(
            'In the water a step can end on a distance, a time, the Lap button or pool lengths, and has no target: the heart-rate strap can’t reach the watch under water. Tap Stroke on a step to write its text for the watch, e.g. “Crawl 50m”; you can still type your own.',
            'Dans l’eau, une étape peut finir après une distance, une durée, des longueurs de bassin ou par la touche Lap, et n’a pas de cible : la ceinture cardio n’atteint pas la montre sous l’eau. Touchez Nage sur une étape pour écrire son texte pour la montre, p. ex. « Crawl 50m » ; vous pouvez toujours taper le vôtre.',
          )}
        </Words>
      </Stack>
    </Card>
  );
}
