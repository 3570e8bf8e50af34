/*
 * Runs the hook in a real browser, where a press moves the focus by itself. A press on the
 * editor's plain text must bring the focus back to the textarea, and a press on another input must
 * cancel once. Both happen in one mount, in this order.
 */
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useCancelOnFocusLeave } from './useCancelOnFocusLeave';

function Editor({ cancel }: { cancel: () => void }) {
  return (
    <div {...useCancelOnFocusLeave(cancel)}>
      <p>Its edge</p>
      <textarea aria-label="Edit" />
    </div>
  );
}

it('an edit ends with a click elsewhere, and not with one at its edge', async () => {
  const cancel = vi.fn();
  const screen = await render(
    <>
      <Editor cancel={cancel} />
      <input aria-label="Elsewhere" />
    </>,
  );
  const field = screen.getByLabelText('Edit');
  await field.click();
  await userEvent.keyboard('words');
  await screen.getByText('Its edge').click();
  await expect.element(field).toHaveFocus();
  expect(cancel).not.toHaveBeenCalled();
  // Here it only moves the caret.
  await field.click();
  await screen.getByLabelText('Elsewhere').click();
  // The hook decides in a timer that starts with the blur, so the call has to be waited for.
  await vi.waitFor(() => expect(cancel).toHaveBeenCalledOnce());
  await expect.element(screen.getByLabelText('Elsewhere')).toHaveFocus();
});
