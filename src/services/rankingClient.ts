import { either } from '../base/language.ts';
import { asRecord, firstText, isPage, isRecord, records, withoutMarkup } from '../phone/answers.ts';
import { fileNameOf } from '../phone/files.ts';
import type { HttpRequest, HttpResponse } from '../phone/http.ts';
import { httpWithin } from '../phone/httpWithin.ts';
import { phone } from '../phone/phone.ts';
import { serverHoldsSecret, serviceAddress } from '../phone/serviceAddresses.ts';

export interface BdvAccount {
  idUser: string;
  name: string;
  /** The application key to send with every request. */
  key: string;
}

/** A board or boat under which sessions are ranked. */
export interface BdvSupport {
  id: number;
  name: string;
}

export interface BdvUploadResult {
  status: number;
  text: string;
  /** The answer as it is shown to people. */
  summary: string;
  /** Whether the activity is now in the ranking. */
  isAccepted: boolean;
}

/** The service's name on screens. */
export const RANKING_SERVICE_LABEL = 'basedevitesse';

const SERVICE = 'pellisar_basedevitesse';

/** The server replaces this text with the build's key, which the page never sees. */
const BUILD_KEY = '{{BDV_API_KEY}}';

/** Whether the build has its own key, so that nobody has to type one. */
export const bdvHasBuildKey = (): boolean => serverHoldsSecret('BDV_API_KEY');

/** Whether this installation has the service's address. */
export const isRankingAvailable = (): boolean => serviceAddress('rankingService') !== '';

/** Encodes fields as percent-encoded pairs. The service requires "%20" for a space. */
const formOf = (fields: Record<string, string>): string =>
  Object.entries(fields)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(value)}`)
    .join('&');

const PATIENCE_MS = 30_000;

function postForm(path: string, fields: Record<string, string>): Promise<HttpResponse> {
  const request: HttpRequest = {
    url: serviceAddress('rankingService') + path,
    method: 'POST',
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
    body: formOf(fields),
  };
  return httpWithin(PATIENCE_MS, request, RANKING_SERVICE_LABEL);
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

export async function bdvLogin(login: string, password: string, typedKey = ''): Promise<BdvAccount> {
  const key = bdvHasBuildKey() ? BUILD_KEY : typedKey.trim();
  if (!key) {
    throw new Error(
      either(
        'basedevitesse also needs a key for this app: enter it below. The person who runs the app can set it for everybody (BDV_API_KEY).',
        'basedevitesse demande aussi une clé pour cette app : saisissez-la ci-dessous. La personne qui gère l’app peut la fournir à tous (BDV_API_KEY).',
      ),
    );
  }
  if (!login.trim() || !password)
    throw new Error(
      either(
        'Enter your basedevitesse user name and password.',
        'Saisissez votre identifiant et votre mot de passe basedevitesse.',
      ),
    );
  const response = await postForm('/api/login.php', { login: login.trim(), password, key });
  const text = await response.text();
  const answer = asRecord(parsed(text));
  if (Number(answer.login) !== 1 || !answer.IDuser) {
    const status = response.ok ? '' : ` (HTTP ${response.status})`;
    throw new Error(
      // An HTML page, such as a hotel's sign-in, says nothing about the password.
      response.status === 200 && !isPage(text)
        ? either(
            'basedevitesse refused the user name or the password.',
            'Identifiant ou mot de passe refusé par basedevitesse.',
          )
        : either(
            `basedevitesse can’t sign you in at the moment${status}.`,
            `basedevitesse ne peut pas vous connecter pour le moment${status}.`,
          ),
    );
  }
  const name = [answer.Prenom, answer.Nom].filter(Boolean).join(' ').trim();
  const account = { idUser: String(answer.IDuser), name };
  const stored = { ...account, key: bdvHasBuildKey() ? '' : key };
  await phone().secrets.set(SERVICE, 'basedevitesse', JSON.stringify(stored));
  return { ...account, key };
}

export async function getBdvAccount(): Promise<BdvAccount | null> {
  const entry = await phone().secrets.get(SERVICE);
  const stored = entry && parsed(entry.password);
  if (!isRecord(stored) || !stored.idUser) return null;
  return {
    idUser: String(stored.idUser),
    name: firstText(stored.name),
    key: bdvHasBuildKey() ? BUILD_KEY : firstText(stored.key),
  };
}

export const removeBdvAccount = (): Promise<void> => phone().secrets.remove(SERVICE);

export async function fetchBdvSupports(key: string, idUser: string | number): Promise<BdvSupport[]> {
  const path = `/api/listeSupports.php?IDuser=${encodeURIComponent(idUser)}`;
  const text = await (await postForm(path, { key: key.trim() })).text();
  const answer = parsed(text);
  if (!Array.isArray(answer))
    throw new Error(
      either(
        'basedevitesse can’t list your boards at the moment.',
        'basedevitesse ne peut pas lister vos supports pour le moment.',
      ),
    );
  return records(answer)
    .map(({ IDsupport, NomSupport }) => ({ id: IDsupport ?? null, name: firstText(NomSupport).trim() }))
    .filter(({ id, name }) => id !== null && name !== '')
    .map(({ id, name }) => ({ id: Number(id), name }));
}

/** Sends a session file. Any status is a result. Only a network failure rejects. */
export async function uploadSessionToBdv(
  key: string,
  idUser: string | number,
  supportId: number,
  filePath: string,
  comment = '',
): Promise<BdvUploadResult> {
  const path = filePath.replace(/^file:\/\//, '');
  const fileName = await uploadName(path);
  const response = await phone().http({
    url: `${serviceAddress('rankingService')}/api/ajoutSession.php`,
    method: 'POST',
    body: [
      { name: 'action', text: 'ajoutSessionDirect' },
      { name: 'IDuser', text: String(idUser) },
      { name: 'equipage', text: '0' },
      { name: 'support', text: String(supportId) },
      { name: 'Commentaires', text: comment },
      { name: 'key', text: key.trim() },
      { name: 'gps', path, fileName, type: 'application/octet-stream' },
    ],
  });
  const text = await response.text();
  return {
    status: response.status,
    text,
    summary: summarizeBdvAnswer(response.status, response.url, text),
    isAccepted: isAccepted(response.status, response.url, text),
  };
}

/**
 * The service answers an unreadable file with an ordinary page. Only a result's number shows that it accepted the file.
 */
const isAccepted = (status: number, finalUrl: string | null, text: string): boolean =>
  status < 400 && /IDresultat=\d/.test(`${text}\n${finalUrl ?? ''}`);

/** A file name that the service accepts. Its extension has to match the content. */
async function uploadName(path: string): Promise<string> {
  const head = await phone()
    .files.readPart(path, 600)
    .then((bytes) => new TextDecoder().decode(bytes).toLowerCase())
    .catch(() => '');
  const ownExtension = /\.(sml|gpx|fit)$/i.exec(path)?.[0].toLowerCase() ?? '.sml';
  const base =
    fileNameOf(path)
      .replace(/\.(xml|txt)$/i, '')
      .replace(/\.(sml|gpx|fit)$/i, '')
      .replace(/^picked_route_/, 'session_') || 'session';
  if (/<sml[\s>]/.test(head)) return `${base}.sml`;
  return base + (head.includes('<gpx') ? '.gpx' : ownExtension);
}

/** Says whether the activity was accepted, followed by the service's own words. */
export function summarizeBdvAnswer(status: number, finalUrl: string | null, text: string): string {
  const outcome = isAccepted(status, finalUrl, text)
    ? either('The activity was sent to basedevitesse.', 'L’activité a été envoyée à basedevitesse.')
    : either('basedevitesse did not accept the activity.', 'basedevitesse n’a pas accepté l’activité.');
  const clean = withoutMarkup(text.replaceAll('&nbsp;', ' ')).slice(0, 700);
  return clean ? `${outcome}\n\n${clean}` : outcome;
}
