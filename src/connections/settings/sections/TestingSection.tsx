/*
 * Shows the switch for the made-up watch and, while it is on, a button that opens the picker for
 * another one. The switch and the picker write straight to what `useDemo` returns, and the texts
 * are derived from it at each render. Only whether the picker is open is kept here.
 */
import { useState } from 'react';
import { Button } from '../../../app/kit/Button.tsx';
import { Row } from '../../../app/kit/layout.tsx';
import { SwitchLine } from '../../../app/kit/SwitchLine.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { t } from '../../../app/texts/texts.ts';
import { either } from '../../../base/language.ts';
import { useDemo } from '../../../devices/watch/demo.tsx';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';
import { DemoDevicePicker } from './DemoDevicePicker.tsx';

/** Chooses the made-up watch that the app shows as connected. */
export function TestingSection(frame: SectionFrame) {
  const demo = useDemo();
  const [picking, setPicking] = useState(false);
  // Serves as both the section's summary and the switch's visible label. It changes with the
  // state, so the switch gets the section's title as its accessibility label.
  const state = demo.enabled ? t.testingOnShowing(demo.device.name) : either('No', 'Non');
  return (
    <SettingsSection title={t.testingSection} icon="watch" summary={state} {...frame}>
      <Words tone="muted">{t.testingDesc}</Words>
      <SwitchLine
        accent
        label={state}
        a11yLabel={t.testingSection}
        value={demo.enabled}
        onValueChange={demo.setEnabled}
      />
      {demo.enabled && (
        <Row>
          <Button label={t.testingChange} variant="outline" grow={false} onPress={() => setPicking(true)} />
        </Row>
      )}
      <DemoDevicePicker
        visible={picking}
        currentVariant={demo.variant}
        onPick={demo.setVariant}
        onClose={() => setPicking(false)}
      />
    </SettingsSection>
  );
}
