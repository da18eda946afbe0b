/*
 * Lists the settings that the device reports, each with a control that fits its kind, and saves
 * the changed ones. The tables in settingRows.ts supply the plain and alert rows, while auto lap
 * has a row of its own because its switch, length and unit belong together. A control passes its
 * changes to editor.change, and the row then shows the new value from the store. Nothing here
 * keeps a copy of a setting; only NumInput holds text while the user types.
 */
import { ChoiceChips } from '../../../app/kit/ChoiceChips.tsx';
import { Dropdown } from '../../../app/kit/Dropdown.tsx';
import { ListRow } from '../../../app/kit/ListRow.tsx';
import { Row, Stack } from '../../../app/kit/layout.tsx';
import { Section } from '../../../app/kit/Section.tsx';
import { Toggle } from '../../../app/kit/Toggle.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { either } from '../../../base/language.ts';
import { useStore } from '../../../base/store.ts';
import { type MageneSettings, SETTINGS_ALLOWED } from './deviceSettings.ts';
import { type MageneEditor, settingsChanges } from './mageneEditor.ts';
import { NumInput } from './NumInput.tsx';
import { OutcomeLine } from './OutcomeLine.tsx';
import { SaveButton } from './SaveButton.tsx';
import {
  ALERT_ROWS,
  type AlertRow as Alert,
  alertChange,
  autoLapChange,
  autoLapOf,
  autoLapSwitch,
  lapUnitChange,
  SETTING_ROWS,
  type SettingRow,
} from './settingRows.ts';

export function SettingsCard({ editor }: { editor: MageneEditor }) {
  const state = useStore(editor);
  const { settings, busy } = state;
  // Undefined means that the device didn't report the setting, which hides its row. A reported 0
  // is a real value and keeps it.
  const isReported = ({ field }: SettingRow | Alert) => settings[field] !== undefined;
  // Shared by the three kinds of rows, so that they read the same settings and report to the same
  // function.
  const rowProps = { settings, onChange: editor.change };
  return (
    <Section title={either('Device settings', 'Réglages de l’appareil')}>
      <Stack gap={4}>
        {SETTING_ROWS.filter(isReported).map((row) => (
          <PlainRow key={row.field} row={row} {...rowProps} />
        ))}
        {ALERT_ROWS.filter(isReported).map((row) => (
          <AlertRow key={row.field} row={row} {...rowProps} />
        ))}
        {settings.autoLap !== undefined && <AutoLapRow {...rowProps} />}
      </Stack>
      <OutcomeLine editor={editor} of="settings" />
      <SaveButton
        isSaving={busy === 'settings'}
        disabled={busy !== ''}
        hasChanges={Object.keys(settingsChanges(state)).length > 0}
        onPress={editor.saveSettings}
      />
    </Section>
  );
}

/**
 * `onChange` takes just the fields to change, not a full set of settings: a plain switch passes a
 * single one.
 */
interface RowProps {
  settings: MageneSettings;
  onChange(changes: MageneSettings): void;
}

/**
 * A row with `valueText` offers the allowed values in a dropdown; one without is a switch that
 * stores 1 or 0.
 */
function PlainRow({ row, settings, onChange }: RowProps & { row: SettingRow }) {
  const { field, valueText } = row;
  const label = either(...row.label);
  // The card has already left out undefined settings, so the 0 mainly satisfies the type.
  const value = settings[field] ?? 0;
  return (
    <ListRow title={label}>
      {valueText ? (
        <Dropdown
          accessibilityLabel={label}
          value={value}
          choices={SETTINGS_ALLOWED[field].map((choice) => ({
            value: choice,
            label: either(...valueText(choice)),
          }))}
          onSelect={(choice) => onChange({ [field]: choice })}
        />
      ) : (
        <Toggle
          accessibilityLabel={label}
          value={value > 0}
          onValueChange={(isOn) => onChange({ [field]: Number(isOn) })}
        />
      )}
    </ListRow>
  );
}

/**
 * One number holds both the switch and the limit: 0 is off, anything above is the limit. Switching
 * off therefore loses the limit, and switching on again starts from the row's usual one. The
 * number field can't switch the alert off, since NumInput ignores 0.
 */
function AlertRow({ row, settings, onChange }: RowProps & { row: Alert }) {
  const label = either(...row.label);
  const value = settings[row.field] ?? 0;
  return (
    <ListRow title={label}>
      {value > 0 && (
        <NumInput
          label={label}
          unit={row.unit}
          value={value}
          onChange={(typed) => onChange(alertChange(row, typed))}
        />
      )}
      <Toggle
        accessibilityLabel={label}
        value={value > 0}
        onValueChange={(isOn) => onChange({ [row.field]: isOn ? row.usual : 0 })}
      />
    </ListRow>
  );
}

/**
 * Only the value 1 counts as on, unlike in the other rows, where anything above 0 does.
 */
function AutoLapRow({ settings, onChange }: RowProps) {
  const label = either('Auto lap', 'Tours automatiques');
  // Length and unit are worked out from the settings on each render, so they follow a change of
  // either. The number field isn't told the unit, so it reads its text as a plain number even for
  // minutes.
  const { value, unit } = autoLapOf(settings);
  return (
    <>
      <ListRow title={label}>
        <Toggle
          accessibilityLabel={label}
          value={settings.autoLap === 1}
          onValueChange={(isOn) => onChange(autoLapSwitch(settings, isOn))}
        />
      </ListRow>
      {settings.autoLap === 1 && (
        <Row>
          <Words>{either('every', 'tous les')}</Words>
          <NumInput
            label={either('Length of a lap', 'Longueur d’un tour')}
            value={value}
            onChange={(typed) => onChange(autoLapChange(settings, typed))}
          />
          <ChoiceChips
            label={either('Unit of a lap', 'Unité d’un tour')}
            choices={[
              { value: 'km', label: 'km' },
              { value: 'min', label: 'min' },
            ]}
            value={unit}
            onChoose={(choice) => onChange(lapUnitChange(choice))}
          />
        </Row>
      )}
    </>
  );
}
