import { jsonOf, notFound } from '../requests.ts';
import type { Answer, StandInRequest as Request } from '../types.ts';
import { between, type State } from './state.ts';

/** The calendar: what is planned. */
export function eventAnswer(request: Request, state: State, id: string | undefined): Answer {
  const { method, query } = request;
  if (!id && method === 'POST') {
    const event = { ...jsonOf(request), id: state.nextId++ };
    state.events.set(String(event.id), event);
    return { json: event };
  }
  if (!id) {
    const category = query.get('category');
    return {
      json: between(request, [...state.events.values()]).filter(
        (event) => !category || event.category === category,
      ),
    };
  }
  const event = state.events.get(id);
  if (!event) return notFound();
  if (method === 'DELETE') state.events.delete(id);
  if (method === 'PUT') Object.assign(event, jsonOf(request));
  return { json: event };
}
