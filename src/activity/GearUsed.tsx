/*
 * Draws a pressable card with the gear of one activity as chips, or an invitation to choose when
 * it has none. The hook owns the loaded list and gets it from a reader that joins the activity's
 * gear ids with the stored gear. The parent owns the picking state: a press only calls back, and
 * the chips are refreshed when picking ends.
 */
import { useEffect, useState } from 'react';
import { Icon } from '../app/Icon.tsx';
import { Chip } from '../app/kit/Chip.tsx';
import { Row } from '../app/kit/layout.tsx';
import { PressCard } from '../app/kit/PressCard.tsx';
import { Words } from '../app/kit/Words.tsx';
import type { ShownActivity } from '../app/routes.ts';
import { t } from '../app/texts/texts.ts';
import { useColors } from '../app/theme.tsx';
import { either } from '../base/language.ts';
import { getActivityGears } from '../library/gear/activityGear.ts';
import { gearKindOf } from '../library/gear/gearKinds.ts';
import { getAllGear } from '../library/gear/gearStore.ts';
import { activityIconName } from '../library/sports/sportNames.ts';

interface NamedGear {
  id: string;
  text: string;
}

/** Null until it is read. Read again whenever `isPicking` ends. */
function useGearUsed(activityId: string, isPicking: boolean): readonly NamedGear[] | null {
  const [gear, setGear] = useState<readonly NamedGear[] | null>(null);
  useEffect(() => {
    // While picking goes on, the effect does nothing and the chips already loaded stay. Since
    // `isPicking` is a dependency, its return to false runs the effect again, which reads what was
    // picked.
    if (isPicking) return;
    // Each run has its own flag, cleared by its cleanup. Without it, a slow read for an earlier
    // activity could overwrite the newer one's gear.
    let isCurrent = true;
    // A failed read ends as an empty list, so the card offers to choose. Null would show neither
    // chips nor that offer.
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
  // Keeps the order of the activity's ids. Ids with no stored gear are dropped, so the result may
  // be empty even if ids exist. A type without a known kind is shown as it is.
  return ids
    .map((id) => all.find((gear) => gear.id === id))
    .filter((gear) => gear !== undefined)
    .map(({ id, type, name }) => ({ id, text: `${gearKindOf(type)?.single ?? type} · ${name}` }));
}

interface GearUsedProps {
  activity: ShownActivity;
  isPicking: boolean;
  onPick(): void;
}

/** The gear used for an activity, and a button to choose it. */
export function GearUsed({ activity, isPicking, onPick }: GearUsedProps) {
  const colors = useColors();
  const gear = useGearUsed(activity.id, isPicking);
  return (
    <PressCard padding={10} onPress={onPick}>
      <Row wrap={false} style={{ minHeight: 25 }}>
        <Icon name={activityIconName(activity.activity_type)} size={16} color={colors.mutedText} />
        <Words as="small" tone="muted" style={{ flexShrink: 1 }}>
          {t.gearSetForActivity}
        </Words>
        <Row gap={6} style={{ flex: 1, minWidth: 0, justifyContent: 'flex-end' }}>
          {gear?.length === 0 && (
            <Words as="body" align="right" style={{ flexShrink: 1 }}>
              {either('Choose', 'Choisir')}
            </Words>
          )}
          {gear?.map(({ id, text }) => (
            <Chip key={id} label={text} />
          ))}
        </Row>
        <Icon name="chevronRight" size={16} color={colors.mutedText} />
      </Row>
    </PressCard>
  );
}
