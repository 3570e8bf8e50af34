/*
 * Turns Python source into React nodes without opening an editor. The parser of the editor's
 * language builds a tree, and the highlighter maps its tags to class names.
 */
import { pythonLanguage } from '@codemirror/lang-python';
import { highlightCode, tagHighlighter, tags } from '@lezer/highlight';
import type { ReactNode } from 'react';

/** The colours stand in `page.css`. */
export const codeHighlighter = tagHighlighter([
  { tag: [tags.keyword, tags.operatorKeyword, tags.controlKeyword, tags.definitionKeyword], class: 'tk-k' },
  { tag: tags.moduleKeyword, class: 'tk-k' },
  { tag: [tags.string, tags.special(tags.string)], class: 'tk-s' },
  { tag: [tags.number, tags.bool, tags.null], class: 'tk-n' },
  { tag: [tags.function(tags.definition(tags.variableName)), tags.definition(tags.className)], class: 'tk-f' },
  { tag: tags.meta, class: 'tk-f' },
  { tag: tags.comment, class: 'tk-c' },
]);

/** Looks as the editor does, and costs little: for cells that are far from the screen. */
export function colorCode(code: string): ReactNode[] {
  const parts: ReactNode[] = [];
  // Text without a class stays a bare string: "x = 1" gives "x = " and a span around "1". Line
  // breaks come through the second callback, so lines would run together without it. The array
  // only grows, so its length is a unique key.
  highlightCode(
    code,
    pythonLanguage.parser.parse(code),
    codeHighlighter,
    (text, classes) =>
      parts.push(
        classes ? (
          <span key={parts.length} className={classes}>
            {text}
          </span>
        ) : (
          text
        ),
      ),
    () => parts.push('\n'),
  );
  return parts;
}
