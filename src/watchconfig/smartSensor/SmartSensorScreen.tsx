/*
 * Lets the user scan for a heart rate belt, shows what the scan read from it and can forget it
 * again. The hook holds the last belt found, the not-found flag and one busy flag for both
 * actions; the screen and the card only display that state and call back into it. Failures of
 * either action go to showError.
 */
import { useState } from 'react';
import { showError } from '../../app/errors.ts';
import { Button } from '../../app/kit/Button.tsx';
import { FactRow } from '../../app/kit/FactRow.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Stat } from '../../app/kit/Stat.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { useBusy } from '../../app/useBusy.ts';
import { percentText } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import {
  forgetSmartSensor,
  isSmartSensorAvailable,
  type SmartSensorInfo,
  scanSmartSensor,
} from './smartSensor.ts';

/**
 * Without sensor support the scan button gives way to a warning, and as only a scan can set a
 * belt, the card then stays away too.
 */
export function SmartSensorScreen() {
  const { belt, isMissing, busy, scan, forget } = useBelt();
  return (
    <Page>
      <Section icon="link" title={t.experimentalSmartSensor} description={t.experimentalSmartSensorDesc}>
        {isSmartSensorAvailable() ? (
          <>
            <Button icon="activity" label={t.smartSensorScanBtn} loading={busy} onPress={scan} />
            {busy && (
              <Words tone="muted" live>
                {t.smartSensorScanning}
              </Words>
            )}
            {isMissing && (
              <Words tone="warning" live>
                {t.smartSensorNotFound}
              </Words>
            )}
          </>
        ) : (
          <Words tone="warning">{t.smartSensorNativeMissing}</Words>
        )}
      </Section>
      {belt && <BeltCard belt={belt} busy={busy} onForget={forget} />}
    </Page>
  );
}

/**
 * Scan and forget share one run, so busy covers both and the card's forget button is disabled
 * during a scan as well.
 */
function useBelt() {
  const [belt, setBelt] = useState<SmartSensorInfo | null>(null);
  const [isMissing, setMissing] = useState(false);
  const [busy, run] = useBusy();
  const scan = () =>
    run(async () => {
      // Clears the warning of an earlier scan at once. The belt stays on the screen until the new
      // answer arrives, and also if the scan throws.
      setMissing(false);
      const info = await scanSmartSensor();
      // Both states follow the same found flag, so the card and the not-found warning never appear
      // together.
      setBelt(info.found ? info : null);
      setMissing(!info.found);
    }).catch(showError);
  const forget = () =>
    run(async () => {
      // The card goes only after this succeeds. If it rejects, the belt stays and the error is
      // shown.
      await forgetSmartSensor();
      setBelt(null);
    }).catch(showError);
  return { belt, isMissing, busy, scan, forget };
}

function BeltCard({ belt, busy, onForget }: { belt: SmartSensorInfo; busy: boolean; onForget(): void }) {
  const { batteryPercent, heartRateBpm } = belt;
  // A null, undefined or empty value gets no row. The labels also serve as React keys, so they
  // must differ from each other in both languages.
  const facts: [string, string | null | undefined][] = [
    [either('Manufacturer', 'Fabricant'), belt.manufacturer],
    [either('Model', 'Modèle'), belt.model],
    [either('Serial', 'Numéro de série'), belt.serial],
    ['Firmware', belt.fwRevision],
    [either('Hardware', 'Matériel'), belt.hwRevision],
    [either('Software', 'Logiciel'), belt.swRevision],
  ];
  return (
    <Section>
      <Row>
        <Stat
          icon="battery"
          label={t.smartSensorBattery}
          value={isRead(batteryPercent) ? percentText(batteryPercent) : '—'}
        />
        <Stat
          icon="activity"
          label={t.smartSensorHeartRate}
          value={isRead(heartRateBpm) ? `${heartRateBpm} bpm` : t.smartSensorNoReading}
        />
      </Row>
      {facts.map(([label, value]) => value && <FactRow key={label} label={label} value={value} />)}
      <Button
        variant="outline"
        tone="alert"
        label={t.smartSensorForgetBtn}
        disabled={busy}
        onPress={onForget}
      />
    </Section>
  );
}

/**
 * Zero counts as a reading, which a plain truth test would lose: a battery at 0 shows as a
 * percentage, while -1, NaN, null or undefined shows the placeholder.
 */
const isRead = (value: number | null | undefined): value is number => typeof value === 'number' && value >= 0;
