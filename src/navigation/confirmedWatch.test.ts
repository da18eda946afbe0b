/*
 * Checks that a change the user agreed to for one watch isn't carried out on another that was
 * connected since. The table sets up a question on each screen, and one shared test swaps the
 * watch before answering yes. The last test swaps it while a change is still queued behind another
 * job. Both use virtual watches with the same codename, so only their identity can tell them
 * apart.
 */
import { expect, test } from 'vitest';
import { linkedWatch } from '../devices/watch/linkedWatch.ts';
import { withWatch } from '../devices/watch/watchJobs.ts';
import { sleep } from '../phone/clock.ts';
import { phoneWithWatch } from '../virtual/test/phoneWithWatch.ts';
import { deviceInfo } from '../virtual/watch/virtualWatch.ts';
import { createBackupBoard } from './backup/backupBoard.ts';
import { addPoiToWatch, type PoiAddProgress } from './pois/changePois.ts';
import { createPoiBoard } from './pois/poiBoard.ts';
import { createRouteDraft } from './routes/routeDraft.ts';
import { createRoutesOnWatch } from './routes/routesOnWatch.ts';

/** Each asks a question about the connected watch, and returns what its screen does when another one is connected. */
const questions: [string, 'Emu' | 'Duck', string, () => Promise<() => Promise<void>>][] = [
  [
    'a route is removed',
    'Emu',
    'Remove',
    async () => {
      const onWatch = createRoutesOnWatch();
      await onWatch.refresh();
      // Opens the question without answering it; the shared test presses the button after the
      // swap.
      onWatch.askToRemove(onWatch.get().items![0]!);
      return onWatch.refresh;
    },
  ],
  [
    'a route is sent',
    'Emu',
    'Send',
    async () => {
      const onWatch = createRoutesOnWatch();
      await onWatch.refresh();
      const draft = createRouteDraft(onWatch);
      // A draft needs a route before it can ask about sending: three points, from latitude 45 to
      // 45.02.
      await draft.receive(
        'Ridge',
        [0, 1, 2].map((i) => ({ lat: 45 + i / 100, lon: 6, ele: null })),
      );
      draft.askToUpload();
      return onWatch.refresh;
    },
  ],
  [
    'a place is removed',
    'Emu',
    'Remove',
    async () => {
      const board = createPoiBoard();
      await board.refresh();
      board.askToRemove(board.get().items![0]!);
      return board.refresh;
    },
  ],
  [
    'a backup is restored',
    'Duck',
    'Restore',
    async () => {
      const board = createBackupBoard();
      // Makes the backup that the question is about, so the list has a first entry.
      await board.backUp();
      board.askToRestore(board.get().backups[0]!);
      return board.refresh;
    },
  ],
];

test.each(questions)('a yes before %s is only for the watch shown then', async (_, codename, yes, ask) => {
  const { phone, port, plugIn } = phoneWithWatch();
  const asked = plugIn(codename);
  linkedWatch().set({ watch: deviceInfo(asked) });
  const showNext = await ask();
  port.unplug(asked);
  // The other watch holds the same data, so the change would fit there too.
  linkedWatch().set({ watch: deviceInfo(plugIn(codename)) });
  // Refreshes the screen, so it already shows the second watch's data while the old question is
  // still open.
  await showNext();
  // Forgets the calls made by setup and refresh. The backup case and the refresh use the port too,
  // and only what follows the yes matters below.
  port.control.calls.length = 0;
  await phone.dialogs.press(yes);
  // Polls because the refusal appears some time after the press. Waiting for it also makes sure
  // the list of operations is checked after the attempt ended.
  await expect.poll(() => phone.dialogs.open?.message).toMatch(/^Another watch is connected now/);
  expect(port.control.operations().filter((name) => /^(write|set|add)/.test(name))).toEqual([]);
});

test('a change that waits its turn applies only to the watch that was connected when the user asked for it', async () => {
  const { phone, port, plugIn } = phoneWithWatch();
  const asked = plugIn('Emu');
  linkedWatch().set({ watch: deviceInfo(asked) });
  // Keeps the watch busy for five seconds of the virtual clock, so the change asked for next has
  // to wait.
  const other = withWatch(() => sleep(phone.clock, 5000));
  const reported: PoiAddProgress[] = [];
  // Called while the first watch is still connected; the swap follows before its turn comes.
  const adding = addPoiToWatch('Hut', 45, 6, (progress) => reported.push(progress));
  port.unplug(asked);
  linkedWatch().set({ watch: deviceInfo(plugIn('Emu')) });
  // Moves the virtual clock on until both jobs are finished. The refusal arrives as the last
  // progress report, not as a rejection, which would fail the test here.
  await phone.clock.during(Promise.all([other, adding]));
  expect(reported.at(-1)).toMatchObject({ error: expect.stringMatching(/^Another watch is connected now/) });
});
