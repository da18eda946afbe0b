/** Caches the app's own files, so that it starts without a network. The build lists them. */

declare const BUILT: { files: string[]; version: string };

export {};

const worker = self as unknown as ServiceWorkerGlobalScope;
const name = `app-${BUILT.version}`;

/** A file with a hash in its name never changes, so the browser's own cache will do. */
const cacheFor = (path: string): RequestCache => (path.startsWith('/assets/') ? 'default' : 'reload');

worker.addEventListener('install', (event) => {
  const keepAll = async () => {
    const isNew = !(await caches.has(name));
    const cache = await caches.open(name);
    const files = BUILT.files.values();
    const keepInTurn = async () => {
      for (const path of files) await cache.add(new Request(path, { cache: cacheFor(path) }));
    };
    try {
      // A few at a time leave room for the app's own requests.
      await Promise.all([keepInTurn(), keepInTurn(), keepInTurn()]);
    } catch (error) {
      // An incomplete cache would later be mistaken for the files of the open app.
      if (isNew) await caches.delete(name);
      throw error;
    }
    await worker.skipWaiting();
  };
  event.waitUntil(keepAll());
});

worker.addEventListener('activate', (event) => {
  const clear = async () => {
    // An app that is open right now still needs the files that it started with.
    const others = (await caches.keys()).filter((other) => other !== name);
    for (const old of others.slice(0, -1)) await caches.delete(old);
    await worker.clients.claim();
  };
  event.waitUntil(clear());
});

worker.addEventListener('fetch', (event) => {
  const { method, url } = event.request;
  const { origin, pathname, searchParams } = new URL(url);
  if (method !== 'GET' || origin !== worker.location.origin) return;
  // The address with the access key is meant for the server.
  if (searchParams.has('access')) return;
  if (!BUILT.files.includes(pathname) && !pathname.startsWith('/assets/')) return;
  const answer = async () => {
    const cache = await caches.open(name);
    return (await cache.match(pathname)) ?? (await caches.match(pathname)) ?? fetch(event.request);
  };
  event.respondWith(answer());
});
