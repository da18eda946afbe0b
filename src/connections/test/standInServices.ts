import { setTimeout as sleep } from 'node:timers/promises';
import { withSecrets } from '../../../server/buildSecrets.js';
import { readSettings, servedSettings } from '../../../server/settings.js';
import { startStandIns } from '../../../stand-ins/standIns.ts';
import { applyServedSettings } from '../../phone/serviceAddresses.ts';
import type { SentRequest } from '../../phone/test/testHttp.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';

/** The local stand-ins of the outside services, for phones under test. */
export async function startServices() {
  const standIns = await startStandIns();
  const settings = readSettings(standIns.environment);
  applyServedSettings(servedSettings(settings));

  const ask = async ({ url, method, headers, body, form }: SentRequest) => {
    const init: RequestInit = { method, headers };
    if (form.length) {
      const parts = new FormData();
      // A part is either text, which may be a placeholder for a key, or a file, which goes out
      // with its bytes unchanged.
      for (const part of form) {
        if ('text' in part) parts.append(part.name, withBuildKeys(part.text));
        else
          parts.append(part.name, new File([new Uint8Array(part.bytes)], part.fileName, { type: part.type }));
      }
      init.body = parts;
    } else if (body) {
      const bytes = Buffer.from(body);
      init.body = new Uint8Array(withSecrets(bytes, headers['content-type'] ?? '', new URL(url), settings));
    }
    let response = await fetch(url, init);
    if (response.status === 429) {
      // The services count real seconds. By the phone's clock, the pause that they ask for would never end.
      await sleep(1000);
      // There is one retry only: a second 429 goes back to the phone like any other answer.
      response = await fetch(url, init);
    }
    return {
      status: response.status,
      statusText: response.statusText,
      url: response.url,
      headers: Object.fromEntries(response.headers),
      bytes: new Uint8Array(await response.arrayBuffer()),
    };
  };
  // Replaces a text only if the whole of it is a placeholder: "{{abc}}" becomes the secret named
  // abc, while "x{{abc}}" stays as it is. A name without a secret gives an empty text.
  const withBuildKeys = (text: string): string =>
    text.replace(/^\{\{(\w+)\}\}$/, (_, name) => settings.secrets[name] ?? '');

  return {
    ...standIns,
    // The condition accepts every request, so no address needs an answer of its own.
    connect: (phone: TestPhone) =>
      phone.http.answer(
        () => true,
        (sent) => phone.clock.outside(ask(sent)),
      ),
  };
}

export type Services = Awaited<ReturnType<typeof startServices>>;
