import type { Track } from '../activityFile.ts';
import type { StandInRequest as Request } from '../types.ts';
import type { Fields } from './athlete.ts';

/** What the training log knows about its athlete. */
export interface State {
  athlete: Fields;
  sportSettings: Fields[];
  activities: Map<string, { fields: Fields; file: Buffer; track: Track }>;
  gear: Map<string, Fields>;
  events: Map<string, Fields>;
  /** By day. */
  wellness: Map<string, Fields>;
  nextId: number;
  /** Resolves once the activities are there; null until the first request for them. */
  filled: Promise<void> | null;
  /** Whether one more request is allowed now. */
  mayAsk(): boolean;
}

/** Changes only the given fields: null changes nothing, and -1 removes a number. */
export function change(record: Fields, given: Fields): Fields {
  for (const [name, value] of Object.entries(given)) {
    if (value !== null) record[name] = value === -1 ? null : value;
  }
  return record;
}

/** The records from the query's oldest to its newest day. A newest day without a time means the start of that day. */
export function between({ query }: Request, all: Fields[]) {
  const [oldest, newest] = [query.get('oldest') ?? '', query.get('newest') ?? '9999'];
  return all.filter(({ start_date_local, id }) => {
    const start = String(start_date_local ?? id);
    return start.slice(0, 10) >= oldest.slice(0, 10) && start <= newest;
  });
}
