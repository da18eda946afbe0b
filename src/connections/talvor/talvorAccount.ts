import { newLocalId } from '../../library/gear/gearStore.ts';
import { textHash } from '../../library/store/activityUid.ts';
import { type Answer, numberOr0 } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import { preference, text } from '../../phone/preferences.ts';
import { fetchBlob, pushBlob, talvorHttp } from './talvorProtocol.ts';
import { CONFIG_KEY, type TalvorSyncCfg } from './talvorServer.ts';

/**
 * Preferences with this prefix are notes on the exchanges with one account, which is an address with its token. They
 * say nothing about another account.
 */
const NOTES = 'talvor.sync.';

/**
 * The account that the notes are about: its address and a hash of its token, so
 * that no token stays when syncing stops.
 */
const ACCOUNT = 'talvor.sync.account';

/** Earlier versions noted only the address. */
const earlierAddress = preference('talvor.sync.server', text, '');

/** Makes the next exchange treat the account as new to this phone. */
export const forgetExchanges = (): Promise<void> => phone().secrets.remove(ACCOUNT);

/**
 * Returns what changed in a collection since the given time, or all of it if the account is new to this phone.
 * `onFirst` receives the answer of the very first exchange.
 */
export async function pullChanges(
  config: TalvorSyncCfg,
  collection: string,
  since: number,
  {
    onFirst,
    ...options
  }: Parameters<typeof talvorHttp>[3] & { onFirst?: (answer: Answer) => Promise<void> } = {},
): Promise<Answer | null> {
  const noted = await phone().secrets.get(ACCOUNT);
  const isNoted = noted?.username === config.url && noted.password === textHash(config.token);
  const ask = (from: number) =>
    talvorHttp(config, { c: collection, since: String(from) }, undefined, options);
  let answer = await ask(isNoted ? since : 0);
  // The server's clock was ahead before. Until it reaches that time again, nothing would count as new.
  if (isNoted && answer?.now && numberOr0(answer.now) < since) {
    const all = await ask(0);
    // An old deletion may have been undone since. Phones repeat those that are still valid.
    answer = all && { ...all, deleted: [] };
  }
  // Done only after an answer, so that a mistyped token, which the server refuses, changes nothing.
  if (answer && !isNoted) {
    const earlierUrl = noted ? '' : await earlierAddress.get();
    if (!noted && !earlierUrl) await onFirst?.(answer);
    await startWithAccount(config, earlierUrl);
  }
  return answer;
}

const knownMark = preference('talvor.sync.mark', text, '');

/** A file that is stored with the tracks and gets lost with them. */
const MARK = 'server';

/** Returns "" if there is no mark, and null without an answer. */
async function readMark(config: TalvorSyncCfg): Promise<string | null> {
  const answer = await fetchBlob(config, MARK, 'gpx');
  if (!answer || answer.status >= 500) return null;
  const text = answer.ok ? await answer.text().catch(() => null) : '';
  // Some servers answer with a message that there is no such file.
  return text && !text.startsWith('<gpx') ? '' : text;
}

/**
 * Returns false if this isn't the server that the notes are about, for example because it was set up again at its old
 * address. Then everything is pulled again, and no file counts as sent. Null if the server isn't working properly.
 */
export async function isSameServer(config: TalvorSyncCfg): Promise<boolean | null> {
  const known = await knownMark.get();
  let mark = await readMark(config);
  if (mark === '') {
    const own = `<gpx creator="${newLocalId('server')}"/>`;
    const answer = await pushBlob(config, MARK, 'gpx', new TextEncoder().encode(own));
    // Another phone may have stored its own mark meanwhile.
    mark = await readMark(config);
    // Something that accepts everything and stores nothing is only answering in the server's place.
    if (mark === '' && answer?.ok) return null;
  }
  if (mark === null) return null;
  // A server may have no room for a mark.
  if (mark === '' || mark === known) return true;
  if (known) await removeNotes((key) => /(Pull|Pushed)$/.test(key));
  await knownMark.set(mark);
  return !known;
}

/** Whether the server is working properly. If not, it may claim to have no files at all. */
export const isServerWorking = async (config: TalvorSyncCfg): Promise<boolean> =>
  (await readMark(config)) === (await knownMark.get());

async function removeNotes(shouldRemove: (key: string) => boolean): Promise<void> {
  const { preferences } = phone();
  for (const key of await preferences.keys())
    if (key.startsWith(NOTES) && key !== CONFIG_KEY && shouldRemove(key)) await preferences.removeItem(key);
}

async function startWithAccount({ url, token }: TalvorSyncCfg, earlierUrl: string): Promise<void> {
  // Sent files stay noted because they take long to send, and reported deletions because they needn't be pulled again.
  const isKept = earlierUrl === url ? /(Pushed|ToldDeletions)$/ : /^$/;
  await removeNotes((key) => !isKept.test(key));
  await phone().secrets.set(ACCOUNT, url, textHash(token));
}
