/*
 * Keeps the user's Runalyze key among the phone's secrets and sends FIT or GPX files to the
 * service. The uploads don't read the stored key: the caller fetches it and passes it in. Both
 * kinds of file take the same path, which either returns an ID or throws an error with a text for
 * the user.
 */
import { either } from '../base/language.ts';
import { answerText, isPage, recordIn } from '../phone/answers.ts';
import { fileNameOf } from '../phone/files.ts';
import { phone } from '../phone/phone.ts';
import { serviceAddress } from '../phone/serviceAddresses.ts';
import { rateLimitText, serviceDownText, unreadableAnswer } from './serviceErrors.ts';

export interface RunalyzeUploadResult {
  /**
   * The ID of the activity, or of the upload in the queue if the service reads the file later. 0 if it gives neither.
   */
  activityId: unknown;
}

const SERVICE = 'brennvik_runalyze';

export const getRunalyzeApiKey = async (): Promise<string | null> =>
  (await phone().secrets.get(SERVICE))?.password ?? null;

/**
 * Trimmed here because the upload puts the key into its header unchanged.
 */
export const saveRunalyzeApiKey = (key: string): Promise<void> =>
  phone().secrets.set(SERVICE, 'runalyze', key.trim());

export const removeRunalyzeApiKey = (): Promise<void> => phone().secrets.remove(SERVICE);

export const uploadFitToRunalyze = (fitPath: string, key: string): Promise<RunalyzeUploadResult> =>
  upload(fitPath, 'application/fit', key);

export const uploadToRunalyze = (gpxPath: string, key: string): Promise<RunalyzeUploadResult> =>
  upload(gpxPath, 'application/gpx+xml', key);

async function upload(path: string, type: string, key: string): Promise<RunalyzeUploadResult> {
  const response = await phone().http({
    url: `${serviceAddress('runalyze')}/api/v1/activities/uploads`,
    method: 'POST',
    headers: { token: key },
    body: [{ name: 'file', path, fileName: fileNameOf(path), type }],
  });
  if (!response.ok) {
    throw new Error(refusalText(response.status, await answerText(response)));
  }
  // Read as text first, because a network's sign-in page can arrive with a successful status and
  // must not count as an upload.
  const text = await response.text();
  if (isPage(text)) throw new Error(unreadableAnswer('Runalyze'));
  // The service has the file by now, whatever else the answer says.
  const answer = recordIn(text);
  // A null or absent field passes on to the next one: an activity_id of null with a queue_id of 17
  // gives 17.
  return { activityId: answer.activity_id ?? answer.activityId ?? answer.queue_id ?? 0 };
}

/**
 * A status of 500 or more is reported without the service's own words. Other refusals, such as
 * 422, show the answer's text, or "HTTP 422" if it is empty.
 */
function refusalText(status: number, answer: string): string {
  if (status >= 500) return serviceDownText('Runalyze', status);
  if (status === 429) return rateLimitText('Runalyze');
  if (status === 401 || status === 403) {
    return either(
      'Runalyze doesn’t accept the key. Check it in Settings → Connections.',
      'Runalyze refuse la clé. Vérifiez-la dans Paramètres → Connexions.',
    );
  }
  const reason = answer || `HTTP ${status}`;
  return either(
    `Runalyze didn’t accept the activity: ${reason}`,
    `Runalyze n’a pas accepté l’activité : ${reason}`,
  );
}
