/*
 * Lays out the components for text, rows, figures, page layout and whole-screen messages, filled
 * with fixed example data. RowSamples and LayoutSamples hold a little local state so that their
 * checks and choices respond, while the others just return markup. Nothing is loaded or saved, so
 * the choices are back at their start values after a reload.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { Button } from '../app/kit/Button.tsx';
import { Card } from '../app/kit/Card.tsx';
import { CheckRow } from '../app/kit/CheckRow.tsx';
import { FactRow } from '../app/kit/FactRow.tsx';
import { Fold } from '../app/kit/Fold.tsx';
import { EmptyFace, LoadingFace } from '../app/kit/faces.tsx';
import { IconButton } from '../app/kit/IconButton.tsx';
import { ListRow } from '../app/kit/ListRow.tsx';
import { Cards, Column, Columns, Row } from '../app/kit/layout.tsx';
import { MenuRow } from '../app/kit/MenuRow.tsx';
import { PickChip } from '../app/kit/PickChip.tsx';
import { Pill } from '../app/kit/Pill.tsx';
import { ProgressBar } from '../app/kit/ProgressBar.tsx';
import { ScrollRow } from '../app/kit/ScrollRow.tsx';
import { Section } from '../app/kit/Section.tsx';
import { Stat } from '../app/kit/Stat.tsx';
import { SwitchLine } from '../app/kit/SwitchLine.tsx';
import { TextLink } from '../app/kit/TextLink.tsx';
import { Words } from '../app/kit/Words.tsx';

/**
 * Gives rows and buttons a press handler, so that they appear as pressable ones, without any
 * effect.
 */
const nothing = () => {};

/**
 * Each line starts with the name of its role, for example "caption: 42.2 km in 3:29:59", so the
 * sheet itself tells you which role to ask for. The tones are all shown with the role "strong",
 * which leaves colour as the one difference between them.
 */
export const TextSamples = () => (
  <Section title="Words" description="One component for all texts. Its role decides how it looks.">
    {(['figure', 'title', 'heading', 'strong', 'body', 'small', 'caption'] as const).map((role) => (
      <Words key={role} as={role}>{`${role}: 42.2 km in 3:29:59`}</Words>
    ))}
    <Row>
      {(['muted', 'primary', 'success', 'warning', 'alert'] as const).map((tone) => (
        <Words key={tone} as="strong" tone={tone}>
          {tone}
        </Words>
      ))}
    </Row>
  </Section>
);

/**
 * The three ListRows differ on purpose: one with a value, one with an icon, a detail and a button
 * inside, and one without onPress that just shows a value marked as not set.
 */
export function RowSamples() {
  // Shared by the CheckRow and the SwitchLine, so changing one changes the other. The CheckRow's
  // handler has to negate the current value itself, whereas the SwitchLine hands the new value to
  // setChecked.
  const [checked, setChecked] = useState(true);
  return (
    <Section icon="list" title="Rows" description="ListRow, FactRow, CheckRow, MenuRow, SwitchLine, Fold">
      <View>
        <ListRow title="Autolap" value="1 km" onPress={nothing} />
        <ListRow icon="route" title="Sunday loop" detail="82.4 km · 2 days ago" onPress={nothing}>
          <IconButton icon="delete" label="Delete" onPress={nothing} />
        </ListRow>
        <ListRow dot="#3E7D52" title="Only shows a value" value="none" isSet={false} />
      </View>
      <FactRow label="Battery" value="84%" />
      <CheckRow label="Trail running" checked={checked} onPress={() => setChecked(!checked)} />
      <MenuRow label="Newest first" isCurrent onPress={nothing} />
      <SwitchLine label="Keep the screen on" value={checked} onValueChange={setChecked} />
      <Fold title="More details" note="1 value">
        <FactRow label="Max altitude" value="1,204 m" />
      </Fold>
      <Row>
        <Pill label="Distance" mark="↓" onPress={nothing} />
        <TextLink label="Add a part" onPress={nothing} />
      </Row>
    </Section>
  );
}

/**
 * The numbers are passed as finished text, units included. Just the second Stat has a caption, so
 * you can see how the two line up when their heights differ. wrap={false} asks the Row to keep
 * them side by side.
 */
export const FigureSamples = () => (
  <Section title="Figures" description="Stat, ProgressBar">
    <Row wrap={false}>
      <Stat label="Distance" value="1,204 km" />
      <Stat label="Time" value="52h 10m" caption="since Monday" />
    </Row>
    <ProgressBar label="Progress" percent={64} />
  </Section>
);

/**
 * Returns a fragment because Columns and Cards lay out whole sections and cards, so they stand
 * beside the first Section and not inside it.
 */
export function LayoutSamples() {
  // The picked month as an index into MONTHS, starting at 0 for January. Comparing the index with
  // each position makes exactly one chip picked, as a radio group needs.
  const [month, pick] = useState(0);
  return (
    <>
      <Section title="ScrollRow" description="Many choices. They wrap, or scroll in one line on a phone.">
        <ScrollRow role="radiogroup" aria-label="Month">
          {MONTHS.map((name, at) => (
            <PickChip key={name} role="radio" label={name} picked={at === month} onPress={() => pick(at)} />
          ))}
        </ScrollRow>
      </Section>
      <Columns>
        <Column>
          <Section title="Columns" description="Side by side where there is room." />
          <Section description="Each Column holds what belongs together." />
        </Column>
        <Column>
          <Section title="The second Column" description="On a phone it follows the first." />
        </Column>
      </Columns>
      <Cards>
        {['Cards', 'of', 'one kind'].map((name) => (
          <Card key={name}>
            <Words>{name}</Words>
          </Card>
        ))}
      </Cards>
    </>
  );
}

/**
 * Splitting at the spaces gives twelve names. They also serve as React keys, so they must stay
 * distinct, and a name with a space in it would fall apart into two chips.
 */
const MONTHS = 'January February March April May June July August September October November December'.split(
  ' ',
);

/**
 * Both faces are shown one below the other here, although on a real screen each takes the place of
 * the content. The button is passed as a child of EmptyFace to show where an action for an empty
 * screen goes.
 */
export const FaceSamples = () => (
  <Section title="Faces" description="LoadingFace and EmptyFace replace a screen's content.">
    <EmptyFace icon="route" title="No routes yet" hint="Pick a GPX file, or send one from the race planner.">
      <Button label="Pick a file" grow={false} onPress={nothing} />
    </EmptyFace>
    <LoadingFace text="Reading the watch …" />
  </Section>
);
