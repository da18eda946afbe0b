/*
 * Shows a card naming the other recorders of an outing, and a sheet with an entry for each
 * recording. The outer component owns the list, the sheet and both actions, while an entry formats
 * one recording and calls back. Both actions wait for the library before they touch the screen.
 * Their failures reach the entry, which reports them.
 */
import { useEffect, useState } from 'react';
import { showError } from '../app/errors.ts';
import { Icon } from '../app/Icon.tsx';
import { Button } from '../app/kit/Button.tsx';
import { Card } from '../app/kit/Card.tsx';
import { Row, Stack } from '../app/kit/layout.tsx';
import { PressCard } from '../app/kit/PressCard.tsx';
import { TitledSheet } from '../app/kit/TitledSheet.tsx';
import { Words } from '../app/kit/Words.tsx';
import { type ShownActivity, useAppNavigation } from '../app/routes.ts';
import { useColors } from '../app/theme.tsx';
import { useBusy } from '../app/useBusy.ts';
import { useReadOnFocus } from '../app/useReadOnFocus.ts';
import { fmtTime } from '../base/dates.ts';
import { hoursAndMinutes, kilometres } from '../base/figures.ts';
import { either } from '../base/language.ts';
import { listSeparately, showInList } from '../library/import/settle.ts';
import {
  getOtherRecordings,
  type OtherRecording,
  recordersText,
  sensorsText,
} from '../library/list/otherRecordings.ts';

/**
 * Lists the other devices that recorded the outing. Each recording can be shown instead, or separated as another
 * outing.
 */
export function OtherRecordings({ activity }: { activity: ShownActivity }) {
  const colors = useColors();
  const navigation = useAppNavigation();
  const [others, , readAgain] = useReadOnFocus(() => getOtherRecordings(activity), []);
  const [isOpen, setOpen] = useState(false);
  // This return has to stay below the hooks, because React needs the same hooks in each render.
  // Once the last other recording is separated and the list read again, the card and the sheet
  // disappear together.
  if (!others.length) return null;

  const show = async (recording: OtherRecording) => {
    // If this rejects, the navigation is skipped and the current recording stays on screen.
    await showInList(recording.id);
    navigation.replace('Map', { activity: recording });
  };
  const part = async (recording: OtherRecording) => {
    // The list is read again only after the change is done, or it could still contain this
    // recording. On failure the sheet stays open.
    await listSeparately(recording.id);
    readAgain();
    setOpen(false);
  };
  const by = recordersText(others);
  return (
    <>
      <PressCard padding={10} onPress={() => setOpen(true)}>
        <Row wrap={false} style={{ minHeight: 25 }}>
          <Words as="small" tone="muted" style={{ flex: 1 }}>
            {either(`Also recorded by ${by}`, `Aussi enregistrée par ${by}`)}
          </Words>
          <Icon name="chevronRight" size={16} color={colors.mutedText} />
        </Row>
      </PressCard>
      <TitledSheet
        visible={isOpen}
        title={either('Other recordings of this activity', 'Autres enregistrements de cette sortie')}
        onClose={() => setOpen(false)}
      >
        {others.map((recording) => (
          <OneRecording key={recording.id} recording={recording} onShow={show} onPart={part} />
        ))}
      </TitledSheet>
    </>
  );
}

/**
 * The callbacks return promises so that an entry can stay busy until they settle and catch what
 * they throw.
 */
interface OneRecordingProps {
  recording: OtherRecording;
  onShow(recording: OtherRecording): Promise<void>;
  onPart(recording: OtherRecording): Promise<void>;
}

function OneRecording({ recording, onShow, onPart }: OneRecordingProps) {
  const [sensors, setSensors] = useState('');
  // Both buttons share this flag, so a recording can't be shown and separated at the same time.
  const [isBusy, doNow] = useBusy();
  useEffect(() => {
    // Sensors are an extra, so a failure is ignored and the entry just lacks them.
    sensorsText(recording).then(setSensors, () => {});
  }, [recording]);
  const { recorder, date, distance_m, duration_s } = recording;
  // Empty facts are filtered out before joining. Until the sensors are read, the line therefore
  // has no dangling separator at its end.
  const facts = [fmtTime(date), kilometres(distance_m), hoursAndMinutes(duration_s), sensors];
  return (
    <Card>
      <Stack gap={8}>
        <Words as="strong">{recorder || either('Another device', 'Un autre appareil')}</Words>
        <Words tone="muted">{facts.filter(Boolean).join(' · ')}</Words>
        <Row>
          <Button
            label={either('Show this one', 'Afficher celui-ci')}
            variant="outline"
            disabled={isBusy}
            onPress={() => doNow(() => onShow(recording).catch(showError))}
          />
          <Button
            label={either('This was another activity', 'C’était une autre sortie')}
            variant="outline"
            disabled={isBusy}
            onPress={() => doNow(() => onPart(recording).catch(showError))}
          />
        </Row>
      </Stack>
    </Card>
  );
}
