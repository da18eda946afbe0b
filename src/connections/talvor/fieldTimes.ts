import { type Answer, isRecord, numberOr0 } from '../../phone/answers.ts';
import type { SqlRow } from '../../phone/database.ts';
import { json, preference } from '../../phone/preferences.ts';

/**
 * Two phones may change different fields of the same gear, so the latest change of each field wins. At each exchange, a
 * phone notes the time of each field that has changed since the last one. Records carry these times as `changed_at`.
 */

/** Columns that change together. The first one names the field. */
export interface Field {
  columns: readonly string[];
  /** The column that holds the time of the change, if there is one. */
  changedAt?: string;
  /** Older versions of the app don't send this field. */
  isLater?: boolean;
}

interface Note {
  value: string;
  at: number;
  /** The previous value. It is kept until an older version of the app, which sends no times, has seen the change. */
  before?: string;
}

/** By the row's id, then by field. */
type Notes = Record<string, Record<string, Note>>;

const nameOf = ({ columns }: Field): string => columns[0]!;
const textOf = (row: SqlRow, { columns }: Field): string =>
  JSON.stringify(columns.map((column) => row[column] ?? null));

function timeIn(record: Answer, theirs: SqlRow, field: Field): number {
  if (field.changedAt) return numberOr0(theirs[field.changedAt]);
  return numberOr0(isRecord(record.changed_at) ? record.changed_at[nameOf(field)] : record.updated_at);
}

export function fieldTimes(table: string, fields: readonly Field[]) {
  const stored = preference(`talvor.sync.${table}Fields`, json(isRecord), {});

  return async () => {
    const notes = (await stored.get()) as Notes;

    const noteOf = (row: SqlRow, field: Field): Note => {
      const id = String(row.id);
      const ofRow = notes[id] ?? {};
      notes[id] = ofRow;
      const [name, value] = [nameOf(field), textOf(row, field)];
      const known = ofRow[name];
      if (known?.value === value) return known;
      const at = numberOr0(row[field.changedAt ?? 'updated_at']);
      ofRow[name] = { value, at, before: known?.value };
      return ofRow[name];
    };

    const isTheirsNewer = (note: Note, field: Field, value: string, at: number, record: Answer): boolean => {
      const hasTimes = isRecord(record.changed_at);
      // An older version edited the row before it knew of our change, so ours stays. In doubt, a deletion is undone.
      const isUnaware = !hasTimes && !field.changedAt && value === note.before;
      if (isUnaware && nameOf(field) !== 'deleted') return false;
      // Of two changes at the same instant, all phones choose the same one.
      return at > note.at || (at === note.at && hasTimes && value > note.value);
    };

    return {
      /** Returns the row with the record's newer fields, and the names of those fields. */
      merge(local: SqlRow, theirs: SqlRow, record: Answer): { row: SqlRow; accepted: string[] } {
        const row = { ...local };
        const accepted: string[] = [];
        let isKept = false;
        for (const field of fields) {
          if (field.isLater && !(nameOf(field) in record)) continue;
          const note = noteOf(local, field);
          const value = textOf(theirs, field);
          const at = timeIn(record, theirs, field);
          if (value === note.value) {
            if (isRecord(record.changed_at)) note.at = Math.max(note.at, at);
            else note.before = undefined;
          } else if (isTheirsNewer(note, field, value, at, record)) {
            for (const column of field.columns) row[column] = theirs[column] ?? null;
            notes[String(local.id)]![nameOf(field)] = { value, at, before: note.value };
            accepted.push(nameOf(field));
          } else isKept = true;
        }
        const [ourTime, theirTime] = [numberOr0(local.updated_at), numberOr0(record.updated_at)];
        // An older version of the app takes a row only if it is newer, and then as a whole. It needs ours if we kept a
        // field.
        row.updated_at = Math.max(ourTime, isKept ? theirTime + 1 : theirTime);
        return { row, accepted };
      },

      /** Notes the times of a row that is new here, as the record states them. */
      begin(row: SqlRow, record: Answer): void {
        notes[String(row.id)] = Object.fromEntries(
          fields.map((field) => [
            nameOf(field),
            { value: textOf(row, field), at: timeIn(record, row, field) },
          ]),
        );
      },

      timesOf: (row: SqlRow): Record<string, number> =>
        Object.fromEntries(fields.map((field) => [nameOf(field), noteOf(row, field).at])),

      keep: (): Promise<void> => stored.set(notes),
    };
  };
}
