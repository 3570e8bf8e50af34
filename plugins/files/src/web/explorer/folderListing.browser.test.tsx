/*
 * Renders useFolderListing in small components, with a hand-made sdk in the services context, and
 * watches what it lists. The tests cover a folder that is listed only once it is open, git marks
 * that change after a watch event, and a new listing when the window is used again. Each test has
 * its own QueryClient, so no cached answer passes from one to the next.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { kernelSystemObject, type PluginSdk } from '@vorn/kernel';
import { useEffect } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { documentsObject } from '../../contracts';
import { type FilesServices, FilesServicesContext } from '../services';
import { ExplorerTree } from './ExplorerTree';
import { useFolderListing } from './useFolderListing';

test('a search leaves an open folder filled that is listed by itself', async () => {
  // The first answer is for the workspace folder and names far/ as unread; the second is what lies
  // in far/, relative to it, so a.ts has to appear in the tree as far/a.ts.
  const lists = [
    { paths: ['docs/', 'docs/b.md', 'far/'], links: [], unread: ['far/'], truncated: true },
    { paths: ['a.ts'], links: [], unread: [], truncated: false },
  ];
  const methods = {
    list: async ({ relativePath }: { relativePath?: string }) => lists[relativePath === 'far/' ? 1 : 0],
    gitStatus: async () => null,
  };
  const services = {
    sdk: {
      domainObjects: {
        // Other objects are missing here, and track hands over none, so no event can start a new
        // listing in this test.
        get: ({ id }: { id: string }) => (id === documentsObject.id ? { methods } : undefined),
        track: () => () => {},
      },
    } as unknown as PluginSdk,
    queries: new QueryClient(),
  } as FilesServices;
  const tree = new ExplorerTree();
  const Listing = () => {
    const paths = useFolderListing('/app', tree).list.data?.paths;
    // Feeds the listing back into the tree as the explorer does, since the hook only returns the
    // paths.
    useEffect(() => tree.show(paths ?? []), [paths]);
    return paths?.length;
  };
  const { model } = tree;
  const rows = () => model.getVisibleRows(0, model.getVisibleCount()).map(({ path }) => path);
  const { getByText } = await render(
    <QueryClientProvider client={services.queries}>
      <FilesServicesContext value={services}>
        <Listing />
      </FilesServicesContext>
    </QueryClientProvider>,
  );
  // The 3 is the number of paths in the first answer. Waiting for it makes sure that far/ is in
  // the model before it is expanded.
  await getByText('3').findElement();
  model.focusPath('far/');
  const folder = model.getItem('far/');
  if (folder && 'expand' in folder) folder.expand();
  // The row docs/b.md is absent because docs/ is still closed.
  await vi.waitFor(() => expect(rows()).toEqual(['docs/', 'far/', 'far/a.ts']));
  model.setSearch('b.md');
  // The search hides far/, which does not match. If that counted as closing it, its files would
  // drop out of the listing and be missing when the search ends.
  expect(tree.openLinks).toEqual(['far/']);
  model.setSearch(null);
  expect(tree.openLinks).toEqual(['far/']);
  expect(rows()).toEqual(['docs/', 'far/', 'far/a.ts']);
});

test('a commit in a worktree clears the marks of its files', async () => {
  let entries = [{ path: 'a.ts', status: 'modified' }];
  const methods = {
    list: async () => ({ paths: ['a.ts'], links: [], unread: [], truncated: false }),
    gitStatus: async () => ({ entries }),
  };
  let announce: (event: object) => void = () => {};
  // Keeps the listener in announce, so that the test can send a watch event itself.
  const watcher = { on: (_event: string, listener: typeof announce) => void (announce = listener) };
  const services = {
    sdk: {
      domainObjects: {
        get: () => ({ methods }),
        // The comma expression hands over the watcher at once and returns a function that ends the
        // tracking.
        track: (_object: unknown, { added }: { added: (object: typeof watcher) => void }) => (added(watcher), () => {}),
      },
    } as unknown as PluginSdk,
    queries: new QueryClient(),
  } as FilesServices;
  const tree = new ExplorerTree();
  const Marks = () => <p>{useFolderListing('/app/.vorn/worktrees/one', tree).status.data?.entries.length} changed</p>;
  const { getByText } = await render(
    <QueryClientProvider client={services.queries}>
      <FilesServicesContext value={services}>
        <Marks />
      </FilesServicesContext>
    </QueryClientProvider>,
  );
  await getByText('1 changed').findElement();
  // Git's answer changes first, because gitStatus reads this variable when the event makes the
  // hook ask again.
  entries = [];
  // A worktree's index lies in the .git folder of the main repository, so the event has /app as
  // its root and a path outside the listed folder. The hook has to link it to the worktree “one”
  // nonetheless.
  announce({ root: '/app', changes: [{ path: '/app/.git/worktrees/one/index', type: 'update' }] });
  await getByText('0 changed').findElement();
});

test('who comes back to the window sees the files that others made on a network drive', async () => {
  let paths = ['a.ts'];
  const methods = {
    list: async () => ({ paths, links: [], unread: [], truncated: false }),
    gitStatus: async () => null,
  };
  let comeBack = () => {};
  const track = ({ id }: { id: string }, { added }: { added: (object: object) => void }) => {
    // Only the system object is handed over, so the listener kept in comeBack is one for its
    // events, and no file watcher can announce b.ts.
    if (id === kernelSystemObject.id) added({ on: (_: string, listener: () => void) => (comeBack = listener) });
    return () => {};
  };
  const services = {
    sdk: { domainObjects: { get: () => ({ methods }), track } } as unknown as PluginSdk,
    queries: new QueryClient(),
  } as FilesServices;
  const tree = new ExplorerTree();
  const Paths = () => useFolderListing('/app', tree).list.data?.paths.join(' and ');
  const { getByText } = await render(
    <QueryClientProvider client={services.queries}>
      <FilesServicesContext value={services}>
        <Paths />
      </FilesServicesContext>
    </QueryClientProvider>,
  );
  await getByText('a.ts').findElement();
  // Nothing reports the new file; it shows up only if coming back makes the hook list again.
  paths = ['a.ts', 'b.ts'];
  comeBack();
  await getByText('a.ts and b.ts').findElement();
});
