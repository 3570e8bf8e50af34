import { expect, test } from 'vitest';
import { browserPaneUrl, pageObjectLabel, pageObjectRef } from './pageObjects';

test.each([
  ['vorn-file://local/home/me/a%20b.html', '/home/me/a b.html', 'a b.html'],
  ['https://docs.example.com/x', 'https://docs.example.com/x', 'docs.example.com'],
  ['about:blank', 'about:blank', undefined],
])('the page %s shows %s, called %s', (url, id, label) => {
  const object = pageObjectRef(url, false);
  expect(object.id).toBe(id);
  expect(pageObjectLabel(object)).toBe(label);
  expect(browserPaneUrl({ object, metadata: {} })).toBe(url);
});

test('a pane goes back to the address that it last showed', () => {
  const object = pageObjectRef('https://example.com/', false);
  expect(browserPaneUrl({ object, metadata: { url: 'https://example.com/next' } })).toBe('https://example.com/next');
  expect(browserPaneUrl({ metadata: {} })).toBe('');
});
