import { shared } from '../../base/runs.ts';
import { runTalvorGearSync } from './talvorGearSync.ts';
import type { TalvorSyncResult } from './talvorProtocol.ts';
import { getTalvorSyncCfg } from './talvorServer.ts';
import { runTalvorSync } from './talvorSync.ts';

/**
 * Exchanges everything with the user's own server. If the user saves another server meanwhile, it exchanges with that
 * one too and returns that result.
 */
export const exchangeWithServer = shared(async (): Promise<TalvorSyncResult> => {
  let config = await getTalvorSyncCfg();
  for (;;) {
    const result = await exchange();
    const next = await getTalvorSyncCfg();
    if (!next || (next.url === config?.url && next.token === config.token)) return result;
    config = next;
  }
});

/** Activities come first, because the gear's records refer to them. */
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
