import { QueryClient } from '@tanstack/react-query';
import { createInMemoryTransport } from '@vorn/kernel';
import { KernelProvider } from '@vorn/kernel/react';
import { createRendererKernel } from '@vorn/kernel/window';
import { markdownComponents } from '@vorn/ui';
import { createElement } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { createFileLinkMarkdown } from './createFileLinkMarkdown';
import { FileExistenceBatcher } from './existence';

test('code that names a file becomes its link, also in a view that hands on nothing but attributes', async () => {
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
  const screen = await render(<KernelProvider kernel={kernel}>{createElement(code, marked)}</KernelProvider>);
  await expect.element(screen.getByRole('link', { name: 'a.ts' })).toHaveTextContent('L7');
});
