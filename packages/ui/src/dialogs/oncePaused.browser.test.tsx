/*
 * Checks when OncePaused shows its child to somebody who has the keyboard in a textarea: after a
 * pause in typing, and not while the window is without focus. Both tests put the question beside a
 * focused textarea, move faked time on and read the container's text.
 */
import { userEvent } from 'vitest/browser';
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { OncePaused } from './OncePaused';

test('a question about a file that is saved waits until the sentence has ended, also when it only goes on after the save', async () => {
  vi.useFakeTimers({ toFake: ['performance', 'setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const File = ({ isQuestion }: { isQuestion: boolean }) => (
    <>
      <textarea />
      {isQuestion && <OncePaused>Overwrite?</OncePaused>}
    </>
  );
  const { container, rerender } = await render(<File isQuestion={false} />);
  container.querySelector('textarea')!.focus();
  await rerender(<File isQuestion />);
  // Twice 700 ms pass, 1400 in all, but each word starts the wait anew. The 1100 ms after the last
  // word are the first gap long enough.
  for (const word of ['two', ' three']) {
    await vi.advanceTimersByTimeAsync(700);
    await userEvent.keyboard(word);
    // Typed words become the textarea's value, not text content, so only the question could show
    // up here.
    expect(container.textContent).toBe('');
  }
  await vi.advanceTimersByTimeAsync(1100);
  await expect.poll(() => container.textContent).toBe('Overwrite?');
});

test('whoever has gone on to write beside the page of a notebook is asked when they come back', async () => {
  vi.useFakeTimers({ toFake: ['performance', 'setTimeout'] });
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  onTestFinished(() => {
    vi.useRealTimers();
    hasFocus.mockRestore();
  });
  const { container, rerender } = await render(<textarea />);
  container.querySelector('textarea')!.focus();
  await rerender(
    <>
      <textarea />
      <OncePaused>Overwrite?</OncePaused>
    </>,
  );
  hasFocus.mockReturnValue(false);
  await vi.advanceTimersByTimeAsync(5000);
  expect(container.textContent).toBe('');
  hasFocus.mockReturnValue(true);
  // The mocked hasFocus fires no event by itself, so the return to the window has to be announced.
  window.dispatchEvent(new Event('focus'));
  await expect.poll(() => container.textContent).toBe('Overwrite?');
});
