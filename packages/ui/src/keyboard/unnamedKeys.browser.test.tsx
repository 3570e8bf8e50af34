/*
 * Sends raw key events to the browser and checks that letters from keys without a name keep their
 * place among the others while keys are held, and reach the field by themselves afterwards.
 */
import { expect, onTestFinished, test } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { ALL_PASSED, keepKeysInOrder } from './keepKeysInOrder';

/** Types as a remote desktop does whose computer has no key for the letter: the page hears of a key without a name. */
async function typeForeign(letter: string): Promise<void> {
  await cdp().send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key: '\0' });
  await cdp().send('Input.dispatchKeyEvent', { type: 'char', text: letter, key: letter });
  await cdp().send('Input.dispatchKeyEvent', { type: 'keyUp', key: '\0' });
}

test('letters that the computer has no key for are held back with the others, and written once where nobody holds them', async () => {
  const field = document.body.appendChild(document.createElement('input'));
  onTestFinished(() => field.remove());
  // Both callbacks add to one list, so it shows the order of the letters whichever of them got
  // one.
  const typed: string[] = [];
  keepKeysInOrder(
    location.origin,
    'input',
    () => true,
    ({ key }) => typed.push(key),
    (text) => typed.push(text),
  );
  await userEvent.click(field);
  await userEvent.keyboard('Gr');
  await typeForeign('ö');
  await typeForeign('ß');
  await userEvent.keyboard('e');
  const data = { type: ALL_PASSED, chords: 0 };
  // Listeners run before `dispatchEvent` returns, so the next check needs no wait.
  dispatchEvent(new MessageEvent('message', { source: window.parent, origin: location.origin, data }));
  expect([typed.join(''), field.value]).toEqual(['Größe', '']);
  // Nothing cancels the keydown now, so the browser's own key press writes the letter.
  await typeForeign('ö');
  expect(field.value).toBe('ö');
});
