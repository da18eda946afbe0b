/** Makes the texts in a route service's export readable. */

/** Removes the marks for importance and for the side of the road: "^^Fontaine L120 m" becomes "Fontaine". */
export const cleanName = (name: string): string =>
  name
    .trim()
    .replace(/^\^+/, '')
    .trim()
    .replace(/\s[LR]\d+\s*m?$/, '')
    .trim();

/** A description begins with the kind of place, or with "Full name: <name>. <kind>". */
export function headOf(description: string): { fullName: string; kind: string } {
  const head = description
    .split(/\.\s*(?:Hours|Website|Phone):/)[0]!
    .trim()
    .replace(/^\.+|\.+$/g, '');
  const [, named] = /^Full name:(.*)$/s.exec(head) ?? [];
  if (named === undefined) return { fullName: '', kind: head.trim() };
  const [, fullName = named, kind = ''] = /^(.*)\. (.*)$/s.exec(named.trim()) ?? [];
  return { fullName: fullName.trim(), kind: kind.trim() };
}

/** "Drinking Fountains" becomes "Drinking Fountain"; "Bus" and "Access" stay. */
export const singular = (kind: string): string =>
  kind.length > 3 && /[^s]s$/.test(kind) ? kind.slice(0, -1) : kind;

/** Whether the name only repeats what kind of place it is, such as "drinking_water2". */
export function isPlaceholderName(name: string, kind: string): boolean {
  const own = name.trim();
  if (/^[a-z]+(?:_[a-z]+)+\d*$/.test(own)) return true;
  const plain = (text: string) => text.toLowerCase().replaceAll(' ', '_');
  const [repeated, what] = [plain(own.replace(/\d+$/, '')), plain(kind.trim())];
  return repeated !== '' && (what.startsWith(repeated) || repeated === `${what}s`);
}

/** Starts each run of letters with a capital. */
export const titleCase = (text: string): string =>
  text.replace(/\p{Cased}+/gu, (word) => word[0]!.toUpperCase() + word.slice(1).toLowerCase());
