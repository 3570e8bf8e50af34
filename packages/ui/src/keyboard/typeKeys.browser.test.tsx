import { expect, onTestFinished, test } from 'vitest';
import { typeKeys } from './typeKeys';

test('letters that were not written yet when the person left are still among the keys', async () => {
  const field = document.body.appendChild(document.createElement('input'));
  onTestFinished(() => field.remove());
  field.focus();
  const keys = ['w', 'o', 'r', 'd', 's'].map((key) => new KeyboardEvent('keydown', { key }));
  let hasLeft = false;
  field.addEventListener('keydown', ({ key }) => (hasLeft ||= key === 'r'));
  await typeKeys(keys, () => hasLeft);
  expect([field.value, keys.map(({ key }) => key).join('')]).toEqual(['', 'words']);
});
