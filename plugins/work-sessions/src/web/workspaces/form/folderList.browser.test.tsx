import type { WorkspaceFolderInput } from '@vorn/plugin-work-sessions/contracts';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FolderList } from './FolderList';
import type { WorkspaceFormState } from './useFolderPicker';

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
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Enter}');
  await expect.element(page.getByRole('button', { name: 'Drop folders here' })).toHaveFocus();
});
