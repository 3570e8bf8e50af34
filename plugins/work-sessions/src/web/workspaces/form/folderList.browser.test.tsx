/*
 * Checks in a browser how the folder fields treat the focus and a dialog around them. One test
 * adds and removes a folder by keyboard alone and follows the focus. The other one presses beside
 * a dialog before and after a button that leads to the system's picker.
 */
import '@vorn/ui/styles.css';
import type { WorkspaceFolderInput } from '@vorn/plugin-work-sessions/contracts';
import { Dialog, DialogContent, DialogTitle } from '@vorn/ui';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FolderList } from './FolderList';
import { FolderLocationField } from './FolderLocationField';
import type { WorkspaceFormState } from './useFolderPicker';

/**
 * Keeps the folders in real state, so the list goes from empty to filled and back. Choosing yields
 * `/compass`, and a removal empties the list.
 */
function ListWithFolders() {
  const [folders, setFolders] = useState<readonly WorkspaceFolderInput[]>([]);
  const form = {
    folders,
    canPickDirectories: true,
    chooseFolders: () => Promise.resolve(setFolders([{ path: '/compass', isPrimary: true }])),
    removeFolder: () => setFolders([]),
  } as unknown as WorkspaceFormState;
  return <FolderList form={form} unavailablePaths={new Set()} />;
}

test('the keyboard stays with the folders when one is added or removed', async () => {
  await render(<ListWithFolders />);
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(page.getByRole('button', { name: 'Add folder' })).toHaveFocus();
  // Backwards from "Add folder" lies the control that removes the folder. It goes away with its
  // entry, so the focus needs a new place.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Enter}');
  await expect.element(page.getByRole('button', { name: 'Drop folders here' })).toHaveFocus();
});

const form = { folders: [], canPickDirectories: true, chooseFolders: vi.fn() } as unknown as WorkspaceFormState;

test.each([
  ['Drop folders here', <FolderList key="list" form={form} unavailablePaths={new Set()} />],
  ['Change location', <FolderLocationField key="location" location="/home" canPickDirectories onChoose={vi.fn()} />],
])('a press beside the dialog does not close it after "%s", which leads to the system', async (name, field) => {
  const close = vi.fn();
  await render(
    <Dialog open onOpenChange={close}>
      <DialogContent>
        <DialogTitle>New workspace</DialogTitle>
        {field}
      </DialogContent>
    </Dialog>,
  );
  // The point 5, 5 lies beside the dialog's content. `force` skips the check that the body itself
  // would receive the click.
  const pressBeside = () => userEvent.click(document.body, { position: { x: 5, y: 5 }, force: true });
  await pressBeside();
  // Proves that such a press does close at first, without which the last count would say nothing.
  // `open` is fixed, so the dialog stays for the second press.
  expect(close).toHaveBeenCalledOnce();
  await page.getByRole('button', { name }).click();
  await pressBeside();
  expect(close).toHaveBeenCalledOnce();
});
