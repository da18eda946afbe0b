import { shared } from '../../base/runs.ts';
import { runTalvorGearSync } from './talvorGearSync.ts';
import type { TalvorSyncResult } from './talvorProtocol.ts';
import { runTalvorSync } from './talvorSync.ts';

/** Exchanges all that the user's own server keeps: first the activities, which the gear's share in them refers to. */
export const exchangeWithServer = shared(async (): Promise<TalvorSyncResult> => {
  const activities = await runTalvorSync();
  if (!activities.ok) return activities;
  const gear = await runTalvorGearSync();
  return {
    ...activities,
    pulled: activities.pulled + gear.pulled,
    pushed: activities.pushed + gear.pushed,
    ok: gear.ok,
  };
});
