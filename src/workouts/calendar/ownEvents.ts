import { addDays } from '../../base/calendarDays.ts';
import { createNewest, createQueue, type Newest, type Queue } from '../../base/runs.ts';
import { isRecord } from '../../phone/answers.ts';
import { perPhone } from '../../phone/phone.ts';
import { listOf, preference } from '../../phone/preferences.ts';
import { today } from '../../phone/today.ts';
import { getIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { deleteEvent, type EventId, findOwnEvents, pushEntry } from '../icu/eventMirror.ts';
import { changeEntry, savePlan, type WorkoutPlanEntry } from '../plan/planStore.ts';

/**
 * Sends the requests for one entry one after the other, even if the screen is closed in the meantime. A second edit has
 * to know the event that the first one created, and so does a removal.
 */
interface Chain {
  inTurn: Queue;
  pushes: Newest;
  eventId?: EventId;
  /** The answer to a request may have been lost. Then there may be an event whose id isn't known here. */
  isUnsure?: boolean;
  /** The entry was removed, so an earlier request must not create its event again. */
  isRemoved?: boolean;
}

const chains = perPhone(() => new Map<string, Chain>());

function chainOf({ uid, icuEventId }: Pick<WorkoutPlanEntry, 'uid' | 'icuEventId'>): Chain {
  const chain = chains().get(uid) ?? { inTurn: createQueue(), pushes: createNewest() };
  chain.eventId ??= icuEventId;
  chains().set(uid, chain);
  return chain;
}

async function eventOf(chain: Chain, uid: string): Promise<EventId> {
  if (!chain.eventId && chain.isUnsure) chain.eventId = (await ownEvents()).get(uid);
  return chain.eventId;
}

/**
 * Shows an entry made here on intervals.icu, and returns what the plan then has to store. Rejects when that fails. In
 * that case, and while no account is connected, the entry stays marked as unsent. `isKnown` means that an entry without
 * an event id has no event there.
 */
export async function mirrorEntry(
  entry: WorkoutPlanEntry,
  isKnown: boolean,
): Promise<Partial<WorkoutPlanEntry>> {
  const { uid, workout, icuOwned } = entry;
  const chain = chainOf(entry);
  if (!icuOwned || !workout || chain.isRemoved) return {};
  chain.isUnsure ??= !isKnown;
  const isNewest = chain.pushes.begin();
  return chain.inTurn(async () => {
    const account = await getIntervalsIcuCredentials();
    if (!account) return {};
    const before = await eventOf(chain, uid);
    chain.isUnsure = true;
    const icuEventId = await pushEntry({ ...entry, workout, icuEventId: before });
    chain.eventId = icuEventId;
    chain.isUnsure = false;
    const { athleteId: icuAthlete } = account;
    const known = { icuEventId, icuAthlete, ...(isNewest() && { icuUnsent: false }) };
    await savePlan(changeEntry(uid, known));
    return known;
  });
}

/** An entry made here that was removed from the plan. It is remembered until its event is deleted too. */
export type Removal = Pick<WorkoutPlanEntry, 'uid' | 'icuEventId'>;

export const removals = preference(
  'workoutCalendar.unsentRemovals.v1',
  listOf((value): value is Removal => isRecord(value) && typeof value.uid === 'string'),
  [],
);

/** Rejects when the event can't be deleted now. Without an account, the deletion waits for one. */
export async function unmirrorEntry({ uid, icuEventId, icuOwned }: WorkoutPlanEntry): Promise<void> {
  if (!icuOwned) return;
  const removal = { uid, ...(icuEventId && { icuEventId }) };
  chainOf(removal).isRemoved = true;
  await removals.change((all) => [...without(uid)(all), removal]).catch(() => {});
  await deleteRemoved(removal);
}

export async function deleteRemoved(removal: Removal): Promise<void> {
  const chain = chainOf(removal);
  chain.isUnsure ??= true;
  await chain.inTurn(async () => {
    const eventId = await eventOf(chain, removal.uid);
    if (eventId && !(await getIntervalsIcuCredentials())) return;
    if (eventId) await deleteEvent(eventId);
    await removals.change(without(removal.uid)).catch(() => {});
  });
}

const without = (uid: string) => (all: Removal[]) => all.filter((one) => one.uid !== uid);

const YEAR = 365;
/** Returns the ids of this app's events for all days that the plan may cover, by the uids of their entries. */
const ownEvents = () => findOwnEvents(addDays(today(), -7), addDays(today(), YEAR));
