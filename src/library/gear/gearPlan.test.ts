/*
 * Checks which step the sync planner picks for one piece of gear. Each row overrides fields of a
 * local copy that is otherwise linked, unedited and equal to its snapshot, and says whether the
 * remote side still has it.
 */
import { beforeEach, expect, test } from 'vitest';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { planGearSync } from './gearPlan.ts';
import { type Gear, newGear } from './gearStore.ts';
import { normGear } from './remoteGear.ts';

beforeEach(() => {
  installTestPhone();
});

const remoteBike = normGear({ id: 'r', name: 'now', type: 'Bike' });
const local = (fields: Partial<Gear>): Gear => ({
  ...newGear('now', 'Bike'),
  id: 'l',
  remoteId: 'r',
  updatedAt: 1,
  lastSyncedAt: 1,
  remoteSnapshot: '{"id":"r","name":"now","type":"Bike","retired":false}',
  ...fields,
});
/**
 * The later time matters as much as the name: 2 > `lastSyncedAt` 1 makes `isEdited` true.
 */
const edited = { name: 'mine', updatedAt: 2 };
/**
 * Differs from `remoteBike` in the name, so the planner sees a change on the remote side.
 */
const before = { remoteSnapshot: '{"id":"r","name":"before","type":"Bike","retired":false}' };

// The snapshot 'x' can't be parsed, so the planner compares "mine" with "now" directly and reports
// a conflict.
test.each([
  ['new here', { remoteId: null, name: 'mine', remoteSnapshot: '' }, true, 'push-create'],
  ['sent without an answer and renamed since', { remoteId: null, name: 'mine' }, true, 'link'],
  ['new on both sides with the same name', { remoteId: null }, true, 'link'],
  ['deleted before it was ever sent', { remoteId: null, deleted: true }, true, undefined],
  ['gone there, deleted here', { deleted: true, ...edited }, false, 'delete-local'],
  ['gone there, unchanged here', {}, false, 'delete-local'],
  ['gone there, edited here', edited, false, 'remote-deleted-local-edited'],
  ['the same on both sides', { updatedAt: 2, ...before }, true, undefined],
  ['edited here', edited, true, 'push-update'],
  ['edited on both sides', { ...edited, ...before }, true, 'both-edited'],
  ['edited, with nothing to compare', { ...edited, remoteSnapshot: 'x' }, true, 'both-edited'],
  ['edited there', { name: 'old' }, true, 'pull-update'],
  ['deleted here', { deleted: true }, true, 'push-delete'],
  ['deleted here, edited there', { deleted: true, ...before }, true, 'local-deleted-remote-edited'],
])('%s', (_, fields, isThere, outcome) => {
  const { actions, conflicts } = planGearSync([local(fields)], isThere ? [remoteBike] : []);
  const steps = [...actions.map(({ kind }) => kind), ...conflicts.map(({ reason }) => reason)];
  // A local copy left without a link also makes the planner pull `remoteBike` as new, which would
  // hide the step under test.
  expect(steps.filter((step) => step !== 'pull-create')).toEqual(outcome ? [outcome] : []);
});
