import { QueryClient } from '@tanstack/react-query';
import { createInMemoryTransport } from '@vorn/kernel';
import { KernelProvider } from '@vorn/kernel/react';
import { createRendererKernel } from '@vorn/kernel/window';
import { markdownComponents } from '@vorn/ui';
import '@vorn/ui/styles.css';
import { createElement } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { createFileLinkMarkdown } from './createFileLinkMarkdown';
import { FileExistenceBatcher } from './existence';

/** Code that names a file, as the view of a reply draws it. */
async function renderCode(before = '', after = '') {
  const transport = createInMemoryTransport();
  const windowId = 'w';
  const connected = transport.connectRenderer(windowId);
  const kernel = createRendererKernel({ windowId, platform: 'linux', transport: connected, registrations: [] });
  const existence = new FileExistenceBatcher(async ({ relativePaths }) => ({ paths: relativePaths }));
  const services = { sdk: {} as never, queries: new QueryClient(), existence, workSessionId: 's' };
  const extension = createFileLinkMarkdown({ folders: [{ path: '/w', isPrimary: true }] }, services);
  const code = extension.decorateComponents?.(markdownComponents)?.code as 'code';
  const target = { workspaceDirectory: '/w', relativePath: 'src/a.ts', line: 7 };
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
  await expect.element(link).toBeVisible();
  return link.element();
}

test('code that names a file becomes its link, also in a view that hands on nothing but attributes', async () => {
  expect(await renderCode()).toHaveTextContent('L7');
});

test('the signs around the name of a file stay on its line', async () => {
  const link = await renderCode('Look at this (', '), and at that.');
  const paragraph = link.closest('p')!;
  const signs = [paragraph.firstChild!, paragraph.lastChild!].map((text, index) => {
    const sign = document.createRange();
    const place = index === 0 ? text.textContent!.length - 1 : 0;
    sign.setStart(text, place);
    sign.setEnd(text, place + 1);
    return sign;
  });
  const apart = [];
  for (let width = 120; width < 300; width++) {
    paragraph.style.width = `${width}px`;
    const { top, bottom } = link.getBoundingClientRect();
    const isBeside = (sign: Range) =>
      sign.getBoundingClientRect().top < bottom && sign.getBoundingClientRect().bottom > top;
    if (!signs.every(isBeside)) apart.push(width);
  }
  expect(apart).toEqual([]);
});
