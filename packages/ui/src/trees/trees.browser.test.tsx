import { Activity, useEffect } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { FileTree, offerTreeKeyboard, useFileTreeModel } from '.';

function Tree() {
  const model = useFileTreeModel({ paths: ['src/a.ts', 'b.ts'], initialExpansion: 'closed' });
  return <FileTree model={model} aria-label="Files" style={{ height: 200 }} />;
}

test('a tree that was hidden for a while still opens its folders', async () => {
  const view = (mode: 'visible' | 'hidden') => (
    <Activity mode={mode}>
      <Tree />
    </Activity>
  );
  const screen = await render(view('visible'));
  await screen.rerender(view('hidden'));
  await new Promise((resolve) => setTimeout(resolve, 50));
  await screen.rerender(view('visible'));
  await screen.getByRole('treeitem', { name: 'src' }).click();
  await expect.element(screen.getByRole('treeitem', { name: 'a.ts' })).toBeInTheDocument();
});

test('whoever opens a tree moves in it with the keyboard at once', async () => {
  function OpenedTree() {
    const model = useFileTreeModel({ paths: ['src/a.ts', 'b.ts'], initialExpansion: 'closed' });
    useEffect(() => offerTreeKeyboard(model, (place) => place?.focus()), [model]);
    return <FileTree model={model} aria-label="Files" style={{ height: 200 }} />;
  }
  await render(<OpenedTree />);
  await expect.poll(() => document.activeElement?.shadowRoot?.activeElement?.ariaLabel).toBe('src');
});
