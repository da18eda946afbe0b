import { either } from '../../base/language.ts';
import { phone } from '../../phone/phone.ts';
import type { PdfTextResult } from '../pdf/readPdf.ts';
import { raceApi } from '../raceApi.ts';
import type { RacePlanUi } from '../racePlanUi.ts';

const LARGEST_BYTES = 20_000_000;
/** "%PDF" in base64. */
const PDF_MARK = 'JVBER';

/** The checkpoints of a roadbook's text; rejects where there are none. */
export async function controlsOfRoadbook(text: string): Promise<RacePlanUi['controls']> {
  const answer = await raceApi.roadbook({ text });
  if (!answer.ok) throw new Error(answer.error);
  return answer.controls
    .filter(({ km }) => km > 0.05)
    .map(({ label, name, km, open, close }) => ({
      label: name ? `${label} ${name}` : label,
      km: String(km),
      hours: close,
      opens: open ?? '',
    }));
}

/** The file as base64; rejects when it can't be a roadbook. The picked copy isn't kept. */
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

/** What the PDF says; rejects when nothing can be read out of it. */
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
