/*
 * Renders HighlightedCode in a real browser with the real highlighter, and reads the colours from
 * the spans it makes. Code stands there as plain text until its language and theme are loaded, so
 * the tests wait for spans before they compare. The library is shared by the whole window, and
 * what one test loads is there for the next.
 */
import { getHighlighterIfLoaded, getSharedHighlighter } from '@pierre/diffs';
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import '../styles.css';
import { applyTheme } from '../appearance/applyTheme';
import { defaultAppearance } from '../themes';
import { HighlightedCode } from './CodeBlock';

test('code has all its colours however busy the machine is', async () => {
  applyTheme(defaultAppearance, 'light');
  // Each look at the clock moves it on by a second, so a line measured with Date.now would run
  // over a short time limit. StreamingHighlighter passes a limit of 0, which turns it off.
  let time = Date.now();
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => (time += 1000));
  const { container } = await render(<HighlightedCode language="ts" code="const answer = 42;" theme="github-light" />);
  // Text in the theme's own colour gets no span, which is why the semicolon is not among the
  // expected words.
  const words = () => [...container.querySelectorAll('span')].map(({ textContent }) => textContent);
  await vi.waitFor(() => expect(words()).not.toEqual([]));
  clock.mockRestore();
  expect(words()).toEqual(['const', 'answer', '=', '42']);
});

test('code has its colours also when an editor opens meanwhile, and has yet to load the language for itself', async () => {
  applyTheme(defaultAppearance, 'light');
  // Asks for no themes or languages, just for the highlighter that the component will get too, so
  // that the spy below reaches it.
  const highlighter = await getSharedHighlighter({ themes: [], langs: [], preferredHighlighter: 'shiki-js' });
  const editor = vi.spyOn(highlighter, 'hasLoadedLanguages').mockReturnValue(false);
  // The highlighter outlives this test, so the spy has to go even when an expectation fails.
  onTestFinished(() => editor.mockRestore());
  const { container } = await render(<HighlightedCode language="rust" code="let answer = 42;" theme="github-light" />);
  await vi.waitFor(() => expect(container.querySelector('span')?.textContent).toBe('let'));
});

test('code within Markdown has the colours of its own language', async () => {
  applyTheme(defaultAppearance, 'light');
  const { container } = await render(
    <HighlightedCode language="markdown" code={'```ts\nconst answer = 42;\n```\n'} theme="github-light" />,
  );
  // A span of just this word shows that the grammar for TypeScript was at work inside the fence.
  const words = () => [...container.querySelectorAll('span')].map(({ textContent }) => textContent);
  await vi.waitFor(() => expect(words()).toContain('const'));
});

test('code changes its colours together with the window when that turns from dark to light', async () => {
  const codeIn = (theme: string) => <HighlightedCode language="ts" code="const answer = 42;" theme={theme} />;
  const { container, rerender } = await render(codeIn('pierre-dark'));
  const color = () => container.querySelector('span')?.style.color;
  await vi.waitFor(() => expect(color()).toBeTruthy());
  // The other side's theme is loaded while the browser is idle. Only once it is there can the next
  // render have the new colours at once, which the last line expects without waiting.
  await vi.waitFor(() => expect(getHighlighterIfLoaded({ theme: 'pierre-light' })).toBeDefined());
  const before = color();
  await rerender(codeIn('pierre-light'));
  expect(color()).not.toBe(before);
});
