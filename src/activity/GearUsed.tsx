import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '../app/Icon.tsx';
import { Card } from '../app/kit/Card.tsx';
import { Chip } from '../app/kit/Chip.tsx';
import { t } from '../app/texts/texts.ts';
import { useV3Theme, v3Type } from '../app/theme.tsx';
import { gearKindOf } from '../library/gear/gearKinds.ts';
import { getActivityGears, getAllGear } from '../library/gear/gearStore.ts';

interface NamedGear {
  id: string;
  text: string;
}

/** The gear of an activity, read again whenever `isPicking` ends. */
export function useGearUsed(activityId: string, isPicking: boolean): readonly NamedGear[] {
  const [gear, setGear] = useState<readonly NamedGear[]>([]);
  useEffect(() => {
    if (isPicking) return;
    let isCurrent = true;
    readGear(activityId).then(
      (found) => isCurrent && setGear(found),
      () => isCurrent && setGear([]),
    );
    return () => {
      isCurrent = false;
    };
  }, [activityId, isPicking]);
  return gear;
}

async function readGear(activityId: string): Promise<NamedGear[]> {
  const [ids, all] = await Promise.all([getActivityGears(activityId), getAllGear()]);
  return ids
    .map((id) => all.find((gear) => gear.id === id))
    .filter((gear) => gear !== undefined)
    .map(({ id, type, name }) => ({ id, text: `${gearKindOf(type)?.single ?? type} · ${name}` }));
}

export function GearUsed({ gear }: { gear: readonly NamedGear[] }) {
  const colors = useV3Theme();
  if (!gear.length) return null;
  return (
    <Card>
      <View style={styles.heading}>
        <Icon name="windsurf" size={16} color={colors.mutedText} />
        <Text role="heading" aria-level={2} style={[styles.title, { color: colors.mutedText }]}>
          {t.gearSetForActivity.toUpperCase()}
        </Text>
      </View>
      <View style={styles.chips}>
        {gear.map(({ id, text }) => (
          <Chip key={id} label={text} />
        ))}
      </View>
    </Card>
  );
}

const styles = StyleSheet.create({
  heading: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  title: { fontSize: v3Type.caption, fontWeight: '700', letterSpacing: 0.5 },
  chips: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 8 },
});
