/*
 * Lays out the shared controls with fixed texts and values, one component for each family of
 * controls. Most of them are plain functions without state. InputSamples and MenuSamples keep
 * local state, because their controls have to react to be judged. Handlers either write to that
 * state or do nothing, so using a sample changes nothing outside its own component.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ActionMenu } from '../app/kit/ActionMenu.tsx';
import { ActionTile } from '../app/kit/ActionTile.tsx';
import { Badge } from '../app/kit/Badge.tsx';
import { BusyLine } from '../app/kit/BusyLine.tsx';
import { Button } from '../app/kit/Button.tsx';
import { Chip } from '../app/kit/Chip.tsx';
import { ChoiceChips } from '../app/kit/ChoiceChips.tsx';
import { Dropdown } from '../app/kit/Dropdown.tsx';
import { ExportedFileRow } from '../app/kit/ExportedFileRow.tsx';
import { FieldRow } from '../app/kit/FieldRow.tsx';
import { IconBadge } from '../app/kit/IconBadge.tsx';
import { Logo } from '../app/kit/Logo.tsx';
import { Row } from '../app/kit/layout.tsx';
import { PullToRefresh } from '../app/kit/PullToRefresh.tsx';
import { Section } from '../app/kit/Section.tsx';
import { StatusLine } from '../app/kit/StatusLine.tsx';
import { Stepper } from '../app/kit/Stepper.tsx';
import { TextDialog } from '../app/kit/TextDialog.tsx';
import { TitledSheet } from '../app/kit/TitledSheet.tsx';
import { Toggle } from '../app/kit/Toggle.tsx';
import { WarningNote } from '../app/kit/WarningNote.tsx';

/**
 * Stands in where a control should look and feel enabled although there is nothing to do. The
 * disabled and loading buttons go without a handler instead.
 */
const nothing = () => {};

/**
 * The loop gives 3 variants times 4 states, so 12 buttons, one row for each variant. "as const"
 * keeps the three words as literal types; without it, variant would be a plain string. The last
 * row holds the buttons with grow={false}, which the loop doesn't cover.
 */
export const ButtonSamples = () => (
  <Section title="Button" description="filled, outline, text; each also disabled, loading and as alert">
    {(['filled', 'outline', 'text'] as const).map((variant) => (
      <View key={variant} style={styles.row}>
        <Button variant={variant} label="Save" icon="check" onPress={nothing} />
        <Button variant={variant} label="Disabled" disabled />
        <Button variant={variant} label="Loading" loading />
        <Button variant={variant} label="Delete" tone="alert" onPress={nothing} />
      </View>
    ))}
    <View style={styles.row}>
      <Button label="Natural width" grow={false} onPress={nothing} />
      <Button label="Cancel" variant="text" tone="muted" grow={false} onPress={nothing} />
      <Button label="OK" variant="text" tone="primary" grow={false} onPress={nothing} />
    </View>
  </Section>
);

/**
 * The three tiles stand for a task that is ready, one that is running and one that can't be
 * started. The running tile is disabled as well as busy and carries its progress as ready-made
 * text.
 */
export const TileSamples = () => (
  <Section title="ActionTile">
    <View style={styles.row}>
      <ActionTile grow icon="sync" label="Sync activities" onPress={nothing} />
      <ActionTile grow icon="sync" label="Sync activities" progress="12 / 40" busy disabled />
      <ActionTile grow icon="poi" label="Points of interest" disabled />
    </View>
  </Section>
);

/**
 * The live controls share state on purpose, so that one shows what another does. The two fields
 * with an icon show both ways to fill a FieldRow: the first is controlled through value and
 * onChangeText, while the second has just a defaultValue and keeps its own text.
 */
export function InputSamples() {
  // Drives the first two toggles in opposite directions. The second shows !on and negates what it
  // reports: switching it on sends true, stores false, and so switches the first one off.
  const [on, setOn] = useState(true);
  const [level, setLevel] = useState(60);
  // Holds a value from SPORTS, not a label. The Dropdown and the ChoiceChips both read and write
  // it, so a choice in one shows in the other at once.
  const [sport, setSport] = useState('run');
  const [text, setText] = useState('');
  return (
    <Section title="Toggle, Dropdown, Stepper, PickChip, ChoiceChips, FieldRow">
      <View style={styles.row}>
        <Toggle value={on} onValueChange={setOn} accessibilityLabel="On" />
        <Toggle value={!on} onValueChange={(value) => setOn(!value)} accessibilityLabel="Off" />
        <Toggle value disabled onValueChange={nothing} accessibilityLabel="Disabled" />
        <Dropdown accessibilityLabel="Sport" value={sport} choices={SPORTS} onSelect={setSport} />
        <Dropdown accessibilityLabel="Disabled" value="ride" choices={SPORTS} onSelect={nothing} disabled />
        <Stepper accessibilityLabel="Brightness" value={level} step={5} unit="%" onChange={setLevel} />
      </View>
      <ChoiceChips label="Sports" choices={SPORTS} value={sport} onChoose={setSport} />
      <FieldRow icon="person" placeholder="Athlete id" value={text} onChangeText={setText} />
      <FieldRow icon="key" placeholder="API key" defaultValue="secret" secureTextEntry />
      <Row>
        <FieldRow caption="Weight" unit="kg" inputMode="decimal" defaultValue="72.4" />
        <FieldRow caption="Birth year" inputMode="numeric" defaultValue="1984" />
      </Row>
    </Section>
  );
}

/**
 * Can stand below InputSamples because it is read when that component renders, after the module
 * has run. The values must keep matching the 'run' and 'ride' used there. The third label is much
 * longer than the others and shows how a control copes with long text.
 */
const SPORTS = [
  { value: 'run', label: 'Running' },
  { value: 'ride', label: 'Cycling' },
  { value: 'nordic', label: 'Cross-country skiing, classic' },
];

/**
 * Everything here is for display, so there is no state, and the one handler does nothing. The icon
 * badges and logos appear at their default size and at a given one, which lets you compare the
 * two. In the last row, styles.logos comes after styles.row so that its entries win if both set
 * the same property.
 */
export const MarkSamples = () => (
  <Section title="Marks" description="Chip, Badge, IconBadge, StatusLine, WarningNote, ExportedFileRow, Logo">
    <View style={styles.row}>
      <Chip icon="check" label="Connected" />
      <Chip label="Bluetooth" />
      <Badge label="v1.0.16" />
      <IconBadge icon="watch" />
      <IconBadge icon="bryton" size={44} />
    </View>
    <StatusLine text="40 activities imported" />
    <StatusLine
      tone="alert"
      text="The watch didn't answer. Plug it in again and unlock it, then try again."
    />
    <BusyLine text="Reading the watch…" />
    <WarningNote text="Writing takes a minute. Leave the cable in until it says that it is done." />
    <ExportedFileRow
      fileName="2026-06-14 Morning run along the river.gpx"
      shareLabel="Share"
      onShare={nothing}
    />
    <View style={[styles.row, styles.logos]}>
      <Logo />
      <Logo size={96} />
      <Logo size={28} wordmark={false} />
    </View>
  </Section>
);

/**
 * refreshing is fixed to true, so the sample stays in its loading state and never settles. There
 * is no list inside, so the wrapper's fixed height gives the control its space.
 */
export const RefreshSample = () => (
  <Section title="PullToRefresh" description="Around a list">
    <View style={styles.list}>
      <PullToRefresh refreshing onRefresh={nothing} label="Loading">
        {null}
      </PullToRefresh>
    </View>
  </Section>
);

/**
 * The menu and the sheet stay mounted and are shown through visible. The dialog is mounted only
 * while it is open, so whatever state it holds is dropped on closing and it starts from "Morning
 * run" again.
 */
export function MenuSamples() {
  // One value for all three overlays means that at most one can be open. Undefined means that none
  // is. With three separate booleans, two could be open at the same time.
  const [open, setOpen] = useState<'menu' | 'sheet' | 'dialog'>();
  // Shared by all three overlays and by the button in the sheet. It needn't know which one is
  // open, since clearing the value closes any of them.
  const close = () => setOpen(undefined);
  return (
    <Section title="ActionMenu, TitledSheet, TextDialog">
      <View style={styles.row}>
        <Button label="Open the menu" variant="outline" onPress={() => setOpen('menu')} />
        <Button label="Open the sheet" variant="outline" onPress={() => setOpen('sheet')} />
        <Button label="Open the dialog" variant="outline" onPress={() => setOpen('dialog')} />
      </View>
      <ActionMenu
        visible={open === 'menu'}
        title="Morning run"
        onClose={close}
        items={[
          { label: 'Rename', onPress: nothing },
          { label: 'Share (no file)', onPress: nothing, disabled: true },
          { label: 'Delete', onPress: nothing, tone: 'alert' },
        ]}
      />
      <TitledSheet visible={open === 'sheet'} title="A sheet" onClose={close}>
        <StatusLine text="A sheet holds whatever doesn't fit on the screen." />
        <View style={styles.row}>
          <Button label="Close" onPress={close} />
        </View>
      </TitledSheet>
      {open === 'dialog' && <TextDialog title="Name" value="Morning run" onOk={nothing} onClose={close} />}
    </Section>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12 },
  list: { height: 64 },
  logos: { justifyContent: 'space-around', marginTop: 20 },
});
