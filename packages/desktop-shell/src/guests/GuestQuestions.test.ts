import { setTimeout as delay } from 'node:timers/promises';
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
  send.mockClear();
  const isTold = tellOfNext?.();
  if (isThere) await isTold;
  expect(send).toHaveBeenCalledTimes(isThere ? 0 : 1);
});
