/*
 * Lists the user's gear by kind in a sheet and ticks what an activity is credited with. Each time
 * the sheet opens, it reads the gear and the activity's credits together. A tick is written to the
 * database first and shown afterwards, so there is nothing to save on closing. Gear of the
 * activity is added, removed and cleared through the functions of `activityGear.ts`, which take
 * care of the parts.
 */
import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { showError } from '../../app/errors.ts';
import { Button } from '../../app/kit/Button.tsx';
import { CheckRow } from '../../app/kit/CheckRow.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { TitledSheet } from '../../app/kit/TitledSheet.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useAppNavigation } from '../../app/routes.ts';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import {
  clearActivityGear,
  getActivityGears,
  recordActivityGear,
  removeActivityGear,
} from './activityGear.ts';
import { gearKindOf, gearKinds } from './gearKinds.ts';
import { type Gear, getAllGear } from './gearStore.ts';

interface GearPickerProps {
  visible: boolean;
  activityId: string;
  distanceM: number;
  timeS: number;
  date: string;
  onClose(): void;
}

/** Height of the title, buttons and edges, which stay visible while the list scrolls. */
const REST_OF_SHEET = 150;

/** Lets the user choose the gear used for an activity. */
export function GearPicker({ visible, activityId, distanceM, timeS, date, onClose }: GearPickerProps) {
  // The list gets what the sheet leaves over, up to 420. In a window 600 high that is 600 × 0.85 −
  // 150 = 360; at 800 it would be 530, so the limit applies.
  const { height } = useWindowDimensions();
  const navigation = useAppNavigation();
  // Null until the first read is done, which keeps the text for an empty shelf from showing too
  // early.
  const [gear, setGear] = useState<readonly Gear[] | null>(null);
  const [ticked, setTicked] = useState<readonly string[]>([]);

  // Runs again when the sheet is reopened or gets another activity, since credits may have changed
  // meanwhile. The cleanup marks the older read as outdated, so that its late answer can't
  // overwrite the ticks of the newer one.
  useEffect(() => {
    if (!visible) return;
    let isCurrent = true;
    Promise.all([getAllGear(), getActivityGears(activityId)]).then(([all, used]) => {
      if (!isCurrent) return;
      // Parts aren't offered, because they are credited and removed along with the gear they
      // belong to.
      setGear(all.filter(({ parentId, retired }) => !parentId && !retired));
      setTicked(used);
    }, showError);
    return () => {
      isCurrent = false;
    };
  }, [visible, activityId]);

  const toggle = async (id: string) => {
    // Decided before the wait, so that the stored change and the tick that follows go the same
    // way.
    const isTicked = ticked.includes(id);
    if (isTicked) await removeActivityGear(activityId, id);
    else await recordActivityGear(activityId, id, distanceM || 0, timeS || 0, date);
    // Starts from the ticks of this moment, because another toggle may have finished during the
    // wait. If storing fails, this line isn't reached and the tick stays as it was.
    setTicked((now) => (isTicked ? now.filter((other) => other !== id) : [...now, id]));
  };
  // Closes the sheet only after the credits are removed; on an error it stays open with its ticks.
  const clear = async () => {
    await clearActivityGear(activityId);
    setTicked([]);
    onClose();
  };

  return (
    <TitledSheet visible={visible} title={t.gearPickTitle} onClose={onClose}>
      <ScrollView style={{ maxHeight: Math.min(420, height * 0.85 - REST_OF_SHEET) }}>
        {gear?.length === 0 && (
          <Stack>
            <Words tone="muted">{t.gearEmpty}</Words>
            <Button
              label={either('Add gear', 'Ajouter du matériel')}
              variant="outline"
              grow={false}
              onPress={() => {
                onClose();
                navigation.navigate('Gear');
              }}
            />
          </Stack>
        )}
        {gearKinds().map(({ type, label }) => {
          // Gear whose type belongs to no kind matches none of the groups.
          const ofKind = (gear ?? []).filter((entry) => gearKindOf(entry.type)?.type === type);
          if (!ofKind.length) return null;
          return (
            <View key={type} role="group" aria-label={label}>
              <Words as="caption" tone="muted" style={styles.kind}>
                {label}
              </Words>
              {ofKind.map(({ id, name }) => (
                <CheckRow
                  key={id}
                  label={name}
                  checked={ticked.includes(id)}
                  onPress={() => toggle(id).catch(showError)}
                />
              ))}
            </View>
          );
        })}
      </ScrollView>
      <Row gap={0} spread>
        <Button
          label={t.gearPickClear}
          variant="text"
          tone="muted"
          grow={false}
          disabled={!ticked.length}
          onPress={() => clear().catch(showError)}
        />
        <Button label={t.close} variant="text" tone="primary" grow={false} onPress={onClose} />
      </Row>
    </TitledSheet>
  );
}

const styles = StyleSheet.create({
  kind: { paddingTop: 10, paddingBottom: 4, paddingHorizontal: 10 },
});
