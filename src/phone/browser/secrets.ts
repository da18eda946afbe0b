import { type Credential, type Secrets, secretsInMemory } from '../secrets.ts';
import { type Shelf, shelf } from './shelves.ts';

interface Sealed {
  iv: Uint8Array<ArrayBuffer>;
  data: ArrayBuffer;
}

/** Stores credentials encrypted. The browser uses their key for this page but reveals it to no script. */
export function browserSecrets(): Secrets {
  // Pages over plain http can't encrypt.
  if (!globalThis.crypto?.subtle) return secretsInMemory();
  const sealed = shelf('secrets');
  const keys = shelf('keys');
  let key: Promise<CryptoKey> | undefined;
  const ownKey = () => {
    key ??= readOrMakeKey(keys).catch((error) => {
      key = undefined;
      throw error;
    });
    return key;
  };

  return {
    async get(service) {
      const found = (await sealed.get(service)) as Sealed | undefined;
      if (!found) return null;
      const { iv, data } = found;
      const plain = await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, await ownKey(), data);
      return JSON.parse(new TextDecoder().decode(plain)) as Credential;
    },
    async set(service, username, password) {
      const iv = crypto.getRandomValues(new Uint8Array(12));
      const plain = new TextEncoder().encode(JSON.stringify({ username, password }));
      const data = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await ownKey(), plain);
      await sealed.put(service, { iv, data } satisfies Sealed);
    },
    remove: sealed.remove,
  };
}

/** Makes sure that two tabs that start together use the same key. */
async function readOrMakeKey(keys: Shelf): Promise<CryptoKey> {
  const name = 'secrets';
  const read = async () => (await keys.get(name)) as CryptoKey | undefined;
  const make = async () => {
    const made = await read();
    if (made) return made;
    const fresh = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
      'encrypt',
      'decrypt',
    ]);
    await keys.put(name, fresh);
    return fresh;
  };
  return (
    (await read()) ??
    navigator.locks.request('secret key', make).catch((error) => {
      // Where the browser blocks all storage for the page, it refuses the lock too, and no other tab shares the key.
      if (error instanceof Error && error.name === 'SecurityError') return make();
      throw error;
    })
  );
}
