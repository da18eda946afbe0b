import { partsOf } from './requests.ts';
import type { StandIn } from './types.ts';

export default {
  name: 'runalyze',
  about: 'Takes activity files. Any key but "wrong".',
  services: { runalyze: '' },
  begin: () => ({ nextId: 501 }),
  async handle(request, state) {
    const { method, path, headers } = request;
    if (path !== '/api/v1/activities/uploads' || method !== 'POST') return { status: 404, text: 'not found' };
    if (!headers.token || headers.token === 'wrong') return { status: 401, json: { status: 'error' } };
    const file = (await partsOf(request)).get('file');
    if (!(file instanceof File) || file.size === 0)
      return { status: 400, json: { status: 'error', message: 'no file' } };
    const id = state.nextId++;
    return {
      status: 201,
      json: file.name.endsWith('.fit') ? { status: 'success', activity_id: id } : { activityId: id },
    };
  },
} satisfies StandIn<{ nextId: number }>;
