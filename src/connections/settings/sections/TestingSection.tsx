import { useState } from 'react';
import { useDemo } from '../../../app/demo.tsx';
import { Button } from '../../../app/kit/Button.tsx';
import { t } from '../../../app/texts/texts.ts';
import { ButtonRow, Muted } from '../SettingsCard.tsx';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';
import { SwitchLine } from '../SwitchLine.tsx';
import { DemoDevicePicker } from './DemoDevicePicker.tsx';

/** The made-up watch that counts as connected. */
export function TestingSection(frame: SectionFrame) {
  const demo = useDemo();
  const [picking, setPicking] = useState(false);
  const state = demo.enabled ? t.testingOnShowing(demo.device.name) : 'Non';
  return (
    <SettingsSection title={t.testingSection} icon="watch" summary={state} {...frame}>
      <Muted>{t.testingDesc}</Muted>
      <SwitchLine
        accent
        label={state}
        a11yLabel={t.testingSection}
        value={demo.enabled}
        onValueChange={demo.setEnabled}
      />
      {demo.enabled && (
        <ButtonRow>
          <Button label={t.testingChange} variant="outline" grow={false} onPress={() => setPicking(true)} />
        </ButtonRow>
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
