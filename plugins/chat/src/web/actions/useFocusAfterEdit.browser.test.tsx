/*
 * Checks that Escape in an editor ends with the focus on the button that began the edit. Thread
 * swaps editor and message under one thread root, and the cleanup of the hook looks there for the
 * message.
 */
import { useRef, useState } from 'react';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useFocusAfterEdit } from './useFocusAfterEdit';

function Editor({ onEnd }: { onEnd: () => void }) {
  const root = useRef<HTMLDivElement>(null);
  // The same id stands on the message that replaces the editor; by it the hook finds the new
  // element.
  useFocusAfterEdit(root, 'one');
  return (
    <div ref={root} data-message-id="one">
      <input aria-label="Edit" autoFocus onKeyDown={({ key }) => key === 'Escape' && onEnd()} />
    </div>
  );
}

function Thread() {
  const [isEdited, setEdited] = useState(false);
  return (
    <div data-slot="aui_thread-root">
      {isEdited ? (
        <Editor onEnd={() => setEdited(false)} />
      ) : (
        <div data-message-id="one">
          <button data-begins-edit onClick={() => setEdited(true)}>
            Begin
          </button>
        </div>
      )}
    </div>
  );
}

it('gives the keyboard back to the message when its edit ends', async () => {
  const screen = await render(<Thread />);
  await screen.getByRole('button').click();
  await expect.element(screen.getByLabelText('Edit')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  // The focus comes an animation frame after the swap, so this waits for it.
  await expect.element(screen.getByRole('button')).toHaveFocus();
});
