/*
 * Checks in a browser that one click can open a row and its group without losing either choice,
 * and that both survive an unmount.
 */
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { CollapsibleMemoryProvider, CollapsibleScope, useCollapsibleState } from './collapsibleMemory';

function Row() {
  const [isGroupOpen, setGroupOpen] = useCollapsibleState('group');
  const [isOpen = false, setOpen] = useCollapsibleState('row');
  const toggle = () => {
    // Both writes happen before the next render, so the second must build on the first instead of
    // on the state last drawn.
    setOpen(!isOpen);
    if (!isOpen) setGroupOpen(true);
  };
  return <button onClick={toggle}>{`row ${isOpen}, group ${isGroupOpen}`}</button>;
}

it('a row that opens together with its group opens again, and is still open when its message comes back', async () => {
  const transcript = (isNear: boolean) => (
    <CollapsibleMemoryProvider>
      {isNear && (
        <CollapsibleScope scope="message">
          <Row />
        </CollapsibleScope>
      )}
    </CollapsibleMemoryProvider>
  );
  const view = await render(transcript(true));
  const row = page.getByRole('button');
  for (const isOpen of [true, false, true]) {
    await row.click();
    await expect.element(row).toHaveTextContent(`row ${isOpen}, group true`);
  }
  // The scope unmounts while the provider stays, so the new row can get its state from the
  // provider's memory alone.
  await view.rerender(transcript(false));
  await view.rerender(transcript(true));
  await expect.element(row).toHaveTextContent('row true, group true');
});
