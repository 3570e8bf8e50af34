import { type BrowserGuestHandle, type BrowserGuestState, kernelQuitDecision, type PluginSdk } from '@vorn/kernel';
import { createJoinedKernels } from '@vorn/kernel/testing';
import { corePlugin } from '@vorn/plugin-core/contracts';
import { filesPlugin, openFilesObject } from '@vorn/plugin-files/contracts';
import {
  EMPTY_SESSION_PANES,
  findSessionsInUse,
  type Pane,
  panesObject,
  type WorkSession,
  workSessionsPlugin,
} from '@vorn/plugin-work-sessions/contracts';
import { expect, test } from 'vitest';
import { BROWSER_PANE_KIND, browserPlugin, pagesObject } from '../contracts';
import { createBrowserMainPlugin } from './entry';

const address = { workSessionId: 's', paneId: 'p' };

/** The plugin's main part beside a session with one Browser pane, and guests that do what the test says. */
async function start() {
  let pane: Pane = { id: 'p', kind: BROWSER_PANE_KIND, title: 'Browser', metadata: {}, ordinal: 1 };
  let updates = 0;
  let closePane = () => {};
  const providePane = (sdk: PluginSdk) => {
    const stateOf = () => ({ byWorkSession: { s: { ...EMPTY_SESSION_PANES, panes: [pane] } } });
    const provider = sdk.domainObjects.provide(panesObject, () => ({
      initialState: stateOf(),
      methods: {
        update({ workSessionId: _session, paneId: _pane, ...change }: Partial<Pane> & typeof address) {
          updates += 1;
          pane = { ...pane, ...change };
          provider.setState(stateOf());
          return pane;
        },
      } as never,
    }));
    closePane = () => provider.emit('closed', { workSessionId: 's', pane });
  };
  let rename = (_from: string, _to: string) => {};
  const provideOpenFiles = (sdk: PluginSdk) => {
    const provider = sdk.domainObjects.provide(openFilesObject, () => ({
      initialState: { documents: [] },
      methods: {} as never,
    }));
    rename = (from, to) => provider.emit('moved', { workSessionId: 's', from, to });
  };
  const guests = new Map<number, (state: Partial<BrowserGuestState>) => void>();
  const visited: string[] = [];
  const browser = createBrowserMainPlugin({
    browserHost: () => ({
      partition: 'guests',
      initialize: () => {},
      serveLocalFiles: () => {},
      isReceiving: () => visited.includes('a download'),
      rename: (id, url) => void visited.push(`${id} is ${url}`),
      end: (id) => void visited.push(`${id} ended`),
      isOpen: (id) => !visited.includes(`${id} ended`),
      countUnsaved: async () => Number(visited.includes('a form')),
      async attach(webContentsId, onState) {
        const state = { url: '', title: '', faviconUrl: '', loading: false, canGoBack: false, canGoForward: false };
        guests.set(webContentsId, (change) => onState({ ...state, webContentsId, zoomFactor: 1, ...change }));
        const navigate = (url: string) => void visited.push(`${webContentsId} ${url}`);
        // Somebody has written in each of them, and wants to keep it.
        const guest = { webContentsId, navigate, mayClose: async () => false, dispose: () => {} };
        return guest as Partial<BrowserGuestHandle> as BrowserGuestHandle;
      },
    }),
  });
  const { main } = createJoinedKernels([
    corePlugin,
    { ...workSessionsPlugin, main: providePane },
    { ...filesPlugin, main: provideOpenFiles },
    { ...browserPlugin, main: browser.register },
  ]);
  await main.activate();
  const pages = main.sdkFor('vorn.browser').domainObjects.get(pagesObject)!;
  return {
    pages,
    isInUse: () => findSessionsInUse(main.kernelSdk, 0)({ id: 's' } as WorkSession),
    quit: () => main.sdkFor('kernel').extensions.decide(kernelQuitDecision, {}),
    visited,
    rename,
    closePane,
    show: (id: number, state: Partial<BrowserGuestState>) => guests.get(id)?.(state),
    current: () => ({ pane, updates }),
  };
}

test('the latest guest of a pane counts, and only its own view can take it away', async () => {
  const { pages, show, visited } = await start();
  await expect(pages.methods.navigate({ ...address, url: 'a.b' })).rejects.toThrow('Browser tab is not ready.');
  await pages.methods.signIn({ ...address, url: 'https://me:secret@a.b' });
  await pages.methods.attach({ ...address, webContentsId: 7 });
  await pages.methods.attach({ ...address, webContentsId: 9 });
  show(7, { url: 'https://old.example/' });
  await pages.methods.detach({ ...address, webContentsId: 7 });
  expect(pages.lookup('s/p')).toMatchObject({ webContentsId: 9, url: '' });

  await pages.methods.navigate({ ...address, url: 'localhost:3000' });
  await expect(pages.methods.navigate({ ...address, url: 'ftp://a.b' })).rejects.toThrow('Only HTTP and HTTPS');
  expect(visited).toEqual(['7 https://me:secret@a.b/', '9 http://localhost:3000/']);
  expect(await pages.methods.mayClose(address)).toBe(false);
  await pages.methods.detach({ ...address, webContentsId: 9 });
  expect(await pages.methods.mayClose(address)).toBe(true);
  expect(pages.lookup('s/p')).toBeNull();
});

test.each(['a form', 'a download'])('quitting asks while a page has %s that is not finished', async (what) => {
  const { visited, quit } = await start();
  expect(await quit()).toMatchObject({ outcome: 'proceed' });
  visited.push(what);
  expect(await quit()).toMatchObject({ outcome: 'ask' });
});

test('a page ends with its pane, also while it waits for the next window', async () => {
  const { pages, visited, closePane } = await start();
  await pages.methods.attach({ ...address, webContentsId: 7 });
  await pages.methods.detach({ ...address, webContentsId: 7 });
  expect(visited).toEqual([]);
  closePane();
  expect(visited).toEqual(['7 ended']);
});

test('a pane follows its page, and is left alone while the page only loads', async () => {
  const { pages, show, current } = await start();
  await pages.methods.attach({ ...address, webContentsId: 1 });
  expect(current().updates).toBe(0);
  const page = { url: 'vorn-file://local/w/my%20site.html', title: ' My site ', faviconUrl: 'data:image/png;base64,' };
  show(1, page);
  show(1, { ...page, loading: true });
  await expect
    .poll(() => current())
    .toMatchObject({
      updates: 1,
      pane: {
        title: 'My site',
        iconKey: page.faviconUrl,
        object: { type: 'vorn.work-sessions/file', id: '/w/my site.html' },
        metadata: { url: page.url },
      },
    });
  // Without a title or an icon of its own it keeps its name and shows that it is a page.
  show(1, { ...page, title: ' ', faviconUrl: '' });
  await expect.poll(() => current().pane).toMatchObject({ title: 'My site', iconKey: 'globe' });
});

test('a page of the workspace follows its file to another name, whether or not it is open', async () => {
  const { pages, show, current, rename, visited } = await start();
  await pages.methods.attach({ ...address, webContentsId: 1 });
  show(1, { url: 'vorn-file://local/w/site/a.html#end', title: 'A' });
  await expect.poll(() => current().pane.metadata['url']).toContain('a.html');
  rename('/w/sit', '/w/other');
  rename('/w/site', '/w/my site');
  expect(visited).toEqual(['1 is vorn-file://local/w/my%20site/a.html#end']);

  // Another session is shown now, and the page waits with what somebody has written in it.
  await pages.methods.detach({ ...address, webContentsId: 1 });
  rename('/w/my site/a.html', '/w/my site/b.html');
  expect(visited.at(-1)).toBe('1 is vorn-file://local/w/my%20site/b.html#end');
  await expect
    .poll(() => current().pane)
    .toMatchObject({
      object: { id: '/w/my site/b.html' },
      metadata: { url: 'vorn-file://local/w/my%20site/b.html#end' },
    });
});

test('a session is not cleaned up while a page waits in it for what somebody writes there', async () => {
  const { pages, isInUse, visited } = await start();
  expect(isInUse()).toBe(false);
  await pages.methods.attach({ ...address, webContentsId: 7 });
  // Another session is shown now, and the page was kept for the words in it.
  await pages.methods.detach({ ...address, webContentsId: 7 });
  expect(isInUse()).toBe(true);
  visited.push('7 ended');
  expect(isInUse()).toBe(false);
});
