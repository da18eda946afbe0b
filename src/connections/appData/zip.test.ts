import { expect, test } from 'vitest';
import { openZip } from './zipReader.ts';
import { type PackedFile, pack, zipped } from './zipWriter.ts';

const bytes = (text: string) => new TextEncoder().encode(text);

test('an archive can hold more files than a 16-bit count allows, and each of them can be read', async () => {
  const count = 66_000;
  const empty = await pack('', bytes(''));
  async function* files(): AsyncGenerator<PackedFile> {
    for (let at = 1; at < count; at++) yield { ...empty, name: `${at}` };
    yield pack('é/last', bytes('the last one'));
  }
  const pieces: BlobPart[] = [];
  for await (const piece of zipped(files(), new Date(2026, 0, 1))) pieces.push(piece);
  const archive = await openZip(new Blob(pieces));
  expect(archive).toMatchObject({ isWhole: true, files: { length: count } });
  const last = archive!.files.at(-1)!;
  expect([last.name, new TextDecoder().decode(await last.read())]).toEqual(['é/last', 'the last one']);
});
