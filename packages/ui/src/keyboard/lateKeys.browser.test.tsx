import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { notePage, takeLateKeys } from './lateKeys';
import { typeKeys } from './typeKeys';

test('letters that a busy page gives back too late are typed all the same, and no Enter runs the line unseen', async () => {
  const frame = document.body.appendChild(document.createElement('iframe'));
  const field = document.body.appendChild(document.createElement('input'));
  onTestFinished(() => [frame, field].forEach((element) => element.remove()));
  const ran: string[] = [];
  field.addEventListener('keydown', ({ key }) => key === 'Enter' && ran.push(field.value));
  const { contentWindow: page } = frame;
  notePage(page!, location.origin);
  const asked = new Promise<MessagePort>((resolve) =>
    page!.addEventListener('message', ({ ports }) => resolve(ports[0]!)),
  );
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const keys = takeLateKeys(frame, typeKeys);
  const answers = await asked;
  vi.advanceTimersByTime(10_000);
  vi.useRealTimers();
  expect(await keys).toEqual([]);
  field.focus();
  await userEvent.keyboard('rest{Enter}');
  answers.postMessage([{ key: '!' }]);
  await expect.poll(() => field.value).toBe('rest!');
  expect(ran).toEqual([]);
  // Who has paused has seen the line.
  await expect.poll(() => userEvent.keyboard('{Enter}').then(() => ran[0]), { timeout: 5000 }).toBe('rest!');
});
