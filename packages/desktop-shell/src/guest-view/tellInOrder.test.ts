import { expect, onTestFinished, test, vi } from 'vitest';
import type { ViewMessage } from '../guests/messages';
import { tellInOrder } from './tellInOrder';

test('a pasted file that gives no answer, or cannot be read, does not keep a page from what is typed after it', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const told: ViewMessage[] = [];
  const tell = tellInOrder((message) => told.push(message));
  tell(Promise.reject(new Error('No such file')));
  tell({ kind: 'text', text: 'tea' });
  tell(new Promise(() => {}));
  tell({ kind: 'text', text: ' time' });
  await vi.advanceTimersByTimeAsync(10_000);
  expect(told).toMatchObject([{ text: 'tea' }, { text: ' time' }]);
});
