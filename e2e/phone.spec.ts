import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { test as base, expect, type Page } from '@playwright/test';
import { build } from 'vite';
import { startServer } from '../server/server.js';
import { readSettings } from '../server/settings.js';
import { launchBeforeBarcode } from './barcodeFilm.ts';
import { glimpse } from './steps.ts';

const source = fileURLToPath(new URL('./phonePage/', import.meta.url));

/** The phone layer alone, built and served once for all tests of a worker. */
const test = base.extend<object, { address: string }>({
  address: [
    // biome-ignore lint/correctness/noEmptyPattern: the test tool reads the names out of the pattern
    async ({}, use) => {
      const folder = mkdtempSync(join(tmpdir(), 'phone-'));
      await build({
        root: source,
        configFile: join(source, '../../vite.config.ts'),
        logLevel: 'error',
        publicDir: false,
        build: {
          outDir: folder,
          emptyOutDir: true,
          rolldownOptions: { input: join(source, 'phonePage.html') },
        },
      });
      const server = await startServer({ folder, port: 0, settings: readSettings({}) });
      await use(`${server.address}/phonePage.html`);
      await server.close();
      rmSync(folder, { recursive: true });
    },
    { scope: 'worker' },
  ],
});

const open = async (page: Page, address: string) => {
  await page.goto(address);
  await page.waitForFunction(() => 'underTest' in window);
};

/** Adds a row and returns how many there are. */
const addRow = (page: Page) =>
  page.evaluate(async () => {
    const db = await window.underTest.phone.openDatabase('test.db');
    await db.run('CREATE TABLE IF NOT EXISTS t (n INTEGER)');
    await db.run('INSERT INTO t VALUES (1)');
    return (await db.run('SELECT * FROM t')).length;
  });

test('rows, files, preferences and secrets survive the page, and secrets are stored encrypted', async ({
  page,
  address,
}) => {
  await open(page, address);
  await addRow(page);
  await page.evaluate(async () => {
    const { files, preferences, secrets } = window.underTest.phone;
    await files.writeText(`${files.documents}/a/ü %20.gpx`, 'track');
    await preferences.setItem('key', 'x'.repeat(3_000_000));
    await secrets.set('service', 'me', 'top-secret');
  });
  await page.reload();
  const kept = await page.evaluate(async () => {
    const { files, preferences, secrets } = window.underTest.phone;
    const text = await files.readText(`${files.documents}/a/ü %20.gpx`);
    return [text, (await preferences.getItem('key'))?.length, (await secrets.get('service'))?.password];
  });
  expect(kept).toEqual(['track', 3_000_000, 'top-secret']);
  expect(await addRow(page)).toBe(2);

  const stored = await page.evaluate(
    () =>
      new Promise<string>((resolve) => {
        const request = indexedDB.open('phone');
        request.onsuccess = () => {
          const all = request.result.transaction('secrets').objectStore('secrets').getAll();
          all.onsuccess = () => {
            const texts = all.result.flatMap((value) => Object.values(value));
            resolve(texts.map((part) => new TextDecoder().decode(part as BufferSource)).join());
          };
        };
      }),
  );
  expect(stored.length).toBeGreaterThan(10);
  expect(stored).not.toContain('top-secret');
});

test('files can be moved even if the browser refuses to do it', async ({ page, address }) => {
  await page.addInitScript(() => {
    Object.assign(FileSystemFileHandle.prototype, {
      move: () => Promise.reject(new DOMException('Not here', 'NotAllowedError')),
    });
  });
  await open(page, address);
  const found = await page.evaluate(async () => {
    const { files } = window.underTest.phone;
    const [from, to] = [`${files.documents}/from`, `${files.documents}/to`];
    await files.writeText(`${from}/a`, 'track');
    await files.writeText(`${from}/a`, 'longer track');
    await files.move(`${from}/a`, `${to}/b`);
    return [await files.list(from), await files.readText(`${to}/b`)];
  });
  expect(found).toEqual([[], 'longer track']);
});

test('listing a folder opens no file, and the sizes are there on request', async ({ page, address }) => {
  await open(page, address);
  const seen = await page.evaluate(async () => {
    const { files } = window.underTest.phone;
    const folder = `${files.documents}/tracks`;
    await files.writeText(`${folder}/a`, 'track');
    await files.writeText(`${folder}/old/b`, 'longer track');
    let opened = 0;
    const { getFile } = FileSystemFileHandle.prototype;
    FileSystemFileHandle.prototype.getFile = function () {
      opened++;
      return getFile.call(this);
    };
    const listed = (await files.list(folder)).map(({ name, isFolder }) => [name, isFolder]);
    return { listed: listed.sort(), opened, sizes: [...(await files.sizesBelow(folder))].sort() };
  });
  expect(seen).toEqual({
    listed: [
      ['a', false],
      ['old', true],
    ],
    opened: 0,
    sizes: [
      ['/Documents/tracks/a', 5],
      ['/Documents/tracks/old/b', 12],
    ],
  });
});

test('an app on an iPhone’s home screen passes files to the share sheet, and reports when nothing was saved', async ({
  page,
  address,
}) => {
  await page.addInitScript(() => {
    const shared: string[] = [];
    // By the time the file is ready, the first touch is too old for the browser.
    const answers = ['NotAllowedError', '', 'AbortError'];
    Object.assign(navigator, {
      standalone: true,
      canShare: () => true,
      share: async ({ files: [file] }: { files: File[] }) => {
        const name = answers.shift();
        if (name) throw new DOMException('', name);
        shared.push(`${file!.name}: ${await file!.text()}`);
      },
    });
    Object.assign(window, { shared });
  });
  await open(page, address);
  const save = (name: string) =>
    page.evaluate(async (name) => {
      const { files, fileDialogs } = window.underTest.phone;
      const path = `${files.caches}/${name}`;
      await files.writeText(path, 'track');
      return fileDialogs.saveToDownloads(path, name, 'text/plain').then(
        () => [...(window as never as { shared: string[] }).shared],
        ({ code }) => code,
      );
    }, name);
  const saved = save('ride.gpx');
  await page.getByRole('button', { name: 'Save' }).click();
  expect(await saved).toEqual(['ride.gpx: track']);
  expect(await save('run.gpx')).toBe('SAVE_AS_CANCELLED');
});

test('a page closed in the middle of a write leaves the old file intact', async ({ context, address }) => {
  const page = await context.newPage();
  await open(page, address);
  const path = await page.evaluate(async () => {
    const { files } = window.underTest.phone;
    const path = `${files.documents}/file`;
    await files.writeText(path, 'old');
    files.writeBytes(path, new Uint8Array(60_000_000));
    files.writeBytes(`${files.documents}/new`, new Uint8Array(60_000_000));
    return path;
  });
  await page.close();
  const next = await context.newPage();
  await open(next, address);
  const sizes = await next.evaluate(async (path) => {
    const { files } = window.underTest.phone;
    return [(await files.stat(path))?.size, (await files.stat(`${files.documents}/new`))?.size ?? 0];
  }, path);
  expect([3, 60_000_000]).toContain(sizes[0]);
  expect([0, 60_000_000]).toContain(sizes[1]);
});

test('a second tab says that the app is open elsewhere, and takes over without loss', async ({
  context,
  address,
}) => {
  const [first, second] = [await context.newPage(), await context.newPage()];
  await open(first, address);
  expect(await addRow(first)).toBe(1);
  await open(second, address);
  const count = addRow(second);
  await second.getByRole('alertdialog', { name: 'Open in another tab' }).getByRole('button').click();
  expect(await count).toBe(2);
  await expect(first.getByRole('alertdialog', { name: 'Open in another tab' })).toBeVisible();
  // Its content may be outdated, so it reloads.
  const reloaded = first.waitForEvent('load');
  await second.close();
  await reloaded;
  await expect(first.getByRole('alertdialog')).toBeHidden();
  expect(await addRow(first)).toBe(3);
});

test('a damaged database is set aside, and its readable rows are kept', async ({ context, address }) => {
  const page = await context.newPage();
  await open(page, address);
  await page.evaluate(async () => {
    const db = await window.underTest.phone.openDatabase('test.db');
    await db.run('CREATE TABLE t (n INTEGER, text TEXT)');
    const row = { sql: 'INSERT INTO t VALUES (?, ?)', values: [1, 'x'.repeat(500)] };
    await db.all(Array.from({ length: 2000 }, () => row));
  });
  const sizeOfLog = () =>
    page.evaluate(async () => {
      const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('Databases');
      return (await (await folder.getFileHandle('test.db-wal')).getFile()).size;
    });
  // This waits until all changes are in the database itself, where the damage will be. Damage to the log would
  // destroy everything after it.
  await expect.poll(sizeOfLog).toBe(0);
  await page.close();
  const next = await context.newPage();
  await next.goto(address.replace(/phonePage\.html$/, 'nothing-here'));
  await next.evaluate(async () => {
    const root = await navigator.storage.getDirectory();
    const folder = await root.getDirectoryHandle('Databases');
    const file = await folder.getFileHandle('test.db');
    const writer = await file.createWritable({ keepExistingData: true });
    await writer.write({ type: 'write', position: 4096 * 20, data: new Uint8Array(4096 * 4).fill(7) });
    await writer.close();
  });
  await open(next, address);
  const rows = next.evaluate(async () => {
    const db = await window.underTest.phone.openDatabase('test.db');
    return (await db.run('SELECT text FROM t')).length;
  });
  await expect(next.getByRole('alertdialog', { name: 'The library was damaged' })).toBeVisible();
  expect(await rows).toBeGreaterThan(100);
  const copies = await next.evaluate(async () => {
    const { files } = window.underTest.phone;
    return files.list(`${files.documents}/damaged`);
  });
  expect(copies).toHaveLength(1);
});

test('the app waits for a storage that can’t be opened at the moment, and doesn’t create a new one', async ({
  context,
  address,
}) => {
  const page = await context.newPage();
  await open(page, address);
  expect(await addRow(page)).toBe(1);
  await page.evaluate(() => window.underTest.phone.libraryMark.set());
  await page.close();

  const shutFor = (seconds: number) => `{
    const opened = Date.now();
    const open = navigator.storage.getDirectory.bind(navigator.storage);
    navigator.storage.getDirectory = async () => {
      if (Date.now() - opened < ${seconds * 1000}) throw new DOMException('transient', 'UnknownError');
      return open();
    };
  }`;
  const next = await context.newPage();
  await next.addInitScript(shutFor(1));
  await next.route(/databaseWorker/, async (route) => {
    const worker = await route.fetch();
    await route.fulfill({ response: worker, body: shutFor(5) + (await worker.text()) });
  });
  await open(next, address);
  const warning = glimpse(next, /The library can’t be opened/);
  const count = addRow(next);
  await warning;
  expect(await count).toBe(2);
  await expect(next.getByRole('alertdialog')).toHaveCount(0);
});

test('a library that the browser deletes while a page is open isn’t mistaken for an empty one or a full device', async ({
  page,
  address,
}) => {
  await open(page, address);
  expect(await addRow(page)).toBe(1);
  const devTools = await page.context().newCDPSession(page);
  const { origin } = new URL(address);
  await devTools.send('Storage.clearDataForOrigin', { origin, storageTypes: 'file_systems' });
  await page.evaluate(async () => {
    const db = await window.underTest.phone.openDatabase('test.db');
    db.run('INSERT INTO t VALUES (?)', ['x'.repeat(100_000)]);
  });
  await expect(page.getByRole('alertdialog', { name: 'The browser has cleared' })).toBeVisible();
  await expect(page.getByRole('alertdialog')).toHaveCount(1);
});

// The second one is the error in Safari's private windows.
for (const name of ['SecurityError', 'UnknownError']) {
  test(`a page without storage (${name}) works in memory and says so`, async ({ page, address }) => {
    await page.addInitScript((name) => {
      navigator.storage.getDirectory = async () => {
        throw new DOMException('blocked', name);
      };
    }, name);
    for (const _ of ['first visit', 'reload']) {
      await open(page, address);
      expect(await addRow(page)).toBe(1);
      await expect(page.getByRole('alertdialog', { name: 'Nothing is kept here' })).toBeVisible();
      await page.evaluate(() => window.underTest.phone.libraryMark.set());
    }
  });
}

test('an embedded web page can talk to the app and get its files, but nothing else', async ({
  page,
  address,
}) => {
  await open(page, address);
  const posted = await page.evaluate(async () => {
    const { files } = window.underTest.phone;
    const pen = document.createElement('canvas').getContext('2d')!;
    pen.canvas.width = pen.canvas.height = 7;
    const picture = pen.canvas.toDataURL().split(',')[1]!;
    await files.writeBase64(`${files.caches}/tile.png`, picture);
    await files.writeText(`${files.documents}/private.png`, 'x');
    const html = `<!doctype html><html><head><title>x</title></head><body><script>
      const post = (text) => window.ReactNativeWebView.postMessage(text);
      const show = (name, path) => new Promise((done) => {
        const image = new Image();
        image.onload = () => done(name + ' ' + image.width);
        image.onerror = () => done(name + ' missing');
        image.src = 'file://' + path;
      });
      const ask = async (reach) => {
        try { parent.document.title; } catch { reach = 'shut in'; }
        post(await show('tile', '${files.caches}/tile.png'));
        post(await show('other', '${files.caches}/none.png'));
        post(await show('private', '${files.documents}/private.png'));
        post(reach);
      };
      window.test = { ask };
    </script></body></html>`;
    return window.underTest.showPage(html, 4);
  });
  expect(posted).toEqual(['tile 7', 'other missing', 'private missing', 'shut in']);
});

test('the camera reads a barcode', async ({ address }, testInfo) => {
  const browser = await launchBeforeBarcode('4006381333931', testInfo.outputPath('barcode.y4m'));
  const page = await browser.newPage();
  await open(page, address);
  expect(await page.evaluate(() => window.underTest.readBarcode())).toBe('4006381333931');
  await browser.close();
});
