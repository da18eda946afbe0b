import { asTyped } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { phone } from '../../phone/phone.ts';
import { clockText } from '../engine/dayMinutes.ts';
import { minuteOfDay } from '../engine/wallClock.ts';
import type { PdfTextResult } from '../pdf/readPdf.ts';
import { raceApi } from '../raceApi.ts';
import type { RacePlanUi } from '../racePlanUi.ts';
import { UNREAD_TIME } from './controlDoubts.ts';

const LARGEST_BYTES = 20_000_000;
/** "%PDF" in base64. */
const PDF_MARK = 'JVBER';

/** Reads the controls from a roadbook's text. Rejects if there are none. */
export async function controlsOfRoadbook(text: string, startTime: string): Promise<RacePlanUi['controls']> {
  const answer = await raceApi.roadbook({ text, start_min: minuteOfDay(startTime) });
  if (!answer.ok) throw new Error(answer.error);
  const nameOf = ({ label, name }: { label: string; name: string }) => `${label} ${name}`.trim();
  const unreadAt = (place: number) =>
    answer.unread
      .filter((unread) => unread.place === place)
      .map((unread) => ({
        label: nameOf(unread),
        km: unread.km === null ? '' : asTyped(unread.km),
        hours: unread.hasTimes ? UNREAD_TIME : '',
        opens: '',
      }));
  const limitsFrom = answer.start_min === null ? '' : clockText(answer.start_min);
  const controls = answer.controls.flatMap((control, i) => {
    const { km, close: hours, open: opens } = control;
    const row = { label: nameOf(control), km: asTyped(km), hours, opens: opens ?? '', limitsFrom };
    return [...unreadAt(i), ...(km > 0.05 ? [row] : [])];
  });
  return [...controls, ...unreadAt(answer.controls.length)];
}

/** Reads the file as base64, and deletes the picked copy. Rejects if the file can't be a roadbook. */
export async function readRoadbookPdf(path: string): Promise<string> {
  const { files } = phone();
  const file = await files.stat(path);
  const isSmall = !file || file.size <= LARGEST_BYTES;
  const base64 = isSmall ? await files.readBase64(path) : null;
  files.remove(path).catch(() => {});
  if (base64 === null) {
    throw new Error(
      either('that file is too big for a roadbook', 'ce fichier est trop gros pour un roadbook'),
    );
  }
  if (!base64.startsWith(PDF_MARK)) {
    throw new Error(either("that file isn't a PDF", 'ce fichier n’est pas un PDF'));
  }
  return base64;
}

/** The text of the PDF. Rejects if there is none. */
export function textOfPdf(result: PdfTextResult): string {
  const pasteInstead = either('; paste the table text instead', ' ; collez plutôt le texte du tableau');
  if (!result.ok) {
    const reason =
      result.error === 'password'
        ? either('the PDF is password-protected', 'le PDF est protégé par un mot de passe')
        : either(`could not read the PDF (${result.error})`, `impossible de lire le PDF (${result.error})`);
    throw new Error(reason + pasteInstead);
  }
  if (result.text.trim()) return result.text;
  const noText = either('this PDF has no text (a scanned page?)', 'ce PDF n’a pas de texte (page scannée ?)');
  throw new Error(noText + pasteInstead);
}
