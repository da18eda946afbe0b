/** Imported activities have the same ID here as at intervals.icu, preceded by this mark. */
const MARK = 'icu:';

export const localId = (remoteId: unknown): string => `${MARK}${remoteId}`;

export const remoteId = (id: string): string => (isImported({ id }) ? id.slice(MARK.length) : id);

export const isImported = ({ id }: { id: string }): boolean => id.startsWith(MARK);
