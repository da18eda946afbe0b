import { useEffect, useState } from 'react';
import { Icon } from '../app/Icon.tsx';
import { Card } from '../app/kit/Card.tsx';
import { Chip } from '../app/kit/Chip.tsx';
import { Row, Stack } from '../app/kit/layout.tsx';
import { Words } from '../app/kit/Words.tsx';
import { t } from '../app/texts/texts.ts';
import { useV3Theme } from '../app/theme.tsx';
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
      <Stack gap={8}>
        <Row gap={6}>
          <Icon name="windsurf" size={16} color={colors.mutedText} />
          <Words as="caption" tone="muted" level={2}>
            {t.gearSetForActivity}
          </Words>
        </Row>
        <Row>
          {gear.map(({ id, text }) => (
            <Chip key={id} label={text} />
          ))}
        </Row>
      </Stack>
    </Card>
  );
}
