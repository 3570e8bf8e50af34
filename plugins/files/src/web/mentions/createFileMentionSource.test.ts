/*
 * Checks that the mention search drops its list of files once the watcher reports a new one. The
 * fakes share `paths`, `onAsked` and `tell`, which the test changes between searches. The listener
 * that the source registers ends up in `tell`, so the test can play the watcher.
 */
import { QueryClient } from '@tanstack/react-query';
import { type FileChange, fileWatcherObject } from '@vorn/plugin-work-sessions/contracts';
import { expect, test } from 'vitest';
import { createFileMentionSource } from './createFileMentionSource';

test('a file that came or went is in the next list, or no more', async () => {
  let paths = ['old.ts'];
  let onAsked = () => {};
  let tell = (_batch: { root: string; changes: FileChange[] }) => {};
  const watcher = { on: (_event: string, listener: typeof tell) => void (tell = listener) };
  const listFiles = async () => {
    onAsked();
    return { paths, truncated: false };
  };
  const documents = { methods: { listFiles } };
  const sdk = {
    onDispose: () => {},
    domainObjects: {
      get: () => documents,
      track: ({ id }: { id: string }, { added }: { added: (handle: unknown) => void }) =>
        id === fileWatcherObject.id && added(watcher),
    },
  };
  const source = createFileMentionSource({ sdk: sdk as never, queries: new QueryClient() });
  const place = { workSessionId: 's', workspaceId: null, directory: '/w/app', workspaceFolders: [] };
  const find = async () => {
    const found = await source.search('', { ...place, signal: new AbortController().signal });
    return found.map(({ label }) => label);
  };
  expect(await find()).toEqual(['old.ts']);
  paths = ['new.ts'];
  // Nothing was reported yet, so the known list is still the answer.
  expect(await find()).toEqual(['old.ts']);
  const made = { root: '/w/app', changes: [{ path: '/w/app/new.ts', type: 'create' as const }] };
  tell(made);
  expect(await find()).toEqual(['new.ts']);
  // A build that makes files all the time.
  onAsked = () => void Promise.resolve().then(() => tell(made));
  // From now on each request for the list sets off another report while it runs. When that cancels
  // the fetch, `fetchFileList` calls the query function directly, so the search still gets its
  // files.
  tell(made);
  expect(await find()).toEqual(['new.ts']);
});
