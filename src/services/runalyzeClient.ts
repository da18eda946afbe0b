import { type Answer, answerText, asRecord } from '../phone/answers.ts';
import { fileNameOf } from '../phone/files.ts';
import { phone } from '../phone/phone.ts';
import { serviceAddress } from '../phone/serviceAddresses.ts';

export interface RunalyzeUploadResult {
  activityId: unknown;
}

const SERVICE = 'brennvik_runalyze';

export const getRunalyzeApiKey = async (): Promise<string | null> =>
  (await phone().secrets.get(SERVICE))?.password ?? null;

export const saveRunalyzeApiKey = (key: string): Promise<void> =>
  phone().secrets.set(SERVICE, 'runalyze', key.trim());

export const removeRunalyzeApiKey = (): Promise<void> => phone().secrets.remove(SERVICE);

export const uploadFitToRunalyze = (fitPath: string, key: string): Promise<RunalyzeUploadResult> =>
  upload(fitPath, 'application/fit', key, ({ status, activity_id, queue_id }) =>
    status === 'success' ? (activity_id ?? queue_id ?? 0) : null,
  );

export const uploadToRunalyze = (gpxPath: string, key: string): Promise<RunalyzeUploadResult> =>
  upload(gpxPath, 'application/gpx+xml', key, ({ activityId }) => activityId || null);

/** `idOf` gives the activity's id, or null for an answer that doesn't confirm the upload. */
async function upload(
  path: string,
  type: string,
  key: string,
  idOf: (answer: Answer) => unknown,
): Promise<RunalyzeUploadResult> {
  const response = await phone().http({
    url: `${serviceAddress('runalyze')}/api/v1/activities/uploads`,
    method: 'POST',
    headers: { token: key },
    body: [{ name: 'file', path, fileName: fileNameOf(path), type }],
  });
  if (!response.ok) {
    throw new Error(`Runalyze: ${response.status} ${response.statusText} — ${await answerText(response)}`);
  }
  const answer = await response.json();
  const activityId = idOf(asRecord(answer));
  if (activityId === null) throw new Error(`Runalyze: unexpected response\n${JSON.stringify(answer)}`);
  return { activityId };
}
