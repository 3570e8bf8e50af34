/*
 * Runs FileView in a real browser against a disk that is a plain object, and checks what becomes
 * of unsaved text when the pane is to show another file. `showUnsaved` renders `a.txt` with a kept
 * draft, lets the test change something, and then renders the same pane for `b.txt`. The tests
 * differ in where the registry says the pane's file lies, in what the disk holds by then and in
 * which dialog button is clicked.
 */
import '@vorn/ui/styles.css';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { createInMemoryTransport, kernelSystemObject, type PluginSdk } from '@vorn/kernel';
import { KernelProvider } from '@vorn/kernel/react';
import { createRendererKernel } from '@vorn/kernel/window';
import { type Pane, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { documentsObject, openFilesObject } from '../../contracts';
import type { DocumentStorage, PaneSaves } from '../document/FileDocumentController';
import { type FilesServices, FilesServicesContext } from '../services';
import { FileView } from './FileView';

/** A pane that showed `a.txt` with an unsaved text, and is to show `b.txt`. */
async function showUnsaved(
  registry: { placeOf: () => string; savesOf?: () => PaneSaves },
  before = async (_disk: Record<string, string>) => {},
) {
  const kernel = createRendererKernel({
    windowId: 'w',
    platform: 'linux',
    transport: createInMemoryTransport().connectRenderer('w'),
    registrations: [],
  });
  const disk: Record<string, string> = { 'a.txt': 'old', 'b.txt': 'other' };
  // The kept text differs from its original, so `a.txt` opens with unsaved changes. Its revision
  // `old` matches the disk, and a save goes through unless a test changes the disk first.
  const kept = { path: '/app/a.txt', contents: 'new', originalContents: 'old', revision: 'old' };
  const objects: Record<string, object> = {
    [workSessionsObject.id]: { lookup: () => ({ workspaceId: null, branch: null, directory: '/app' }) },
    [openFilesObject.id]: {
      methods: { keptText: async () => kept, keepText: async () => {}, changeKeptText: async () => true },
    },
    [documentsObject.id]: {
      methods: {
        // The contents serve as their own revision, so changing an entry of `disk` also changes
        // its revision.
        async read({ relativePath }: { relativePath: string }) {
          const contents = disk[relativePath]!;
          return { kind: 'text', contents, byteLength: contents.length, truncated: false, revision: contents };
        },
        // Refuses a write whose expected revision is not the one on the disk. With `theirs` on the
        // disk and `old` expected, the answer is a conflict, and only `force` gets past it.
        async write({ relativePath, contents, expectedRevision, force }: Parameters<DocumentStorage['write']>[0]) {
          const diskRevision = disk[relativePath];
          if (diskRevision !== expectedRevision && !force) return { status: 'conflict', diskRevision };
          disk[relativePath] = contents;
          return { status: 'saved', revision: contents };
        },
      },
    },
  };
  // Holds the listener that was last put on the kernel's system object. Calling it plays the
  // return to the window.
  let comeBack = () => {};
  // Hands over an object for the system object alone. Its `on` ignores the name of the event, so
  // whichever listener is added last is the one kept.
  const track = ({ id }: { id: string }, { added }: { added: (object: object) => void }) => {
    if (id === kernelSystemObject.id) added({ on: (_: string, listener: () => void) => (comeBack = listener) });
    return () => {};
  };
  const services = {
    sdk: {
      domainObjects: { get: ({ id }: { id: string }) => objects[id], track },
    } as unknown as PluginSdk,
    queries: new QueryClient(),
    registry: {
      // A test's own `savesOf` replaces this one, since `registry` is spread after it.
      savesOf: () => ({ last: Promise.resolve() }),
      register: () => () => {},
      publishPane: () => {},
      ...registry,
    },
    gone: { look: async () => {}, get: () => new Set(), subscribe: () => () => {} },
  } as unknown as FilesServices;
  const show = (relativePath: string) => (
    <KernelProvider kernel={kernel}>
      <QueryClientProvider client={services.queries}>
        <FilesServicesContext value={services}>
          <FileView
            workSessionId="s"
            pane={{ id: 'p', title: '' } as Pane}
            folders={[]}
            target={{
              file: { workspaceDirectory: '/app', relativePath },
              isOutside: false,
              line: undefined,
              column: undefined,
              revealRequest: undefined,
            }}
            keyboardRef={() => {}}
          />
        </FilesServicesContext>
      </QueryClientProvider>
    </KernelProvider>
  );
  const { rerender } = await render(show('a.txt'));
  // The Save button shows that the draft has arrived. Asking for `b.txt` before that would find
  // nothing unsaved and raise no question.
  await page.getByRole('button', { name: 'Save file' }).findElement();
  await before(disk);
  await rerender(show('b.txt'));
  // Wrapped in a function, so that it calls the listener of that moment and not the one known at
  // this line.
  return { disk, comeBack: () => comeBack() };
}

test('who is asked about unsaved changes before the pane shows another file, and saves, has them in the file', async () => {
  const { disk } = await showUnsaved({ placeOf: () => '/app/a.txt' });
  await page.getByRole('alertdialog').getByRole('button', { name: 'Save' }).click();
  await page.getByText('b.txt').findElement();
  expect(disk).toEqual({ 'a.txt': 'new', 'b.txt': 'other' });
});

test('a save that finds the words of somebody else does not put its question over the one that is being answered', async () => {
  // The test keeps this object and swaps its `last` for a promise that it settles by hand. That
  // decides when the first save can go on.
  const saves: PaneSaves = { last: Promise.resolve() };
  let goOn = () => {};
  const { disk } = await showUnsaved({ placeOf: () => '/app/a.txt', savesOf: () => saves }, async (files) => {
    // The disk changes before the save begins, so the save expects `old`, finds `theirs` and ends
    // in a conflict.
    files['a.txt'] = 'theirs';
    saves.last = new Promise<void>((resolve) => (goOn = resolve));
    await page.getByRole('button', { name: 'Save file' }).click();
  });
  const question = page.getByRole('alertdialog', { name: 'Save changes?' });
  await question.findElement();
  // The question about `b.txt` is open by now, and the conflict of the earlier save arrives behind
  // it. The short timeout of the click below fails the test if another dialog covers the button.
  goOn();
  await saves.last;
  await question.getByRole('button', { name: 'Save' }).click({ timeout: 2000 });
  // The Save in the question met the same conflict and wrote nothing. As that save was the answer
  // to the question, Overwrite may now be offered, and it also lets `b.txt` open.
  expect(disk['a.txt']).toBe('theirs');
  await page.getByRole('button', { name: 'Overwrite' }).click();
  await page.getByText('b.txt').findElement();
  expect(disk['a.txt']).toBe('new');
});

test('who comes back to the window sees what a colleague has written on a network drive, which tells nothing of it', async () => {
  const { disk, comeBack } = await showUnsaved({ placeOf: () => '/app/a.txt' });
  await page.getByRole('alertdialog').getByRole('button', { name: 'Discard' }).click();
  await page.getByText('other', { exact: true }).findElement();
  // No file event is sent for this change, so the new text can show up only through `comeBack`.
  disk['b.txt'] = 'theirs';
  comeBack();
  await page.getByText('theirs', { exact: true }).findElement();
});

test('unsaved changes go on with a file that was moved while nobody saw it', async () => {
  // The registry places the pane's file at the very path that is asked for. FileView therefore
  // relocates the document with its draft instead of opening `b.txt`, and has nothing to ask.
  await showUnsaved({ placeOf: () => '/app/b.txt' });
  await page.getByText('b.txt').findElement();
  await page.getByText('new', { exact: true }).findElement();
  expect(page.getByRole('alertdialog').query()).toBeNull();
});
