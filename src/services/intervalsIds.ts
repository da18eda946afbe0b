/** What the library has from intervals.icu is known here by the id that it has there, behind this mark. */
const MARK = 'icu:';

export const localId = (remoteId: unknown): string => `${MARK}${remoteId}`;

export const remoteId = (id: string): string => (isImported({ id }) ? id.slice(MARK.length) : id);

export const isImported = ({ id }: { id: string }): boolean => id.startsWith(MARK);
