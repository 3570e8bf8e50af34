/*
 * Runs the panes provider inside joined test kernels, with storage in memory. One test makes
 * writes fail, to show that switching tabs survives this while closing a pane does not. The other
 * opens files on behalf of different windows and checks which window is asked to come forward and
 * which pane ends up active.
 */
import { buildRegistrations, definePlugin, kernelWindowsObject, type PluginManifestInput } from '@vorn/kernel';
import { createJoinedKernels, memoryStorage } from '@vorn/kernel/testing';
import { corePlugin } from '@vorn/plugin-core/contracts';
import { shellPlugin } from '@vorn/plugin-shell/contracts';
import { expect, test } from 'vitest';
import { EMPTY_SESSION_PANES, fileType, PANE_WINDOW_VIEW, panesObject, workSessionsPlugin } from '../../contracts';
import { providePanes } from './providePanes';

/**
 * A plugin that contributes only an opener, so that openObject finds a pane kind for files.
 */
const files: PluginManifestInput = {
  manifestVersion: 1,
  id: 'a.files',
  displayName: 'Files',
  version: '1.0.0',
  contributes: {
    extensions: { 'vorn.work-sessions/opener': [{ id: 'file', match: { type: fileType.id }, pane: 'a.files/file' }] },
  },
};

const filePane = (id: string) => ({
  id,
  kind: 'a.files/file',
  title: id,
  ordinal: 1,
  metadata: {},
  object: { type: fileType.id, id: `/${id}` },
});

test('a full disk keeps nobody from another tab, which is kept once there is room', async () => {
  const panes = [filePane('one'), filePane('other')];
  const storage = memoryStorage({ panes: { byWorkSession: { s: { ...EMPTY_SESSION_PANES, panes } } } });
  let isFull = true;
  const hostServices = () => ({
    storage: {
      ...storage,
      // Wraps the real store so that set throws while isFull holds; everything else passes
      // through. The flag is read at each write, which lets the test make room halfway.
      kv: <T extends object>(options: { namespace?: string; defaults: T }) => {
        const store = storage.kv(options);
        const set: typeof store.set = (change) => {
          if (isFull) throw new Error('The disk is full.');
          return store.set(change);
        };
        return { ...store, set };
      },
    },
  });
  const { main } = createJoinedKernels([], {
    hostServices,
    registrations: buildRegistrations({ 'vorn.work-sessions': definePlugin({ register: providePanes }) }, [
      corePlugin,
      shellPlugin,
      workSessionsPlugin,
    ]),
  });
  await main.activate();
  const { getState, methods } = main.kernelSdk.domainObjects.get(panesObject)!;
  await methods.activate({ workSessionId: 's', paneId: 'other' });
  // The write failed, yet the call resolved and the state has the new tab.
  expect(getState().byWorkSession['s']?.activePaneId).toBe('other');
  // Closing has to be stored, so here the error reaches the caller.
  await expect(methods.close({ workSessionId: 's', paneId: 'one' })).rejects.toThrow('The disk is full.');
  isFull = false;
  // The pane must still be there after the failed attempt: for an unknown pane, close saves
  // nothing. This write takes the whole entry along, including the tab chosen while the disk was
  // full.
  await methods.close({ workSessionId: 's', paneId: 'one' });
  expect(storage.saved['panes']).toMatchObject({ byWorkSession: { s: { activePaneId: 'other' } } });
});

// Columns: the calling window, the file to open, what the windows are asked to do, and the pane
// that is active afterwards. w1 shows 'in-window' and w2 shows 'other', so opening 'in-window'
// from w2 focuses w1 and leaves 'docked' active. 'new' has no window and becomes active itself.
test.each([
  ['main', 'in-window', ['focus w1'], 'docked'],
  ['main', 'new', [], 'new'],
  ['w1', 'in-window', [], 'docked'],
  ['w1', 'new', ['main window'], 'new'],
  ['w2', 'in-window', ['focus w1'], 'docked'],
  // The agent's tools: the person may be writing.
  [undefined, 'in-window', [], 'in-window'],
])('who opens a file in the window "%s" has the one that shows "%s" in front', async (from, file, calls, active) => {
  // Both are in the session from the start, so opening one of their files finds the pane again;
  // only 'new' makes another.
  const panes = [filePane('docked'), filePane('in-window')];
  const saved = { byWorkSession: { s: { ...EMPTY_SESSION_PANES, panes, activePaneId: 'docked' } } };
  const { main, transport } = createJoinedKernels([], {
    hostServices: () => ({ storage: memoryStorage({ panes: saved }) }),
    registrations: buildRegistrations({ 'vorn.work-sessions': definePlugin({ register: providePanes }) }, [
      corePlugin,
      shellPlugin,
      workSessionsPlugin,
      { manifest: files, definitions: {} },
    ]),
  });
  const heard: string[] = [];
  const record = { params: {}, focused: false, hidden: false };
  const paneWindow = (paneId: string) =>
    ({ ...record, role: 'secondary', view: PANE_WINDOW_VIEW, params: { workSessionId: 's', paneId } }) as const;
  // Stands in for the kernel's windows with one main window and two pane windows. Focus merely
  // records its call; the provider needs no other method for this.
  main.kernelSdk.domainObjects.provide(kernelWindowsObject, () => ({
    initialState: {
      windows: { main: { ...record, role: 'main' }, w1: paneWindow('in-window'), w2: paneWindow('other') },
    },
    methods: {
      focus: ({ windowId }: { windowId: string }) => void heard.push(`focus ${windowId}`),
    } as never,
  }));
  await main.activate();
  // The 'awaited' event is how a secondary window asks for the main one, so it is recorded in the
  // same list as the focus calls.
  main.kernelSdk.domainObjects.get(panesObject)?.on('awaited', () => void heard.push('main window'));
  const input = { workSessionId: 's', ref: { type: fileType.id, id: `/${file}` } };
  const objects = main.kernelSdk.domainObjects;
  // A direct call carries no window id, as with the agent's tools. The other branch goes through a
  // renderer's connection, which makes the call come from that window.
  if (from === undefined) await objects.get(panesObject)?.methods.openObject(input);
  else {
    const call = { domainId: panesObject.id, method: 'openObject', input, caller: 'kernel' };
    await transport.connectRenderer(from).request('kernel:domain-call', call);
  }
  expect(heard).toEqual(calls);
  const session = objects.get(panesObject)?.getState().byWorkSession['s'];
  // Compares by object and not by pane id, as the id of a new pane is random.
  const shown = session?.panes.find(({ id }) => id === session.activePaneId);
  expect(shown?.object?.id).toBe(`/${active}`);
});
