import type { Both } from '../../base/defineTexts.ts';

/** What a cell of a data screen can show, under the number that the device gives it. */
export interface DataField {
  code: number;
  /** The device's own name for it. */
  name: string;
}

export interface FieldGroup {
  title: Both<string>;
  fields: readonly DataField[];
}

/** "7 Time, 8 Ride Time" makes two fields. */
export const fieldGroup = (english: string, french: string, fields: string): FieldGroup => ({
  title: [english, french],
  fields: fields.split(', ').map((field) => {
    const end = field.indexOf(' ');
    return { code: Number(field.slice(0, end)), name: field.slice(end + 1) };
  }),
});

export const fieldNames = (groups: readonly FieldGroup[]): ReadonlyMap<number, string> =>
  new Map(groups.flatMap(({ fields }) => fields.map(({ code, name }) => [code, name])));
