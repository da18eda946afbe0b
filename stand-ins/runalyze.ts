/*
 * Takes uploads of activity files and gives each a queue number that can be looked up later. The
 * files themselves aren't kept: the state is just the next number, and a lookup compares with it.
 */
import { notFound, partsOf } from './requests.ts';
import type { StandIn } from './types.ts';

export default {
  name: 'runalyze',
  about: 'Takes activity files. Any key but "wrong".',
  services: { runalyze: '' },
  begin: () => ({ nextId: 501 }),
  /** An upload isn't processed at once. It waits in a queue and has no activity yet. */
  async handle(request, state) {
    const { method, path, headers } = request;
    // null means another address, undefined the upload address itself, and digits a lookup in the
    // queue.
    const [, queued] = /^\/api\/v1\/activities\/uploads(?:\/(\d+))?$/.exec(path) ?? [null];
    if (queued === null) return notFound();
    if (!headers.token || headers.token === 'wrong') return { status: 401, json: { status: 'error' } };
    if (queued) {
      const queue_id = Number(queued);
      // After the first upload nextId is 502, so 501 gives activity 10501 and 502 is not found.
      return queue_id < state.nextId
        ? { json: { queue_id, activity_id: 10_000 + queue_id, status: 'success', message: '' } }
        : notFound();
    }
    if (method !== 'POST') return { status: 405, text: 'Method Not Allowed' };
    const file = (await partsOf(request)).get('file');
    if (!(file instanceof File) || file.size === 0)
      return { status: 400, json: { status: 'error', message: 'no file' } };
    return { status: 201, json: { queue_id: state.nextId++ } };
  },
} satisfies StandIn<{ nextId: number }>;
