/*
 * Each case lays a few fields over the initial Home state and checks which advice linkText gives,
 * including when it stays silent in favour of the import card.
 */
import { expect, test } from 'vitest';
import { type HomeState, initialHomeState } from './homeState.ts';
import { linkText } from './linkTexts.ts';

/**
 * The non-empty summary is what makes linkText treat the import card as shown, although the import
 * is neither running nor done.
 */
const failedImport = { isRunning: false, isDone: false, summary: 'No Garmin watch is attached' };

test.each<[string, Partial<HomeState>, RegExp]>([
  ['a cable without a device', { status: 'connect-error' }, /Plug it in/],
  ['a watch that didn’t accept a connection', { status: 'connect-error', isPairing: true }, /Sync now/],
  [
    'a switched-off radio',
    { status: 'connect-error', isPairing: true, lostLink: 'bluetooth-off' },
    /Turn it on/,
  ],
  ['a failed import, which its card reports', { status: 'connect-error', mtpImport: failedImport }, /^$/],
  [
    'a failed pairing after it',
    { status: 'connect-error', isPairing: true, mtpImport: failedImport },
    /Sync now/,
  ],
  ['a new attempt after it', { status: 'connecting', mtpImport: failedImport }, /Connecting/],
])('the advice fits %s', (_, state, advice) => {
  expect(linkText({ ...initialHomeState, ...state })).toMatch(advice);
});
