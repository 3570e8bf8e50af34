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
  for (const word of ['two', ' three']) {
    await vi.advanceTimersByTimeAsync(700);
    await userEvent.keyboard(word);
    expect(container.textContent).toBe('');
  }
  await vi.advanceTimersByTimeAsync(1100);
  await expect.poll(() => container.textContent).toBe('Overwrite?');
});
