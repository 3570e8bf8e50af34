/*
 * Checks when GuestQuestions ends the scripts of a page, with mocked sessions and dialogs. The
 * first test leaves a page and plays the arrival of the next one by calling the callback given to
 * expect. The second silences a page through its own message, with the browser either taking or
 * refusing the answer.
 */
import { setTimeout as delay } from 'node:timers/promises';
import type { Protocol } from 'devtools-protocol';
import { expect, test, vi } from 'vitest';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import type { Dialogs } from '../DesktopShell';
import type { BrowserWindow } from '../windows/BrowserWindow';
import { GuestQuestions, SILENCE_MS } from './GuestQuestions';
import type { GuestRequests } from './GuestRequests';

test.each([
  ['has said nothing since it began is ended at once', false],
  ['was busy only while it loaded is left as any other', true],
])('a page that %s when the next one is there', async (_, isThere) => {
  let finishWork = () => {};
  // Every command waits for this one promise, so until it settles the page looks like one whose
  // script never pauses.
  const work = new Promise<void>((resolve) => (finishWork = resolve));
  const send = vi.fn(() => work);
  const session = { send, trySend: send } as unknown as DevToolsSession;
  let tellOfNext: (() => Promise<void>) | undefined;
  const expectPage: GuestRequests['expect'] = (_url, onAnswer) => (tellOfNext = onAnswer);
  const questions = new GuestQuestions({} as Dialogs, {} as BrowserWindow, async () => ({ isUnexpected: false }));
  questions.begin(session);
  if (isThere) await delay(SILENCE_MS + 100).then(finishWork);
  const requests = { expect: expectPage, isExpecting: false } as GuestRequests;
  void questions.leave(session, requests, 'http://next.example/', async () => {});
  await vi.waitFor(() => expect(tellOfNext).toBeDefined());
  // What begin and leave have sent so far does not count.
  send.mockClear();
  // For the silent page this is not awaited: the first command goes out at once, and later rounds
  // would add more.
  const isTold = tellOfNext?.();
  if (isThere) await isTold;
  expect(send).toHaveBeenCalledTimes(isThere ? 0 : 1);
});

test.each([
  ['is left meanwhile harms no script of the next one', new Error('Not attached to an active page'), false],
  ['stays goes on without the script that asks', undefined, true],
])('a page that is silenced and %s', async (_, refusal, isEnded) => {
  const send = vi.fn((_method: string) => (refusal ? Promise.reject(refusal) : Promise.resolve()));
  const trySend = vi.fn((_method: string) => Promise.resolve());
  const session = { send, trySend } as unknown as DevToolsSession;
  // An alert has one answer, index 0, so 1 is the place of "No more messages".
  const dialogs = { prompt: async () => ({ button: 1 }) } as unknown as Dialogs;
  const questions = new GuestQuestions(dialogs, {} as BrowserWindow, async () => ({ isUnexpected: false }));
  // A page that is not shown would wait for its turn, and the answer would never come.
  questions.setShown(true);
  const alert = { type: 'alert', message: 'Again!', url: 'http://site.example/' };
  await questions.answer(session, alert as Protocol.Page.JavascriptDialogOpeningEvent);
  // For an alert, answer returns before the person has replied. This settles only after the script
  // was ended or spared.
  await questions.answered;
  expect(trySend.mock.calls.flat().includes('Runtime.terminateExecution')).toBe(isEnded);
});
