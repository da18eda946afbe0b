import { newLocalId } from '../../library/gear/gearStore.ts';
import { textHash } from '../../library/store/activityUid.ts';
import { type Answer, numberOr0 } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import { preference, text } from '../../phone/preferences.ts';
import { fetchBlob, pushBlob, talvorHttp } from './talvorProtocol.ts';
import { CONFIG_KEY, type TalvorSyncCfg } from './talvorServer.ts';

/**
 * All that the app notes of its exchanges under this beginning holds for one account: an address with its token. Another
 * one has nothing of it yet.
 */
const NOTES = 'talvor.sync.';

/** The account of which the notes tell: its address, and a mark of its token. Who stops the sync leaves no token behind. */
const ACCOUNT = 'talvor.sync.account';

/** Earlier versions noted the address alone. */
const earlierAddress = preference('talvor.sync.server', text, '');

/** The next exchange is as with an account that is new to this phone. */
export const forgetExchanges = (): Promise<void> => phone().secrets.remove(ACCOUNT);

/**
 * What a collection holds that changed since the time given; all of it from an account that is new to this phone. `onFirst`
 * hears the answer of the very first one.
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
  // The server's clock was ahead: until it is that late again, nothing would pass for new.
  if (isNoted && answer?.now && numberOr0(answer.now) < since) {
    const all = await ask(0);
    // An old deletion may have been taken back since. Phones repeat those that hold.
    answer = all && { ...all, deleted: [] };
  }
  // Only now: a mistyped token that the server refuses costs nothing.
  if (answer && !isNoted) {
    const earlierUrl = noted ? '' : await earlierAddress.get();
    if (!noted && !earlierUrl) await onFirst?.(answer);
    await beginWith(config, earlierUrl);
  }
  return answer;
}

const knownMark = preference('talvor.sync.mark', text, '');

/** A file that lies beside the tracks, and goes with them. */
const MARK = 'server';

/** "" where there is none; null without an answer. */
async function readMark(config: TalvorSyncCfg): Promise<string | null> {
  const answer = await fetchBlob(config, MARK, 'gpx');
  if (!answer || answer.status >= 500) return null;
  const text = answer.ok ? await answer.text().catch(() => null) : '';
  // Some servers say in words that there is none.
  return text && !text.startsWith('<gpx') ? '' : text;
}

/**
 * False for another server than that of which the notes tell, as when it was set up anew under its old address: it is asked for
 * everything again, and no file counts as sent. Null where it isn't in order.
 */
export async function isSameServer(config: TalvorSyncCfg): Promise<boolean | null> {
  const known = await knownMark.get();
  let there = await readMark(config);
  if (there === '') {
    const own = `<gpx creator="${newLocalId('server')}"/>`;
    const answer = await pushBlob(config, MARK, 'gpx', new TextEncoder().encode(own));
    // Another phone may have left its own meanwhile.
    there = await readMark(config);
    // What takes everything and has nothing only answers in the server's place.
    if (there === '' && answer?.ok) return null;
  }
  if (there === null) return null;
  // It may have no room for one.
  if (there === '' || there === known) return true;
  if (known) await removeNotes((key) => /(Pull|Pushed)$/.test(key));
  await knownMark.set(there);
  return !known;
}

/** While a server is out of order, it may say of everything that it hasn't got it. */
export const isInOrder = async (config: TalvorSyncCfg): Promise<boolean> =>
  (await readMark(config)) === (await knownMark.get());

async function removeNotes(isToGo: (key: string) => boolean): Promise<void> {
  const { preferences } = phone();
  for (const key of await preferences.keys())
    if (key.startsWith(NOTES) && key !== CONFIG_KEY && isToGo(key)) await preferences.removeItem(key);
}

async function beginWith({ url, token }: TalvorSyncCfg, earlierUrl: string): Promise<void> {
  // Files take long to send, and what was told needn't be heard again.
  const isKept = earlierUrl === url ? /(Pushed|ToldDeletions)$/ : /^$/;
  await removeNotes((key) => !isKept.test(key));
  await phone().secrets.set(ACCOUNT, url, textHash(token));
}
