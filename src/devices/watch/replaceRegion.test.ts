/*
 * Checks `replaceRegion` on a virtual watch, inside one job and so on one open link. A good write
 * comes first, and its copy on the phone must equal the bytes read before it. Four failing writes
 * follow, and the closing read shows that none of them changed the watch.
 */
import { expect, test } from 'vitest';
import { base64ToBytes, bytesToBase64 } from '../../base/bytes.ts';
import { phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import { readRegion } from './connector.ts';
import { resolveRegion } from './memoryMap.ts';
import { replaceRegion } from './replaceRegion.ts';
import { BACKUPS_DIR } from './watchBackups.ts';
import { linkedJob } from './watchJobs.ts';

const image = Uint8Array.of(1, 2, 3, 4, 5);

test('a region is replaced with a copy of the old bytes on the phone, or the failure is told', async () => {
  const { phone, port, plugIn } = phoneWithWatch();
  plugIn('Emu');
  await linkedJob(async () => {
    const region = (await resolveRegion('Apps'))!;
    const before = await readRegion(region.base, image.length);
    await replaceRegion('Apps', region, image);
    expect([...base64ToBytes(await readRegion(region.base, 5))]).toEqual([...image]);
    const [folder] = await phone.files.list(`${BACKUPS_DIR}/Apps`);
    const [copy] = await phone.files.list(folder!.path);
    expect(await phone.files.readBase64(copy!.path)).toBe(before);

    const other = image.map((byte) => byte + 1);
    port.control.answerNext('writeRegion', false);
    await expect(replaceRegion('Apps', region, other)).rejects.toThrow('refused this change');
    // The queued answer claims success without storing anything, so only reading the region back
    // can reveal the failure.
    port.control.answerNext('writeRegion', true);
    await expect(replaceRegion('Apps', region, other)).rejects.toThrow('didn’t keep this change');
    phone.files.fail = (operation) => operation.startsWith('write');
    await expect(replaceRegion('Apps', region, other)).rejects.toThrow();
    // Phone writes still fail here, yet the message is about room: 5 bytes against a size of 4 are
    // rejected before the copy is tried.
    await expect(replaceRegion('Apps', { ...region, size: 4 }, image)).rejects.toThrow('no room for this');
    expect(await readRegion(region.base, 5)).toBe(bytesToBase64(image));
  });
});
