import { expect, onTestFinished, test } from 'vitest';
import { typeKeys, typeWords } from './typeKeys';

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

test('letters for a row or a button are not written into the text that has the caret', async () => {
  const text = document.body.appendChild(document.createElement('div'));
  const row = document.body.appendChild(document.createElement('button'));
  onTestFinished(() => [text, row].forEach((element) => element.remove()));
  text.contentEditable = 'true';
  text.focus();
  await typeKeys([new KeyboardEvent('keydown', { key: 'a' })]);
  row.focus();
  await typeKeys([new KeyboardEvent('keydown', { key: 'b' })]);
  expect([text.textContent, document.activeElement]).toEqual(['a', row]);
});

test.each([
  ['goes with them', '', 'run it', ['run it']],
  ['sends no draft that was not seen above them', 'old draft', 'old draft\nrun it', []],
])('the Enter of words that were written before their field was there %s', async (_, draft, text, sent) => {
  const field = document.body.appendChild(document.createElement('div'));
  onTestFinished(() => field.remove());
  field.contentEditable = 'plaintext-only';
  field.textContent = draft;
  field.focus();
  getSelection()?.selectAllChildren(field);
  getSelection()?.collapseToEnd();
  const heard: string[] = [];
  field.addEventListener('keydown', (event) => {
    event.preventDefault();
    heard.push(field.innerText);
  });
  const enter = new KeyboardEvent('keydown', { key: 'Enter' });
  await typeWords({ before: 'run it', selected: '', after: '' });
  await typeKeys([enter]);
  expect(heard).toEqual(sent);
  expect(field.innerText.trimEnd()).toBe(text);
});
