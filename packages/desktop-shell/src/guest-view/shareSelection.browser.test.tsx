import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { ViewMessage } from '../guests/messages';
import { shareSelection } from './shareSelection';

test('the middle button gives a page what is selected elsewhere, and other fields what is selected in the page', async () => {
  const other = document.createElement('textarea');
  const field = document.createElement('textarea');
  other.value = 'tea';
  document.body.append(other, field);
  const told: ViewMessage[] = [];
  const select = shareSelection(field, (message) => told.push(message));
  await userEvent.dblClick(other);
  await userEvent.click(field, { button: 'middle' });
  expect(told).toEqual([{ kind: 'selection', text: 'tea' }]);
  const paste = async () => {
    select('milk');
    await userEvent.hover(other);
    await userEvent.hover(field);
    other.value = '';
    await userEvent.click(other, { button: 'middle' });
    return [other.value, field.value];
  };
  // The tests that run beside this one have the same selection, and may select something meanwhile.
  await expect.poll(paste).toEqual(['milk', '']);
});
