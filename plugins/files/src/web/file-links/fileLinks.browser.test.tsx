/*
 * Draws file links in a real browser and checks what a reader sees of them and can do with them.
 * One helper draws a single marked piece of code inside a paragraph. The other draws Markdown with
 * the files extension over two joined kernels, where the main one answers for the documents and
 * the renderer one draws. The tests then look at names, line numbers, line breaks, and the paths
 * that are copied.
 */
import { QueryClient } from '@tanstack/react-query';
import { buildRegistrations, createInMemoryTransport, definePlugin, type PluginSdk } from '@vorn/kernel';
import { KernelProvider } from '@vorn/kernel/react';
import { createJoinedKernels } from '@vorn/kernel/testing';
import { createRendererKernel } from '@vorn/kernel/window';
import { workSessionsPlugin } from '@vorn/plugin-work-sessions/contracts';
import { markdownComponents } from '@vorn/ui';
import { MarkdownView } from '@vorn/ui/markdown';
import '@vorn/ui/styles.css';
import { createElement } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { documentsObject, filesPlugin } from '../../contracts';
import { createFileLinkMarkdown, createFileLinksExtension } from './createFileLinkMarkdown';
import { FileExistenceBatcher } from './existence';

/** Code that names a file, as the view of a reply draws it. */
async function renderCode(before = '', after = '') {
  const transport = createInMemoryTransport();
  const windowId = 'w';
  const connected = transport.connectRenderer(windowId);
  const kernel = createRendererKernel({ windowId, platform: 'linux', transport: connected, registrations: [] });
  // Every path asked for comes back as existing, so the guess in the mark below can become a link.
  const existence = new FileExistenceBatcher(async ({ relativePaths }) => ({ paths: relativePaths }));
  const services = { sdk: {} as never, queries: new QueryClient(), existence, workSessionId: 's' };
  const extension = createFileLinkMarkdown({ folders: [{ path: '/w', isPrimary: true }] }, services);
  const code = extension.decorateComponents?.(markdownComponents)?.code as 'code';
  const target = { workspaceDirectory: '/w', relativePath: 'src/a.ts', line: 7 };
  // The mark goes in as a JSON string under the attribute name, which is the form that
  // `readFileMark` parses.
  const marked = { 'data-file-mark': JSON.stringify({ target, isGuess: true }), children: 'src/a.ts:7' };
  const screen = await render(
    <KernelProvider kernel={kernel}>
      <p>
        {before}
        {createElement(code, marked)}
        {after}
      </p>
    </KernelProvider>,
  );
  const link = screen.getByRole('link', { name: 'a.ts' });
  // A guess becomes a link only after the batcher has answered, so the element is awaited before
  // it is handed out.
  await expect.element(link).toBeVisible();
  return link.element();
}

test('code that names a file becomes its link, also in a view that hands on nothing but attributes', async () => {
  expect(await renderCode()).toHaveTextContent('L7');
});

test('the signs around the name of a file stay on its line', async () => {
  const link = await renderCode('Look at this (', '), and at that.');
  const paragraph = link.closest('p')!;
  // Each range covers one character next to the link: the last one of the text before it, "(" at
  // index 13 of 14 characters, and the first one of the text after it, ")" at index 0.
  const signs = [paragraph.firstChild!, paragraph.lastChild!].map((text, index) => {
    const sign = document.createRange();
    const place = index === 0 ? text.textContent!.length - 1 : 0;
    sign.setStart(text, place);
    sign.setEnd(text, place + 1);
    return sign;
  });
  const apart = [];
  // The paragraph gets every width from 120 to 299 pixels, so that the line breaks fall in many
  // places around the link.
  for (let width = 120; width < 300; width++) {
    paragraph.style.width = `${width}px`;
    const { top, bottom } = link.getBoundingClientRect();
    // A sign counts as beside the link when their heights overlap. The comparisons are strict, so
    // a sign whose box merely touches the edge of the link's box is on another line.
    const isBeside = (sign: Range) =>
      sign.getBoundingClientRect().top < bottom && sign.getBoundingClientRect().bottom > top;
    if (!signs.every(isBeside)) apart.push(width);
  }
  // Comparing the list of widths, not a flag, makes a failure show at which widths a sign was torn
  // off.
  expect(apart).toEqual([]);
});

/** A reply about a folder that holds nothing but `app/lib/a.ts`. */
async function renderReply(text: string) {
  const plugins = [workSessionsPlugin, filesPlugin];
  // It is a spy, so that a test can count how often the list was asked for.
  const listFiles = vi.fn(async () => ({ paths: ['app/lib/a.ts'], truncated: false }));
  const files = definePlugin({
    register: (sdk) =>
      void sdk.domainObjects.provide(documentsObject, () => ({
        initialState: {},
        methods: {
          listFiles,
          // No path exists as it is written, so `lib/a.ts` can't be confirmed here and has to be
          // found as the end of `app/lib/a.ts`.
          existingPaths: () => ({ paths: [] }),
          resolveFileLink: ({ relativePath }: { relativePath: string }) =>
            relativePath === 'lib/a.ts'
              ? { kind: 'matches', paths: ['app/lib/a.ts'], truncated: false }
              : { kind: 'none', paths: [], truncated: false },
        } as never,
      })),
  });
  const { main, transport } = createJoinedKernels([], {
    registrations: buildRegistrations({ 'vorn.files': files }, plugins),
  });
  // The main kernel is activated before the renderer connects, so that the documents object is
  // there when the links ask for it.
  await main.activate();
  let sdk: PluginSdk | undefined;
  const copied: unknown[] = [];
  const kernel = createRendererKernel({
    windowId: 'main',
    platform: 'linux',
    transport: transport.connectRenderer('main'),
    registrations: buildRegistrations(
      {
        'vorn.files': definePlugin({ register: (own) => void (sdk = own) }),
        'vorn.work-sessions': definePlugin({
          // This stands in for the real copy action and notes the id of the first resource instead
          // of writing to the clipboard.
          register: (own) =>
            void own.extensions.implement(workSessionsPlugin.resourceActions['copy-path'], {
              run: ({ resources }) => void copied.push(resources[0]?.ref.id),
            }),
        }),
      },
      plugins,
    ),
  });
  await kernel.activate();
  const context = { workSessionId: 's', workspaceFolders: [{ path: '/w', isPrimary: true }] };
  // `sdk` is set when the plugin registers, so the extension can be made only after the renderer
  // kernel is activated.
  const extension = createFileLinksExtension({ sdk: sdk!, queries: new QueryClient() })(context)!;
  await render(
    <KernelProvider kernel={kernel}>
      <MarkdownView text={text} extensions={[extension]} />
    </KernelProvider>,
  );
  return { listFiles, copied };
}

test('code that names the end of a path becomes a link, and one list of the files does for a whole reply', async () => {
  const { listFiles } = await renderReply('`lib/a.ts:2`, `lib/b.ts:2`, and `lib/c.ts`');
  // The locator has to match a single element, so this also checks that `lib/b.ts:2` and
  // `lib/c.ts` have not become links.
  await expect.element(page.getByRole('link')).toHaveTextContent('a.ts · L2');
  expect(listFiles).toHaveBeenCalledOnce();
});

test('the path that is copied is that of the file to which the link leads, or the own one of a link that leads nowhere', async () => {
  const { copied } = await renderReply('[one](lib/a.ts "What it is") and [none](lib/b.ts)');
  // Waiting for the title and the name makes sure that the link is drawn before the clicks begin.
  await expect.element(page.getByTitle('What it is')).toHaveTextContent('a.ts');
  for (const name of ['a.ts', 'b.ts']) {
    await page.getByRole('link', { name }).click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Copy path' }).click();
  }
  // `lib/a.ts` is found at `app/lib/a.ts`, and that path is copied. Nothing matches `lib/b.ts`, so
  // it keeps the path it was written with, counted from `/w`.
  await vi.waitFor(() => expect(copied).toEqual(['/w/app/lib/a.ts', '/w/lib/b.ts']));
});
