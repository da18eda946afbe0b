/*
 * Draws one setting as a label with either an editor or plain text beside it. The kind of the
 * setting and its control decide which editor appears. Toggle, dropdown and stepper write to the
 * panel as soon as they change, while typed values stay in the panel as text until they are saved.
 * The row keeps no value of its own: it shows what the setting and the panel's state say, so a
 * change becomes visible when these are passed in anew.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { Button } from '../../app/kit/Button.tsx';
import { Dropdown } from '../../app/kit/Dropdown.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Stepper } from '../../app/kit/Stepper.tsx';
import { Toggle } from '../../app/kit/Toggle.tsx';
import { useGrown } from '../../app/kit/useGrown.ts';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { useColors } from '../../app/theme.tsx';
import { withUnit } from '../../base/figures.ts';
import { either, labelled } from '../../base/language.ts';
import { NotSaved } from '../NotSaved.tsx';
import { settingLabel } from './settingLabels.ts';
import {
  canChange,
  fieldText,
  isEditable,
  isUnsaved,
  type PanelState,
  type SettingsPanel,
  valueText,
} from './settingsPanel.ts';
import type { WatchSetting } from './watchSetting.ts';

interface SettingRowProps {
  setting: WatchSetting;
  state: PanelState;
  panel: SettingsPanel;
  /** Opens the map on which a position is chosen. */
  onMap(): void;
}

/** A setting with the control that fits it. */
export function SettingRow(props: SettingRowProps) {
  const { setting, state } = props;
  const colors = useColors();
  // A control that doesn't fit next to a long name moves below it.
  const flexBasis = useGrown(110);
  // The spinner depends on this setting's own key, so a write elsewhere doesn't mark this row.
  // Before a read, or for a setting that can't be edited, the value appears as text.
  return (
    <Row spread style={styles.row}>
      <Row wrap={false} style={[styles.label, { flexBasis }]}>
        <Stack gap={0} style={styles.name}>
          <Words>{settingLabel(setting)}</Words>
          {isUnsaved(state, setting) && <NotSaved />}
        </Stack>
        {state.busyKeys.includes(setting.key) && (
          <ActivityIndicator size="small" color={colors.primary} aria-label={t.writing} />
        )}
      </Row>
      {state.read && isEditable(state.read, setting) ? (
        <Editor {...props} disabled={!canChange(state, setting.key)} />
      ) : (
        <Words tone="muted" align="right" style={styles.value}>
          {shownValue(setting)}
        </Words>
      )}
    </Row>
  );
}

/**
 * The order of the tests matters. The activity class has the kind "number" but the control
 * "dropdown", so the dropdown test must come before the stepper's. What passes all tests gets a
 * text field.
 */
function Editor({ setting, state, panel, onMap, disabled }: SettingRowProps & { disabled: boolean }) {
  const { key, kind, control, value, choices = [], min, max, step = 5, unit, locked = false } = setting;
  const write = (next: number) => panel.write(key, next);
  const label = settingLabel(setting);
  const width = useGrown(kind === 'coord' ? 116 : 104);
  // Booleans are stored as numbers: 1 is on, and any other value shows as off.
  if (kind === 'bool') {
    return (
      <Toggle
        accessibilityLabel={label}
        value={value === 1}
        disabled={disabled}
        onValueChange={(on) => write(on ? 1 : 0)}
      />
    );
  }
  // This is the one editor that heeds `locked`. That suffices for the units which the units mode
  // locks, since the field tables describe them all as enums.
  if (kind === 'enum' || control === 'dropdown') {
    return (
      <Dropdown
        accessibilityLabel={label}
        value={value}
        choices={choices}
        disabled={disabled || locked}
        onSelect={write}
      />
    );
  }
  // Numbers marked as "number" or "declination" are typed instead. The backlight brightness,
  // marked as "slider", comes here and moves between 5 and 100 in the default steps of 5.
  if (kind === 'number' && control !== 'number' && control !== 'declination') {
    return (
      <Stepper
        accessibilityLabel={label}
        value={value}
        {...{ min, max, step, unit }}
        disabled={disabled}
        onChange={write}
      />
    );
  }
  // Submitting the field and pressing the button do the same. The field offers the full keyboard
  // if the minimum is negative or absent, because a decimal pad may have no minus sign: a
  // declination from -90 gets the text keyboard, a weight from 30 the decimal one.
  const save = () => panel.save(setting);
  return (
    <Row style={styles.typed}>
      <View style={{ width }}>
        <FieldRow
          accessibilityLabel={label}
          inputMode={(min ?? -1) < 0 ? 'text' : 'decimal'}
          unit={unit}
          value={fieldText(state, setting)}
          editable={!disabled}
          onChangeText={(text) => panel.type(key, text)}
          onSubmitEditing={save}
        />
      </View>
      <Button
        variant="outline"
        grow={false}
        label={t.saveBtn}
        accessibilityLabel={labelled(t.saveBtn, label)}
        disabled={disabled}
        onPress={save}
      />
      {kind === 'coord' && (
        <Button
          variant="outline"
          grow={false}
          label={either('Map', 'Carte')}
          accessibilityLabel={labelled(either('Map', 'Carte'), label)}
          disabled={disabled}
          onPress={onMap}
        />
      )}
    </Row>
  );
}

/**
 * The read-only counterpart of the editors: it must read values the same way, with 1 as on.
 */
function shownValue(setting: WatchSetting): string {
  const { kind, value, choices, unit } = setting;
  if (kind === 'bool') return value === 1 ? either('On', 'Activé') : either('Off', 'Désactivé');
  // A code without a choice isn't hidden but shown as its plain value. With a list of two choices,
  // 0 and 1 give a label, while 2 finds none and falls through to the line below.
  const text = choices?.find((choice) => choice.value === value)?.label;
  return text ?? withUnit(valueText(setting), unit);
}

const styles = StyleSheet.create({
  row: { minHeight: 44, alignContent: 'center' },
  label: { flexGrow: 1, flexShrink: 1 },
  name: { flexShrink: 1 },
  value: { flexShrink: 1 },
  typed: { flexShrink: 1 },
});
