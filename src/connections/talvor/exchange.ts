import { shared } from '../../base/runs.ts';
import { runTalvorGearSync } from './talvorGearSync.ts';
import type { TalvorSyncResult } from './talvorProtocol.ts';
import { getTalvorSyncCfg } from './talvorServer.ts';
import { runTalvorSync } from './talvorSync.ts';

/** Exchanges all that the user's own server keeps. Whoever saves another server meanwhile hears what that one did. */
export const exchangeWithServer = shared(async (): Promise<TalvorSyncResult> => {
  let config = await getTalvorSyncCfg();
  for (;;) {
    const result = await exchange();
    const next = await getTalvorSyncCfg();
    if (!next || (next.url === config?.url && next.token === config.token)) return result;
    config = next;
  }
});

/** First the activities, which the gear's share in them refers to. */
async function exchange(): Promise<TalvorSyncResult> {
  const activities = await runTalvorSync();
  if (!activities.ok) return activities;
  const gear = await runTalvorGearSync();
  return {
    ...activities,
    pulled: activities.pulled + gear.pulled,
    pushed: activities.pushed + gear.pushed,
    ok: gear.ok,
  };
}
