/*
 * Plays a ranking site: an account logs in, reads the boards and uploads a session, whose result
 * page can then be opened. An upload stores the session in the state and redirects to that page,
 * which finds it again by its id. Each POST address checks the key and refuses in its own form:
 * login 0, an erreur field or a page with status 403.
 */
import { fieldsOf, notFound, partsOf } from './requests.ts';
import type { StandIn } from './types.ts';

const KEY = 'demo-ranking-key';
const BOARDS = [
  { IDsupport: 1, NomSupport: 'Planche à voile' },
  { IDsupport: 2, NomSupport: 'Wingfoil' },
  { IDsupport: 3, NomSupport: 'Kitesurf' },
  { IDsupport: 4, NomSupport: 'Catamaran de sport' },
];

interface Sessions {
  nextId: number;
  sessions: { id: number; support: string; fileName: string }[];
}

export default {
  name: 'ranking',
  about: 'Ranks speed-sailing sessions. Any account whose password isn\'t "wrong".',
  services: { rankingService: '' },
  environment: { BDV_API_KEY: KEY },
  begin: () => ({ nextId: 9001, sessions: [] }),
  async handle(request, state) {
    const { method, path, query } = request;
    // Comes before the POST check and needs no key, so a client can follow the upload's redirect
    // with a plain GET.
    if (path === '/resultat.php') {
      const id = query.get('IDresultat');
      // Ids are compared as text, so a missing id, which is null, matches no session and gives the
      // "Inconnue" page.
      const session = state.sessions.find((one) => String(one.id) === id);
      return page(
        session ? `<h1>Session enregistrée</h1><p>${escaped(session.fileName)}</p>` : '<h1>Inconnue</h1>',
      );
    }
    if (method !== 'POST') return notFound();
    if (path === '/api/login.php') {
      const fields = fieldsOf(request);
      const isKnown = fields.get('key') === KEY && fields.get('login') && fields.get('password') !== 'wrong';
      return { json: isKnown ? { login: 1, IDuser: 42, Prenom: 'Camille', Nom: 'Le Goff' } : { login: 0 } };
    }
    if (path === '/api/listeSupports.php') {
      return { json: fieldsOf(request).get('key') === KEY ? BOARDS : { erreur: 'clé refusée' } };
    }
    if (path === '/api/ajoutSession.php') {
      const parts = await partsOf(request);
      const file = parts.get('gps');
      if (parts.get('key') !== KEY) return { ...page('<p>Clé refusée</p>'), status: 403 };
      // A missing or empty file gets a page without an error status, so the caller must read its
      // text to notice the failure.
      if (!(file instanceof File) || file.size === 0) return page('<p>Fichier illisible</p>');
      const id = state.nextId++;
      state.sessions.push({ id, support: String(parts.get('support')), fileName: file.name });
      return { status: 302, headers: { Location: `${request.address}/resultat.php?IDresultat=${id}` } };
    }
    return notFound();
  },
} satisfies StandIn<Sessions>;

const page = (content: string) => ({
  text: `<html><body>${content}</body></html>`,
  type: 'text/html; charset=utf-8',
});

/**
 * The ampersand goes first; otherwise the one in an escaped less-than sign would be escaped again.
 */
const escaped = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
