import { createQueue, type Queue } from '../../base/runs.ts';
import { perPhone } from '../../phone/phone.ts';
import { deleteEvent, type EventId, pushEntry } from '../icu/eventMirror.ts';
import { changeEntry, savePlan, type WorkoutPlanEntry } from '../plan/planStore.ts';

/**
 * The requests of one entry go one after the other, also when the screen closes meanwhile: the second edit must know the
 * event that the first one made, and so must a removal.
 */
interface Chain {
  inTurn: Queue;
  eventId?: EventId;
}

const chains = perPhone(() => new Map<string, Chain>());

function chainOf({ uid, icuEventId }: WorkoutPlanEntry): Chain {
  const chain = chains().get(uid) ?? { inTurn: createQueue(), eventId: icuEventId };
  chains().set(uid, chain);
  return chain;
}

/** Shows an own entry on intervals.icu, and remembers its event in the plan. Rejects when that fails. */
export async function mirrorEntry(entry: WorkoutPlanEntry): Promise<EventId> {
  const { uid, date, workout, device, mode, icuOwned } = entry;
  if (!icuOwned || !workout) return undefined;
  const chain = chainOf(entry);
  return chain.inTurn(async () => {
    const known = chain.eventId;
    const eventId = await pushEntry({ uid, date, workout, device, mode, icuEventId: known });
    if (eventId && eventId !== known) {
      chain.eventId = eventId;
      await savePlan(changeEntry(uid, { icuEventId: eventId }));
    }
    return eventId;
  });
}

/** For an own entry that has left the plan. Rejects when its event can't be deleted. */
export async function unmirrorEntry(entry: WorkoutPlanEntry): Promise<void> {
  if (!entry.icuOwned) return;
  const chain = chainOf(entry);
  await chain.inTurn(async () => {
    if (chain.eventId) await deleteEvent(chain.eventId);
  });
}
