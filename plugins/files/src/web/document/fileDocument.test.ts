/*
 * Checks how a file's text gets through opening, typing, saving, disk changes and the closing of
 * its view, with an in-memory disk in place of the real one. The tests drive a controller through
 * calls such as open, setDraft, save and refresh, then compare its state with the disk and with
 * the kept text. Controllers made on the same storage share both, which is how a test plays the
 * next view of a pane or another window. Order matters throughout: many tests start a save or
 * read, change something before it ends, and only then await it. The last test calls the reducer
 * alone.
 */
import { fileType } from '@vorn/plugin-work-sessions/contracts';
import { afterEach, expect, test, vi } from 'vitest';
import type { FileReadResult, FileWriteResult, UnsavedText } from '../../contracts';
import { targetOfPane } from '../pane/paneLocation';
import { emptyDocument, reduceFileDocument } from './documentState';
import { type DocumentStorage, FileDocumentController } from './FileDocumentController';

// The fake timers of one test would otherwise stay in place for the tests after it.
afterEach(() => void vi.useRealTimers());

const at = (relativePath: string) => ({ workspaceDirectory: '/app', relativePath });

/** A disk with one revision for each text, and what the main process keeps for the pane. */
function createStorage(files: Record<string, string>) {
  // A Map tells a missing file from an empty one: reading compares with undefined, so an empty
  // text is still a file.
  const disk = new Map(Object.entries(files));
  // The text sits in an object so that a test that takes `kept` apart from the storage sees later
  // changes and can put in a text of its own.
  const kept: { text: UnsavedText | null } = { text: null };
  // `saves` is one object for the controllers on this storage, also when the storage is spread
  // into a new one. A test that plays a restarted program has to pass a fresh one.
  const storage: DocumentStorage = {
    saves: { last: Promise.resolve() },
    async read({ relativePath }): Promise<FileReadResult> {
      const contents = disk.get(relativePath);
      if (contents === undefined) throw new Error('File not found.');
      // The revision comes from the contents alone, so 'one' is `r:one` whenever it is written.
      // Putting the same text back also brings back its revision.
      return { kind: 'text', contents, byteLength: contents.length, truncated: false, revision: `r:${contents}` };
    },
    async write({ relativePath, contents, expectedRevision, force }): Promise<FileWriteResult> {
      // A file that was read as `r:one` and then deleted no longer matches that revision, so
      // saving it is a conflict unless forced.
      const now = disk.has(relativePath) ? `r:${disk.get(relativePath)}` : '';
      // Returns before the disk is touched: a conflict leaves the file as it was.
      if (now !== expectedRevision && !force) return { status: 'conflict', diskRevision: now };
      disk.set(relativePath, contents);
      return { status: 'saved', revision: `r:${contents}` };
    },
    keepText: async (text) => void (kept.text = text),
    // Replaces the letters from start up to, but not including, end. With 'typed' kept, start 5,
    // end 5 and insert ' more' give 'typed more'. False means that there was no kept text to
    // change.
    async changeKeptText({ start, end, insert }) {
      if (!kept.text) return false;
      const { contents } = kept.text;
      // Puts a new object in place instead of changing the old one, so a text handed out earlier
      // by `keptText` stays as it was.
      kept.text = { ...kept.text, contents: contents.slice(0, start) + insert + contents.slice(end) };
      return true;
    },
    keptText: async () => kept.text,
  };
  return { disk, kept, storage };
}

test('a save that is asked for during a save waits, and is no conflict with oneself', async () => {
  const { disk, storage } = createStorage({ a: 'one' });
  const controller = new FileDocumentController(storage);
  await controller.open(at('a'));
  // The editor loads its text anew when this value changes. It has to be the same after the saves,
  // or one's own save would reach into the text being typed.
  const { editorRevision } = controller.getState();
  controller.setDraft('two');
  const first = controller.save('two');
  controller.setDraft('three');
  // The first write turns the disk from `r:one` to `r:two`. Were the second sent at once with
  // `r:one`, it would meet `r:two` and be a conflict, so it has to wait for the first answer and
  // expect `r:two`.
  expect(await Promise.all([first, controller.save('three'), controller.save('three')])).toEqual([true, true, true]);
  expect(disk.get('a')).toBe('three');
  expect(controller.getState()).toMatchObject({ conflict: false, saving: false, editorRevision });
  expect(controller.dirty).toBe(false);
});

test('a formatter that is quicker than the end of a save has its text shown', async () => {
  const { disk, storage } = createStorage({ a: 'one' });
  // Taken out before `write` is replaced, or the replacement would call itself without end. This
  // works without `this`, as the fake methods reach the disk through their closure.
  const { write } = storage;
  const controller = new FileDocumentController(storage);
  storage.write = async (file) => {
    const answer = await write(file);
    disk.set('a', 'TWO');
    // The file watcher has told of it.
    await controller.refresh();
    // This answer still says `r:two` while the disk already holds 'TWO'. The refresh came during
    // the save, so its news must not be lost once the save ends.
    return answer;
  };
  await controller.open(at('a'));
  controller.setDraft('two');
  await controller.save('two');
  await vi.waitFor(() => expect(controller.getState()).toMatchObject({ draft: 'TWO', revision: 'r:TWO' }));
});

// Without a file to compare with, a refresh has to try the read again: the message stays while
// that fails and goes with the first read that succeeds.
test('a file that could not be opened is shown once it is there again', async () => {
  const { disk, storage } = createStorage({});
  const controller = new FileDocumentController(storage);
  expect(await controller.open(at('a'))).toBe('failed');
  await controller.refresh();
  expect(controller.getState().error).toBe('File not found.');
  disk.set('a', 'back');
  await controller.refresh();
  expect(controller.getState()).toMatchObject({ error: null, draft: 'back' });
});

// Neither result has a revision, so whether the file stayed the same has to be told from its other
// fields.
test.each<FileReadResult>([
  { kind: 'text', contents: 'Stadt;Preis', byteLength: 11, truncated: false, readOnlyReason: 'encoding' },
  { kind: 'image', mimeType: 'image/png', base64: 'AAAA', byteLength: 3 },
])('a file that can only be read is not shown anew as long as it stays the same ($kind)', async (file) => {
  const { storage } = createStorage({});
  // Each read gives a new object, so comparing results by identity would take the file for changed
  // every time.
  const read = vi.spyOn(storage, 'read').mockImplementation(async () => ({ ...file }));
  const controller = new FileDocumentController(storage);
  await controller.open(at('a'));
  const shown = controller.getState();
  await controller.refresh();
  // `toBe` asks for the very same state object; an equal copy would already count as showing the
  // file anew.
  expect(controller.getState()).toBe(shown);
  read.mockResolvedValue({ ...file, byteLength: 12 });
  await controller.refresh();
  expect(controller.getState().file).toMatchObject({ byteLength: 12 });
});

test('the text of a file that is gone is kept until it is saved, discarded or followed again', async () => {
  const { disk, kept, storage } = createStorage({ a: 'one' });
  const controller = new FileDocumentController(storage);
  await controller.open(at('a'));
  disk.delete('a');
  // Nothing was typed, yet with the file deleted the draft is the last copy of the text, so it has
  // to be handed to the storage.
  controller.setGone(true);
  await vi.waitFor(() => expect(kept.text?.contents).toBe('one'));

  // Another view of the pane, and none of the disk.
  const next = new FileDocumentController(storage);
  // A read would throw here, so 'opened' can only come from the kept text. It counts as dirty
  // although nobody typed, since no file holds it.
  expect(await next.open(at('a'))).toBe('opened');
  expect(next.getState()).toMatchObject({ draft: 'one', gone: true });
  expect(next.dirty).toBe(true);

  disk.set('a', 'two');
  // The file is back with other words. As the kept text was never edited, the disk wins without a
  // conflict and the kept copy is dropped.
  await next.refresh();
  expect(next.getState()).toMatchObject({ draft: 'two', gone: false });
  await vi.waitFor(() => expect(kept.text).toBeNull());

  disk.delete('a');
  next.setGone(true);
  // The fake disk refuses a plain save with the old revision of a deleted file. To get true, the
  // save has to be forced or has to expect the file to be missing.
  expect(await next.save('two')).toBe(true);
  expect(disk.get('a')).toBe('two');
  expect(next.dirty).toBe(false);
});

test('a file that is gone with all others of its workspace is made anew only when asked for', async () => {
  const { disk, storage } = createStorage({ a: 'one' });
  const { write } = storage;
  storage.write = async (save) => {
    const answer = await write(save);
    // A conflict has written nothing, so the size is still the one the save met. The flag sets
    // this case apart from a single deleted file, which the save in the test before makes anew by
    // itself.
    return answer.status === 'conflict' && disk.size === 0 ? { ...answer, isWorkspaceEmpty: true } : answer;
  };
  const controller = new FileDocumentController(storage);
  await controller.open(at('a'));
  controller.setDraft('two');
  disk.delete('a');
  expect(await controller.save('two')).toBe(false);
  expect(disk.size).toBe(0);
  expect(controller.getState()).toMatchObject({ conflict: true, gone: true, draft: 'two' });
  // The disk is back.
  disk.set('a', 'one');
  // The refused save has kept the draft, so asking once more is enough.
  expect(await controller.save('two')).toBe(true);
  expect(disk.get('a')).toBe('two');
});

test('a text that is nowhere else stays in reach when its folder leaves the workspace, and is kept once that is back', async () => {
  const { disk, kept, storage } = createStorage({ 'src/a': 'one' });
  const controller = new FileDocumentController(storage);
  await controller.open(at('src/a'));
  disk.delete('src/a');
  controller.setGone(true);
  await vi.waitFor(() => expect(kept.text?.contents).toBe('one'));

  const pane = { object: { type: fileType.id, id: '/app/src/a' }, metadata: {} };
  // With '/app' no longer in the workspace the pane still yields a file to open, only marked as
  // outside. Without that its kept text could not be reached.
  const { file, isOutside } = targetOfPane(pane, [{ path: '/other', isPrimary: true }]);
  expect(isOutside).toBe(true);
  const next = new FileDocumentController(storage);
  await next.open(file!);
  expect(next.getState().draft).toBe('one');
  // Only the place changes here. The file is still missing, so the refresh after it must not drop
  // the kept text.
  next.relocate(targetOfPane(pane, [{ path: '/app', isPrimary: true }]).file!);
  await next.refresh();
  expect(kept.text?.contents).toBe('one');
  expect(await next.save('one')).toBe(true);
  // The fake disk knows files by relative path alone, so finding the text under 'src/a' shows that
  // the path is counted from '/app' again.
  expect(disk.get('src/a')).toBe('one');
});

test('a text that its own save makes too long to be read stays as it is, also in the next view of its pane', async () => {
  const { disk, storage } = createStorage({ a: 'one' });
  const readWhole = storage.read;
  const limit = 1024 * 1024;
  storage.read = async (file) => {
    const result = await readWhole(file);
    if (result.kind !== 'text' || result.contents.length <= limit) return result;
    // A cut text comes without a revision, so a refresh cannot tell by revision that the disk
    // still holds what was saved.
    const { revision: _revision, ...cut } = result;
    return { ...cut, contents: result.contents.slice(0, limit), truncated: true };
  };
  // One letter over the limit: 1,048,577 are written and a read gives back 1,048,576. Taking that
  // for the new text would lose the last letter.
  const long = 'x'.repeat(limit + 1);
  const controller = new FileDocumentController(storage);
  await controller.open(at('a'));
  controller.setDraft(long);
  await controller.save(long);
  const saved = controller.getState();
  await controller.refresh();
  expect(controller.getState()).toBe(saved);
  const next = new FileDocumentController(storage);
  await next.open(at('a'));
  expect(next.getState()).toMatchObject({ draft: long, revision: saved.revision });
  // A change by someone else alters both the beginning and the length, so now the cut text has to
  // be shown, without a revision.
  disk.set('a', `y${long}`);
  await next.refresh();
  expect(next.getState()).toMatchObject({ revision: null, file: { truncated: true } });
});

test('a save that fails leaves the text, and the next one takes the message away', async () => {
  const { storage } = createStorage({ a: 'one' });
  const controller = new FileDocumentController(storage);
  await controller.open(at('a'));
  controller.setDraft('two');
  // Only the first call rejects; the next one reaches the fake disk again. The count of two below
  // also rules out a hidden second try.
  const write = vi.spyOn(storage, 'write').mockRejectedValueOnce(new Error('No permission to write to this file.'));
  expect(await controller.save('two')).toBe(false);
  // `saveError` is apart from `error`, which tells of a failed read. The text stays on show while
  // the save has failed.
  const failed = { draft: 'two', error: null, saveError: 'No permission to write to this file.', saving: false };
  expect(controller.getState()).toMatchObject(failed);
  expect(await controller.save('two')).toBe(true);
  expect(write).toHaveBeenCalledTimes(2);
  expect(controller.getState().saveError).toBeNull();
});

test('what kept a text from being saved is not said of it once its file was moved', async () => {
  const { storage } = createStorage({ a: 'one' });
  const controller = new FileDocumentController(storage);
  await controller.open(at('a'));
  controller.setDraft('two');
  vi.spyOn(storage, 'write').mockRejectedValueOnce(new Error('The folder of this file is gone.'));
  await controller.save('two');
  expect(controller.getState().saveError).toBe('The folder of this file is gone.');
  // The message was about the old folder, so it goes with the move, while the unsaved draft has to
  // come along.
  controller.relocate({ workspaceDirectory: '/moved', relativePath: 'a' });
  expect(controller.getState()).toMatchObject({ saveError: null, draft: 'two' });
});

test('a program that ends between a save and its answer has no older words for the file afterwards', async () => {
  const { disk, kept, storage } = createStorage({ a: 'one' });
  const { write } = storage;
  // The text reaches the disk, but the answer never comes, as when the program ends in between.
  const killed = vi.fn<typeof write>(async (file) => {
    await write(file);
    return new Promise(() => {});
  });
  const first = new FileDocumentController({ ...storage, write: killed });
  await first.open(at('a'));
  first.setDraft('tw');
  // Hands over what was typed.
  first.dispose();
  await first.resume();
  first.setDraft('two');
  // Not awaited, since this promise cannot settle and the test would hang.
  void first.save('two');
  await vi.waitFor(() => expect(disk.get('a')).toBe('two'));

  // A new program knows of no save under way. With the shared `saves`, the new view could wait for
  // one that never ends.
  const next = new FileDocumentController({ ...storage, saves: { last: Promise.resolve() } });
  await next.open(at('a'));
  expect(next.getState()).toMatchObject({ draft: 'two', revision: 'r:two' });
  // 'tw' was kept before the save. Were it still used, the next view would show it as unsaved text
  // over the newer 'two'.
  expect([next.dirty, kept.text]).toEqual([false, null]);
});

test('the disk is followed only while there is nothing to lose, also when typing begins during the read', async () => {
  const { disk, storage } = createStorage({ a: 'one' });
  const controller = new FileDocumentController(storage);
  await controller.open(at('a'));
  disk.set('a', 'theirs');
  // The read starts while the draft is clean and ends after typing began, so whether there is
  // something to lose has to be asked after the read, not only before.
  const refresh = controller.refresh();
  controller.setDraft('mine');
  await refresh;
  await controller.refresh();
  expect(controller.getState().draft).toBe('mine');
  // The save still expects `r:one` and meets `r:theirs`. Had a refresh taken over the new revision
  // without its text, this save would overwrite the other's words.
  expect(await controller.save('mine')).toBe(false);
  expect(controller.getState().conflict).toBe(true);
  controller.discard();
  await controller.refresh();
  expect(controller.getState()).toMatchObject({ draft: 'theirs', revision: 'r:theirs' });
});

test('the next view of a pane goes on with what was typed, up to the last frame', async () => {
  vi.useFakeTimers();
  const { disk, kept, storage } = createStorage({ a: 'one' });
  const first = new FileDocumentController(storage);
  await first.open(at('a'));
  first.setDraft('typed');
  // Lets one frame of 16 ms pass, after which the typed text has to be with the storage.
  await vi.advanceTimersByTimeAsync(16);
  expect(kept.text).toMatchObject({ path: '/app/a', contents: 'typed', originalContents: 'one', revision: 'r:one' });
  // Each text is reached from the one before, so a wrong offset would show. From 'typed and typed'
  // to 'typed' the same five letters match at the start and at the end, and must not be counted
  // twice. The empty draft is a text to keep, too.
  for (const draft of ['typed and typed', 'typed', '', 'typed more']) {
    first.setDraft(draft);
    await vi.advanceTimersByTimeAsync(16);
    expect(kept.text?.contents).toBe(draft);
  }
  first.setDraft('typed most');
  // No frame passes after the last typing, so disposing has to hand over what is still waiting.
  first.dispose();

  // With the file gone, the next view can have its text only from the kept one.
  disk.delete('a');
  const next = new FileDocumentController(storage);
  expect(await next.open(at('a'))).toBe('opened');
  expect([next.getState().draft, next.dirty]).toEqual(['typed most', true]);
  next.discard();
  expect(kept.text).toBeNull();
});

test.each([
  ['typed before the save', 'two', false],
  ['typed during the save', 'two and more', true],
])('a save that outlives its view leaves the next one the text %s', async (_when, draft, isUnsaved) => {
  const { disk, kept, storage } = createStorage({ a: 'one' });
  const first = new FileDocumentController(storage);
  await first.open(at('a'));
  first.setDraft('two');
  const { write } = storage;
  let finish = () => {};
  // The function given to a promise runs at once, so `finish` already opens the gate when the
  // write below first waits for it.
  const gate = new Promise<void>((resolve) => void (finish = resolve));
  storage.write = async (file) => gate.then(() => write(file));
  const saving = first.save('two');
  // Gives the save a turn to begin with 'two' before the draft changes.
  await Promise.resolve();
  first.setDraft(draft);
  first.dispose();
  const next = new FileDocumentController(storage);
  // Begins while the write is held back and the disk still says 'one'. Awaiting it before `finish`
  // could hang, should opening wait for the save.
  const opening = next.open(at('a'));
  finish();
  await Promise.all([saving, opening]);
  // In both cases the text now rests on `r:two`. With `r:one` the save of 'three' below would be a
  // conflict with the view's own former save.
  expect(next.getState()).toMatchObject({ draft, revision: 'r:two' });
  expect([next.dirty, kept.text !== null]).toEqual([isUnsaved, isUnsaved]);
  next.setDraft('three');
  expect(await next.save('three')).toBe(true);
  expect(disk.get('a')).toBe('three');
});

test('a save that ends after another window went on with the text leaves that text alone', async () => {
  const { kept, storage } = createStorage({ a: 'one' });
  const controller = new FileDocumentController(storage);
  await controller.open(at('a'));
  controller.setDraft('two');
  const saving = controller.save('two');
  controller.dispose();
  const newer = { path: '/app/a', contents: 'newer', originalContents: 'one', revision: 'r:one' };
  // Stands for another window that typed on. The save may clear the kept text only if it is still
  // the one it has saved.
  kept.text = newer;
  await saving;
  expect(kept.text).toEqual(newer);
});

test('a view that slept shows what has become of its file since, on disk and in another window', async () => {
  const { disk, kept, storage } = createStorage({ a: 'one' });
  const controller = new FileDocumentController(storage);
  // The change has to fall between dispose and resume; it runs right after dispose, without a
  // wait.
  const sleepWhile = async (change: () => void) => {
    controller.dispose();
    change();
    await controller.resume();
    return controller.getState();
  };
  await controller.open(at('a'));
  expect(await sleepWhile(() => disk.set('a', 'two'))).toMatchObject({ draft: 'two', revision: 'r:two' });

  controller.setDraft('mine');
  const { reloadVersion } = controller.getState();
  // Relies on dispose having already handed over 'mine', as the spread needs a kept text. The new
  // `reloadVersion` makes the editor load the longer text.
  const taken = await sleepWhile(() => (kept.text = { ...kept.text!, contents: 'mine and more' }));
  expect(taken.draft).toBe('mine and more');
  expect(taken.reloadVersion).not.toBe(reloadVersion);

  // The kept text is gone because another window saved it. The sleeping view must drop its own
  // draft, or it would show finished work as unsaved.
  const saved = await sleepWhile(() => {
    disk.set('a', 'saved elsewhere');
    kept.text = null;
  });
  expect(saved).toMatchObject({ draft: 'saved elsewhere', revision: 'r:saved elsewhere' });
  expect(controller.dirty).toBe(false);
});

test('the answer for a file that was left does not show in the next one', async () => {
  const { storage } = createStorage({ a: 'one', b: 'two' });
  const controller = new FileDocumentController(storage);
  // Not awaited, so that the second open overtakes it. Its late answer must neither show 'one' nor
  // count as a failure.
  const left = controller.open(at('a'));
  expect([await controller.open(at('b')), await left]).toEqual(['opened', 'superseded']);
  expect(controller.getState()).toMatchObject({ selectedPath: 'b', draft: 'two' });
  expect(await controller.open(at('gone'))).toBe('failed');
  // A failed open leaves nothing of 'b' behind: the path is already the new one and the file is
  // null.
  expect(controller.getState()).toMatchObject({ selectedPath: 'gone', file: null, error: 'File not found.' });
});

// Tables and diagrams open rendered, whatever the case of the ending, unless a line is asked for,
// as 'prices.csv' at 7 shows. The name '.csv' has no ending, only a leading dot.
test.each([
  ['notes.md', undefined, false],
  ['flow.mermaid', undefined, true],
  ['prices.CSV', undefined, true],
  ['prices.csv', 7, false],
  ['flow.mmd', 1, false],
  ['.csv', undefined, false],
])('%s at line %s opens rendered: %s', (relativePath, line, rendered) => {
  const opened = reduceFileDocument(emptyDocument, { type: 'open-started', relativePath, line });
  expect(opened.rendered).toBe(rendered);
});
