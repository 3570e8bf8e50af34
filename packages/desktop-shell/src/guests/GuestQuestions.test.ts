import { expect, test, vi } from 'vitest';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import type { Dialogs } from '../DesktopShell';
import type { BrowserWindow } from '../windows/BrowserWindow';
import { GuestQuestions } from './GuestQuestions';
import type { GuestRequests } from './GuestRequests';

test('a page that has said nothing since it began is not waited for once more when the next one is there', async () => {
  const send = vi.fn(() => new Promise(() => {}));
  const session = { send, trySend: send } as unknown as DevToolsSession;
  let tellOfNext: (() => Promise<void>) | undefined;
  const expectPage: GuestRequests['expect'] = (_url, onAnswer) => (tellOfNext = onAnswer);
  const questions = new GuestQuestions({} as Dialogs, {} as BrowserWindow);
  questions.begin(session);
  const requests = { expect: expectPage, isExpecting: false } as GuestRequests;
  void questions.leave(session, requests, 'http://next.example/', async () => {});
  await vi.waitFor(() => expect(tellOfNext).toBeDefined());
  send.mockClear();
  void tellOfNext?.();
  // It ends the page's script at once.
  expect(send).toHaveBeenCalled();
});
