/*
 * Checks that the notice about unsaved changes appears only for a file that is dirty in another
 * session. A main kernel provides sessions and open files with fixed states, a renderer kernel
 * joined to it reads them, and three notices are rendered side by side, of which exactly one may
 * show words.
 */
import { KernelProvider } from '@vorn/kernel/react';
import { createJoinedKernels, register, type TestPlugin } from '@vorn/kernel/testing';
import { createRendererKernel } from '@vorn/kernel/window';
import { type WorkSession, workSessionsObject, workSessionsPlugin } from '@vorn/plugin-work-sessions/contracts';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { filesPlugin, openFilesObject } from '../../contracts';
import { UnsavedElsewhere } from './UnsavedElsewhere';

/**
 * Drops what a plugin requires and contributes but keeps its definitions, so that these two can
 * run without the plugins that they otherwise build on.
 */
const alone = ({ manifest, definitions }: typeof filesPlugin | typeof workSessionsPlugin) => ({
  manifest: { ...manifest, requires: {}, contributes: {} },
  definitions,
});

const session: WorkSession = {
  id: 's',
  title: '',
  titleSource: 'user',
  pinned: false,
  archived: false,
  archiveChangedAt: 0,
  workspaceId: 'w',
  branch: null,
  directory: '/app',
  chatIds: [],
  createdAt: 0,
  updatedAt: 0,
};

test('who opens a file reads in which other session it has unsaved changes', async () => {
  const document = { paneId: 'p', dirty: true, saving: false, windowId: '' };
  // Session one has unsaved changes in a.txt. Session two has b.txt open with nothing unsaved.
  const documents = [
    { ...document, workSessionId: 'one', path: '/app/a.txt' },
    { ...document, workSessionId: 'two', path: '/app/b.txt', dirty: false },
  ];
  const workSessions = ['one', 'two'].map((id) => ({ ...session, id, title: `Session ${id}` }));
  const plugins: TestPlugin[] = [
    {
      ...alone(workSessionsPlugin),
      // The component reads only state, so the methods stay empty and the cast passes over the
      // rest of the type.
      main: ({ domainObjects }) =>
        void domainObjects.provide(
          workSessionsObject,
          () => ({ initialState: { workSessions }, methods: {} }) as never,
        ),
    },
    {
      ...alone(filesPlugin),
      main: ({ domainObjects }) =>
        void domainObjects.provide(openFilesObject, () => ({ initialState: { documents }, methods: {} }) as never),
    },
  ];
  const { main, transport } = createJoinedKernels(plugins);
  await main.activate();
  const kernel = createRendererKernel({
    windowId: 'w',
    platform: 'linux',
    transport: transport.connectRenderer('w'),
    registrations: register(plugins, 'web'),
  });
  await kernel.activate();
  // The first place finds a.txt dirty in session one and shows the notice. The second is session
  // one itself, whose own changes do not count. The third finds b.txt in session two, but not
  // dirty.
  const places = [
    ['two', '/app/a.txt'],
    ['one', '/app/a.txt'],
    ['one', '/app/b.txt'],
  ] as const;
  await render(
    <KernelProvider kernel={kernel} as="vorn.files">
      {places.map(([workSessionId, path]) => (
        <UnsavedElsewhere key={workSessionId + path} {...{ workSessionId, path }} />
      ))}
    </KernelProvider>,
  );
  await expect
    .element(page.getByRole('note'))
    .toHaveTextContent('This file has unsaved changes in the session “Session one”.');
});
