/**
 * Names of files as a browser lets an app write them to a person's own drive. Chromium refuses all that FAT, Windows or
 * macOS might take for something else, and every letter that can't be seen: joined emoji have one between them.
 */

const SIGNS = /["*/:<>?\\|]/g;
const CONTROLS = /\p{Cc}+/gu;
const UNSEEN = /[\p{Cf}\p{Noncharacter_Code_Point}]/gu;
const EDGES = /^[\p{Z}~.]+|[\p{Z}~.]+$/gu;
/** With any ending, they name ports on Windows. */
const PORTS = /^(con|prn|aux|nul|com[1-9]|lpt[1-9]|clock\$)(?=\.|$)/i;

/** The name without what no drive may get; an ending can follow. "" when nothing of it is left. */
export const fileStem = (name: string): string =>
  name
    .replace(SIGNS, '_')
    .replace(CONTROLS, ' ')
    .replace(UNSEEN, '')
    .replace(EDGES, '')
    .replace(PORTS, '$1_');

/** Whether a drive takes a file of that name. */
export const isFileName = (name: string): boolean => name !== '' && fileStem(name) === name;
