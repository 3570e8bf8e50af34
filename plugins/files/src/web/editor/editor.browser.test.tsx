import '@vorn/ui/styles.css';
import { createInMemoryTransport } from '@vorn/kernel';
import { KernelProvider } from '@vorn/kernel/react';
import { createRendererKernel } from '@vorn/kernel/window';
import { Activity } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FileDocumentController } from '../document/FileDocumentController';
import { FileEditorView } from './FileEditorView';

test('an editor that slept still has what was typed into it, and typing goes on from there, or at the end after a click below it', async () => {
  const transport = createInMemoryTransport();
  const kernel = createRendererKernel({
    windowId: 'w',
    platform: 'linux',
    transport: transport.connectRenderer('w'),
    registrations: [],
  });
  const controller = new FileDocumentController({
    saves: { last: Promise.resolve() },
    read: async () => ({ kind: 'text', contents: 'old', byteLength: 3, truncated: false, revision: 'r' }),
    write: async () => ({ status: 'saved', revision: 's' }),
    keepText: async () => {},
    changeKeptText: async () => true,
    keptText: async () => null,
  });
  await controller.open({ workspaceDirectory: '/app', relativePath: 'a.txt' });
  let keyboard: { focus(): void } | null = null;
  const editor = (
    <FileEditorView
      paneId="p"
      controller={controller}
      relativePath="a.txt"
      editable
      textKey="a"
      revealLine={undefined}
      revealColumn={undefined}
      revealRequest={undefined}
      keyboardRef={(target) => void (keyboard = target)}
    />
  );
  const show = (mode: 'visible' | 'hidden') => (
    <KernelProvider kernel={kernel}>
      <Activity mode={mode}>
        <div data-testid="pane" style={{ height: 200, display: 'flex' }}>
          {editor}
        </div>
      </Activity>
    </KernelProvider>
  );
  const type = async (letters: string) => {
    await expect.poll(() => keyboard).not.toBeNull();
    keyboard!.focus();
    // The editor takes the keyboard when it is drawn.
    const pane = page.getByTestId('pane').element();
    await expect.poll(() => pane.contains(document.activeElement)).toBe(true);
    await userEvent.keyboard(letters);
  };
  const { rerender } = await render(show('visible'));
  await type('one ');
  await expect.poll(() => controller.getState().draft).toBe('one old');
  await rerender(show('hidden'));
  await rerender(show('visible'));
  await expect.element(page.getByText('one old')).toBeVisible();
  await type('two ');
  await expect.poll(() => controller.getState().draft).toBe('one two old');

  await page.getByTestId('pane').click({ position: { x: 100, y: 180 } });
  await userEvent.keyboard('er');
  await expect.poll(() => controller.getState().draft).toBe('one two older');
});
