/*
 * Runs handleDownloads against a fake browser and fake dialogs, but with real folders on disk. A
 * test first lets handleDownloads register its listeners, then plays Chromium's part by calling
 * them: an offer starts a download, an end settles it. Questions and cancellations collect in
 * arrays. They arrive asynchronously, so assertions on them often have to poll with vi.waitFor.
 */
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { DevToolsSession } from './browser/DevToolsPipe';
import type { Dialogs, MessageBoxOptions, SaveDialogOptions } from './DesktopShell';
import { handleDownloads } from './downloads';

/**
 * Call it only inside a running test, which onTestFinished needs. A fresh folder matters too:
 * handleDownloads remembers which ones it has cleared, and clears none twice.
 */
function makeFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'downloads-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

/** A browser whose pages offer files, and what was cancelled of them. */
function createBrowser() {
  const listeners = new Map<string, (event: object) => void>();
  const cancelled: string[] = [];
  const browser = {
    on: (name: string, listener: (event: object) => void) => void listeners.set(name, listener),
    send: async () => {},
    // Cancelling is only noted. The download stays open, and isReceiving true, until the test
    // calls `end`.
    async trySend(method: string, { guid }: { guid: string }) {
      if (method === 'Browser.cancelDownload') cancelled.push(guid);
    },
  };
  return {
    browser: browser as unknown as DevToolsSession,
    cancelled,
    // The name doubles as guid, so `cancelled` lists names. Two open downloads of one name would
    // share an entry in `endings`.
    offer: (frameId: string, name: string) =>
      listeners.get('Browser.downloadWillBegin')!({ guid: name, frameId, suggestedFilename: name }),
    end: (guid: string, state = 'canceled') => listeners.get('Browser.downloadProgress')!({ guid, state }),
  };
}

test('files are asked about one after the other, and a page of which one is refused is not listened to', async () => {
  // 'three' is judged 0 ms after 'two' is refused, within QUIET_MS. On a real clock a slow run
  // could pass that second, and 'three' would be asked about.
  const folder = makeFolder();
  // However long the test takes, all of this happens at once.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now());
  onTestFinished(() => clock.mockRestore());
  const { browser, cancelled, offer, end } = createBrowser();
  const questions: { name: string; answer: (path?: string) => void }[] = [];
  // A question stays open until the test calls its `answer`, which shows that no other is put
  // meanwhile.
  const save = ({ defaultPath = '' }: SaveDialogOptions) =>
    new Promise<string | undefined>((answer) => questions.push({ name: basename(defaultPath), answer }));
  const dialogs = { save } as unknown as Dialogs;
  const uses = new Map<string, number>();
  const lastUse = (frameId: string) => uses.get(frameId) ?? 0;
  const isReceiving = await handleDownloads(browser, { folder, dialogs, lastUse, onError() {} });

  for (const name of ['one', 'two', 'three']) offer('pest', name);
  offer('other', 'four');
  await vi.waitFor(() => expect(questions.map(({ name }) => name)).toEqual(['one']));
  questions[0]!.answer(join(folder, 'kept'));
  await vi.waitFor(() => expect(questions.map(({ name }) => name)).toEqual(['one', 'two']));
  questions[1]!.answer();
  // 'three' is skipped, but 'four' is asked about: refusals count per frame.
  await vi.waitFor(() => expect(questions.map(({ name }) => name)).toEqual(['one', 'two', 'four']));
  expect(cancelled).toEqual(['two', 'three']);

  questions[2]!.answer();
  // The person goes on in another page, and only then clicks on a link of this one.
  uses.set('other', Date.now() + 1);
  offer('pest', 'unasked');
  await vi.waitFor(() => expect(cancelled).toContain('unasked'));
  // Only a use later than the refusal lifts it, and the clock stands still, hence the 1 ms.
  uses.set('pest', Date.now() + 1);
  offer('pest', 'five');
  await vi.waitFor(() => expect(questions.at(-1)?.name).toBe('five'));
  questions[3]!.answer();
  for (const guid of ['one', 'two', 'three', 'four', 'unasked', 'five']) {
    expect(isReceiving()).toBe(true);
    end(guid);
  }
  // An entry goes in a promise callback, so none disappears while the loop above runs.
  await vi.waitFor(() => expect(isReceiving()).toBe(false));
});

test('who is offered more files than can wait learns how many are missing', async () => {
  const { browser, cancelled, offer } = createBrowser();
  const saved: string[] = [];
  const told: string[] = [];
  const dialogs = {
    // `push` returns the new length, so this accepts the proposed path. No download ends here, so
    // nothing is moved to it.
    save: async ({ defaultPath = '' }: SaveDialogOptions) => saved[saved.push(defaultPath) - 1],
    message: async ({ message }: MessageBoxOptions) => told.push(message),
  } as unknown as Dialogs;
  await handleDownloads(browser, { folder: makeFolder(), dialogs, onError() {} });
  // Without an await no waiting place frees up: 100 files fill the queue, the 101st queues one
  // message, and the next two raise its count to 3.
  for (let number = 1; number <= 103; number++) offer('album', `${number}.jpg`);
  await vi.waitFor(() => expect(told).toEqual(['3 more files were not saved.']));
  expect(saved).toHaveLength(100);
  expect(cancelled).toEqual(['101.jpg', '102.jpg', '103.jpg']);
});

test('a file that breaks off is not missed in silence, and one that its place does not take gets another', async () => {
  const folder = makeFolder();
  const { browser, offer, end } = createBrowser();
  // The second place lies in a folder that does not exist, so renaming and copying both fail and
  // the third is asked for.
  const places = [join(folder, 'broken'), join(folder, 'none', 'whole'), join(folder, 'taken')];
  const told: string[] = [];
  const names: string[] = [];
  const dialogs = {
    save: async ({ defaultPath = '' }: SaveDialogOptions) => (names.push(basename(defaultPath)), places.shift()),
    message: async ({ message, detail }: MessageBoxOptions) => told.push(`${message} ${detail}`),
  } as unknown as Dialogs;
  await handleDownloads(browser, { folder: join(folder, 'received'), dialogs, onError() {} });
  offer('page', 'broken');
  end('broken');
  await vi.waitFor(() =>
    expect(told).toEqual(['"broken" could not be saved. The connection broke off. Download it again.']),
  );

  // Received files lie under their guid, here the name.
  writeFileSync(join(folder, 'received', 'whole'), 'all of it');
  offer('page', 'whole');
  end('whole', 'completed');
  await vi.waitFor(() => expect(readdirSync(folder)).toContain('taken'));
  expect(told[1]).toBe('"whole" could not be saved. ENOENT: no such file or directory.');

  // 125 times two bytes plus four for the ending make 254; one more letter would exceed 255.
  offer('page', `${'ä'.repeat(300)}.tar`);
  await vi.waitFor(() => expect(names.at(-1)).toBe(`${'ä'.repeat(125)}.tar`));
});

test('what an earlier run had half received goes, but nothing else, and nothing while the browser starts anew', async () => {
  const folder = makeFolder();
  const browser = { on: () => {}, send: async () => {} } as unknown as DevToolsSession;
  const guid = '49e782e6-99b8-469f-8595-cea0e9f38702';
  const start = async (...files: string[]) => {
    for (const file of files) writeFileSync(join(folder, file), '');
    await handleDownloads(browser, { folder, dialogs: {} as Dialogs, onError() {} });
    return readdirSync(folder);
  };
  expect(await start(guid, `${guid}.crdownload`, 'photo.jpg')).toEqual(['photo.jpg']);
  // The second start finds the folder already cleared in this process, so the same guid survives.
  expect(await start(guid)).toEqual([guid, 'photo.jpg']);
});
