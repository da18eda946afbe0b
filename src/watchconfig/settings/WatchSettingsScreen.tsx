/*
 * Shows the settings of the connected watch in groups, with a heading for progress and errors, and
 * opens a map for choosing the home position. One panel, created with the screen, holds the state,
 * and the parts below receive that state together with the panel whose functions they call.
 * Settings are filtered and grouped anew on each render, so a changed value can reveal or hide
 * other rows. A connected Garmin replaces all of this with a note.
 */
import { useState } from 'react';
import { BusyLine } from '../../app/kit/BusyLine.tsx';
import { Button } from '../../app/kit/Button.tsx';
import { IconButton } from '../../app/kit/IconButton.tsx';
import { Column, Columns, Row } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { StatusLine } from '../../app/kit/StatusLine.tsx';
import { SwitchLine } from '../../app/kit/SwitchLine.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { noWatchText } from '../../devices/watch/connector.ts';
import { useReadOffWatch } from '../../devices/watch/linkedWatch.ts';
import { CoordinatePicker } from './CoordinatePicker.tsx';
import { SettingRow } from './SettingRow.tsx';
import { settingGroup } from './settingLabels.ts';
import { createSettingsPanel, homeOf, type PanelState, type SettingsPanel } from './settingsPanel.ts';
import { settingOf, type WatchSetting } from './watchSetting.ts';
import type { ReadSettings } from './watchSettings.ts';

export function WatchSettingsScreen() {
  // Passed without being called, so that React creates the panel once per mounting. A new panel on
  // each render would lose what was read and typed.
  const [panel] = useState(createSettingsPanel);
  const state = useStore(panel);
  /** The serial number of the watch whose home is being picked on the map. */
  const [picksHomeOf, setPicksHomeOf] = useState<string | null>(null);
  // The panel's functions are handed over detached from it, here as in the buttons below, so they
  // must work without `this`.
  useReadOffWatch(panel.show);

  // Has to stay below the hooks: React needs the same hooks in the same order on every render,
  // also when a Garmin is connected or removed.
  if (state.hasGarmin) return <GarminNote />;
  const home = homeOf(state);
  const { serial = '' } = state.read ?? {};
  // The first group goes under the heading and the rest into a second column. Without settings,
  // `first` is undefined and renders nothing, and the second column is left out.
  const [first, ...others] = groupsOf(state.read?.settings ?? []).map(({ title, settings }) => (
    // The key closes a list that was opened for another watch.
    <Section key={`${serial} ${title}`} title={title}>
      {settings.map((setting) => (
        <SettingRow
          key={setting.key}
          setting={setting}
          state={state}
          panel={panel}
          onMap={() => setPicksHomeOf(serial)}
        />
      ))}
    </Section>
  ));
  // The map is open only while the remembered serial number is that of the watch now shown. If
  // another watch is read meanwhile, the map closes, so a place chosen for one watch can't end up
  // with the other.
  return (
    <>
      <Page isWide>
        <Columns>
          <Column>
            <Heading state={state} panel={panel} />
            {state.hasGlonass && <OrbitalData state={state} panel={panel} />}
            {first}
          </Column>
          {others.length > 0 && <Column>{others}</Column>}
        </Columns>
      </Page>
      {picksHomeOf === serial && (
        <CoordinatePicker
          initialLat={home.lat}
          initialLon={home.lon}
          onCancel={() => setPicksHomeOf(null)}
          onPick={(place) => {
            // Latitude and longitude are separate rows whose map buttons open the same picker. The
            // whole place is passed on, whichever row it was opened from.
            panel.typeHome(place);
            setPicksHomeOf(null);
          }}
        />
      )}
    </>
  );
}

const GarminNote = () => (
  <Page>
    <Section description={t.ambitSettingsDesc}>
      <Words tone="muted">
        {either(
          'A Garmin is connected. Only the settings of Suunto watches can be changed here.',
          'Un Garmin est connecté. Seuls les réglages des montres Suunto peuvent être changés ici.',
        )}
      </Words>
    </Section>
  </Page>
);

interface PartProps {
  state: PanelState;
  panel: SettingsPanel;
}

/**
 * A missing watch takes precedence: neither progress nor an error is shown then. Otherwise both
 * can appear together, and the button for reading again comes with the error.
 */
function Heading({ state: { read, phase, error, isWaiting, isMissing }, panel }: PartProps) {
  const name = read?.deviceName;
  if (isMissing) {
    return <Section icon="watch" title={t.ambitSettingsSection} description={noWatchText()} />;
  }
  // Waiting for a watch that is in use hides the text of the phase.
  const progress = isWaiting || phase === 'waiting' ? t.watchInUse : progressText(phase);
  return (
    <Section
      icon="watch"
      title={name ? t.ambitSettingsTitle(name) : t.ambitSettingsSection}
      description={read ? aboutText(read) : undefined}
    >
      {!!progress && <BusyLine text={progress} />}
      {!!error && (
        <>
          <StatusLine tone="alert" text={error} />
          <Row>
            <Button variant="outline" grow={false} label={t.ambitSettingsRefreshBtn} onPress={panel.read} />
          </Row>
        </>
      )}
    </Section>
  );
}

/**
 * A read-only watch of the first generation gets the general description, not the advice to make
 * changes on the watch.
 */
const aboutText = ({ readOnly, isFirstGeneration }: ReadSettings) =>
  readOnly && !isFirstGeneration
    ? either(
        'See how your watch is set up. To change something, use the watch itself.',
        'Voyez comment votre montre est réglée. Pour modifier un réglage, utilisez la montre elle-même.',
      )
    : t.ambitSettingsDesc;

/**
 * Phases without a text of their own give an empty one, for which the heading leaves out the busy
 * line. The phase "waiting" is handled by the caller.
 */
function progressText(phase: PanelState['phase']): string {
  if (phase === 'connecting') return t.connecting;
  return phase === 'reading' ? t.ambitSettingsReading : '';
}

function OrbitalData({ state, panel }: PartProps) {
  const [isExplained, setExplained] = useState(false);
  return (
    <Section title={t.orbitalDataTitle}>
      <Row wrap={false}>
        <SwitchLine label={t.ephemerisGpsOnly} value={state.gpsOnly} onValueChange={panel.setGpsOnly} />
        <IconButton
          icon="info"
          label={either('What is this?', 'Qu’est-ce que c’est ?')}
          pressed={isExplained}
          onPress={() => setExplained(!isExplained)}
        />
      </Row>
      {isExplained && <Words tone="muted">{t.ephemerisGpsOnlyInfo}</Words>}
    </Section>
  );
}

/** The settings to show, by group. */
function groupsOf(settings: readonly WatchSetting[]) {
  // A setting that depends on another is hidden while that one has the excluded value: with
  // `sunset_alert` at 0, `sunset_alert_minutes` disappears. If the other setting wasn't read at
  // all, its value is undefined, which differs from 0, so the dependent one stays visible.
  const shown = settings.filter(
    ({ showWhen }) => !showWhen || settingOf(settings, showWhen.field)?.value !== showWhen.notValue,
  );
  // The order here is the order of the sections. A setting whose group isn't listed doesn't appear
  // on the screen.
  const groups = [
    ['general', either('General settings', 'Réglages généraux')],
    ['units', either('Unit settings', 'Unités')],
    ['personal', either('Personal settings', 'Réglages personnels')],
  ] as const;
  // Filtering keeps the order of the settings within a group. Empty groups are dropped, so no
  // title stands alone and the first group has something to show.
  return groups
    .map(([group, title]) => ({
      title,
      settings: shown.filter((setting) => settingGroup(setting) === group),
    }))
    .filter((group) => group.settings.length > 0);
}
