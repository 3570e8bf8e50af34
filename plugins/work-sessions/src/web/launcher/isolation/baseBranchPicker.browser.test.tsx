/*
 * Checks in a real browser that the search of the base branch menu matches what the person sees,
 * and that Enter picks the match.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { BaseBranchPicker } from './BaseBranchPicker';

test('a search looks at the names of branches, not at their refs', async () => {
  const onSelect = vi.fn();
  // Both refs contain 'heads' and neither name does, so a search that looked at refs would find
  // both.
  const branches = ['main', 'dashed'].map((name) => ({
    name,
    kind: 'local' as const,
    ref: `refs/heads/${name}`,
    upstream: null,
  }));
  const bases = { branches, recentBranches: [], selectedBase: undefined, defaultBase: 'main' };
  await render(<BaseBranchPicker {...bases} disabled={false} onSelect={onSelect} />);
  await page.getByRole('button', { name: 'main' }).click();
  await userEvent.keyboard('heads');
  await expect.element(page.getByText('No branches found.')).toBeVisible();
  // Five backspaces take away 'heads'; 'das' then matches 'dashed' but not 'main'.
  await userEvent.keyboard('{Backspace>5/}das');
  await expect.element(page.getByRole('option', { name: 'dashed' })).toBeVisible();
  await userEvent.keyboard('{Enter}');
  expect(onSelect).toHaveBeenCalledWith('dashed');
});
