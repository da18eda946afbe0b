import { isRecord } from '../../phone/answers.ts';
import { json, preference } from '../../phone/preferences.ts';

/** The user's own scale. */
export const savedScale = preference<{ address: string } | null>(
  'scale.config',
  json((value): value is { address: string } => isRecord(value) && typeof value.address === 'string'),
  null,
);

export const getScaleAddress = async (): Promise<string | null> => (await savedScale.get())?.address ?? null;

export const setScaleAddress = (address: string): Promise<void> =>
  savedScale.set({ address: address.toUpperCase() });
