import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { takeTypedEarly, typedEarlyScript } from './typedEarly';

test('what is typed before the interface is there is kept until somebody takes it', async () => {
  const script = document.createElement('script');
  script.textContent = typedEarlyScript;
  document.head.append(script);
  await userEvent.keyboard('ab');
  expect(takeTypedEarly().map(({ key }) => key)).toEqual(['a', 'b']);
  await userEvent.keyboard('c');
  expect(takeTypedEarly()).toEqual([]);
});
