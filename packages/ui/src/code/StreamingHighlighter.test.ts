/*
 * Feeds code through StreamingHighlighter with a fake library that records each chunk it is asked
 * to tokenize and each disposal. The tests judge by these records, by the nodes that render
 * returns and, for code that grows line by line, by the memory left in use.
 */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { expect, it, vi } from 'vitest';
import { type Highlighting, StreamingHighlighter } from './StreamingHighlighter';

/** Makes each chunk one token that is final. */
function createHighlighting() {
  const chunks: string[] = [];
  const dispose = vi.fn();
  const createStreamTokenizer = () => ({
    dispose,
    enqueue(chunk: string) {
      chunks.push(chunk);
      // The offset only counts chunks, 1, 2, 3, and is no real position in the code.
      return { stable: [{ content: chunk, offset: chunks.length }], unstable: [], recall: 0 };
    },
  });
  const highlighter = { getTheme: () => ({ fg: '#FFF' }), createStreamTokenizer };
  // The declaration equals the theme's foreground once that is in lower case, so tokenNode makes
  // plain strings, not spans, and results compare as text.
  const highlighting = { highlighter, declarationsOf: () => 'color:#fff' } as unknown as Highlighting;
  return { chunks, dispose, highlighting };
}

it('looks only at what is new', () => {
  const { chunks, dispose, highlighting } = createHighlighting();
  const highlighter = new StreamingHighlighter();
  for (const code of ['a', 'ab', 'abc']) void highlighter.render(highlighting, 'ts', 'light', code);
  expect(chunks).toEqual(['a', 'b', 'c']);
  // This does not start with 'abc', so the tokenizer is disposed of and the whole text goes to a
  // new one.
  expect(highlighter.render(highlighting, 'ts', 'light', 'other')).toEqual(['other']);
  expect(dispose).toHaveBeenCalledOnce();
});

it('keeps its colours while another theme loads, and leaves very long code plain', () => {
  const { dispose, highlighting } = createHighlighting();
  const highlighter = new StreamingHighlighter();
  // Exactly the limit, so still coloured; one character more is not.
  const colored = highlighter.render(highlighting, 'ts', 'light', 'x'.repeat(50_000));
  expect(highlighter.render(undefined, 'ts', 'dark', 'x'.repeat(50_000))).toBe(colored);
  expect(highlighter.render(highlighting, 'ts', 'light', 'x'.repeat(50_001))).toBe('x'.repeat(50_001));
  expect(dispose).toHaveBeenCalledOnce();
});

it('keeps nothing of code that grows but what it is now', () => {
  // The flag has to be set before the new context is made, for only contexts made afterwards have
  // gc.
  setFlagsFromString('--expose-gc');
  const collect = runInNewContext('gc') as () => void;
  const { chunks, highlighting } = createHighlighting();
  const highlighter = new StreamingHighlighter();
  let code = '';
  collect();
  const before = process.memoryUsage().heapUsed;
  for (let line = 0; line < 1000; line++) {
    code += `const value${line} = 'some more words of it';\n`;
    void highlighter.render(highlighting, 'ts', 'light', code);
  }
  collect();
  // The code ends at about 42,000 characters, below the limit. Were each chunk to hold on to the
  // whole text it was cut from, some 21 million characters would stay.
  expect(process.memoryUsage().heapUsed - before).toBeLessThan(5e6);
  expect(chunks).toHaveLength(1000);
});
