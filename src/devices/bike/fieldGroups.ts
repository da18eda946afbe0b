import type { Both } from '../../base/defineTexts.ts';
import { either } from '../../base/language.ts';

/** Something that a cell of a data screen can show, with the device's code for it. */
export interface DataField {
  code: number;
  name: Both<string>;
}

export interface FieldGroup {
  title: Both<string>;
  fields: readonly DataField[];
}

/** "7 Time = Heure, 0 Calories" gives two fields. The second one has the same name in French. */
export const fieldGroup = (english: string, french: string, fields: string): FieldGroup => ({
  title: [english, french],
  fields: fields.split(', ').map((field) => {
    const [, code, name = '', inFrench = name] = /^(\d+) (.*?)(?: = (.*))?$/.exec(field) ?? [];
    return { code: Number(code), name: [name, inFrench] };
  }),
});

/** The fields of all groups by their codes, with names in the reader's language. */
export function fieldNames(groups: readonly FieldGroup[]) {
  const names = new Map(groups.flatMap(({ fields }) => fields.map(({ code, name }) => [code, name])));
  return {
    has: (code: number): boolean => names.has(code),
    get(code: number): string | undefined {
      const name = names.get(code);
      return name && either(...name);
    },
  };
}
