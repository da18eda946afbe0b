/**
 * File names that a browser lets an app write to a person's own drive. Chromium refuses whatever FAT, Windows or macOS
 * might misread, and every invisible character, such as those that join emoji.
 */

const SIGNS = /["*/:<>?\\|]/g;
const CONTROLS = /\p{Cc}+/gu;
const UNSEEN = /[\p{Cf}\p{Noncharacter_Code_Point}]/gu;
const EDGES = /^[\p{Z}~.]+|[\p{Z}~.]+$/gu;
/** Windows reserves these names for ports, whatever extension follows. */
const PORTS = /^(con|prn|aux|nul|com[1-9]|lpt[1-9]|clock\$)(?=\.|$)/i;

/** Makes a name safe for every drive, before its extension is added. Returns "" if nothing is left. */
export const fileStem = (name: string): string =>
  name
    .replace(SIGNS, '_')
    .replace(CONTROLS, ' ')
    .replace(UNSEEN, '')
    .replace(EDGES, '')
    .replace(PORTS, '$1_');

/** Whether drives accept a file with that name. */
export const isFileName = (name: string): boolean => name !== '' && fileStem(name) === name;
