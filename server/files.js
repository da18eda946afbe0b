import { createHash } from 'node:crypto';
import { readFile, stat } from 'node:fs/promises';
import { extname, join } from 'node:path';

const TYPES = /** @type {Record<string, string>} */ ({
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.webmanifest': 'application/manifest+json; charset=utf-8',
  '.wasm': 'application/wasm',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.svg': 'image/svg+xml',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.txt': 'text/plain; charset=utf-8',
});
const PACKINGS = /** @type {const} */ ([
  ['br', '.br'],
  ['gzip', '.gz'],
]);
/** Private, because files are sent with cookies: a shared cache mustn't give one device's key to another. */
const FOREVER = 'private, max-age=31536000, immutable';

/**
 * Answers with a file of the built app. `change` may rewrite a text before it is sent.
 * @param {import('node:http').IncomingMessage} request
 * @param {import('node:http').ServerResponse} response
 * @param {{folder: string, path: string, change: (path: string, text: string) => string}} options
 * @returns {Promise<boolean>} false when there is no such file
 */
export async function serveFile(request, response, { folder, path, change }) {
  const name = fileNameOf(path);
  if (name === null) return false;
  const type = TYPES[extname(name)] ?? 'application/octet-stream';
  const isHashed = /^\/assets\/.+-[\w-]{8,}\.\w+$/.test(name);
  /** @type {Record<string, string>} */
  const headers = {
    'Content-Type': type,
    'Cache-Control': isHashed ? FOREVER : 'private, no-cache',
    'X-Content-Type-Options': 'nosniff',
    'Content-Security-Policy': "frame-ancestors 'self'",
    Vary: 'Accept-Encoding',
  };
  const own = await readFile(join(folder, name)).catch(() => null);
  if (!own) return false;

  let body = own;
  const changed =
    /\.(html|js)$/.test(name) && !isHashed ? Buffer.from(change(name, own.toString('utf8'))) : own;
  if (!changed.equals(own)) body = changed;
  else {
    const packed = await packedCopy(join(folder, name), String(request.headers['accept-encoding'] ?? ''));
    if (packed) {
      body = packed.bytes;
      headers['Content-Encoding'] = packed.encoding;
    }
  }
  if (!isHashed) {
    headers.ETag = `"${createHash('sha1').update(body).digest('base64url')}"`;
    if (request.headers['if-none-match'] === headers.ETag) {
      response.writeHead(304, headers).end();
      return true;
    }
  }
  headers['Content-Length'] = String(body.length);
  response.writeHead(200, headers).end(request.method === 'HEAD' ? undefined : body);
  return true;
}

/**
 * "/" is the app, and a page's address may leave out ".html". Null for a path that leads out of the folder.
 * @param {string} path
 */
function fileNameOf(path) {
  let name;
  try {
    name = decodeURIComponent(path);
  } catch {
    return null;
  }
  if (name.includes('\0') || name.includes('\\') || name.split('/').includes('..')) return null;
  if (name.endsWith('/')) return `${name}index.html`;
  return extname(name) ? name : `${name}.html`;
}

/**
 * The copy that the build compressed, unless the file was changed later.
 * @param {string} file
 * @param {string} accepted
 */
async function packedCopy(file, accepted) {
  for (const [encoding, extension] of PACKINGS) {
    if (!accepted.includes(encoding)) continue;
    const [original, copy] = await Promise.all(
      [file, file + extension].map((path) => stat(path).catch(() => null)),
    );
    if (original && copy && copy.mtimeMs >= original.mtimeMs) {
      return { encoding, bytes: await readFile(file + extension) };
    }
  }
  return null;
}
