/** Bold words and links stand between two prices, as in "$$ or **$$$**", and in no formula. */
const IN_FORMULA = /[^\\`$*\]\n]|\n(?!\s*\n)|\*(?!\*)|(?<![\s(])\*(?=\*)|\](?!\()/.source;
const IN_DOLLARS = String.raw`(?:${IN_FORMULA}|\\.)+`;
/** Another one that begins before this has ended makes it none. */
const IN_ROUND = String.raw`(?:${IN_FORMULA}|\$|\\[^([)\n])+`;
const IN_SQUARE = String.raw`(?:${IN_FORMULA}|\$|\\[^([\]\n])+`;

/**
 * `$x$`, `$$x$$`, `\(x\)` and `\[x\]`. An amount such as $5 begins none: no space stands at the inner side of a dollar
 * sign, no letter or digit at the outer one. Square brackets are a formula where it has its lines for itself.
 */
export const FORMULA = new RegExp(
  [
    String.raw`(?<![a-zA-Z\d$\\])(?:\$\$${IN_DOLLARS}\$\$|\$(?!\s)${IN_DOLLARS}(?<!\s)\$(?![a-zA-Z\d]))`,
    String.raw`(?<!\\)\\\(${IN_ROUND}\\\)`,
    String.raw`^\\\[${IN_SQUARE}\\\]$`,
  ].join('|'),
  'gm',
);

/**
 * A block of code, code in a line, a link or picture, and the marks of bold, struck and slanted words and of headings. A
 * formula has none.
 */
const MARKS = new RegExp(
  `${/^[ \t]*(`{3,}|~{3,}).*\n([^]*?)(?:^[ \t]*\1.*$|$(?![^]))|(`{1,2})([^`\n]+)\3|!?\[((?:[^[\]`\n]|`[^`\n]*`)*)\]\([^()\s]*\)|\*\*|~~|\*([^\s*][^*\n]*)\*|^#{1,6} /.source}|(${FORMULA.source})`,
  'gm',
);

/**
 * The words that a text of the agent shows, without most of the marks that say how they look. Many long texts are read
 * at once, so this is no parser.
 */
export const markdownWords = (text: string): string =>
  text.replace(
    MARKS,
    (
      _mark,
      _fence,
      block?: string,
      _tick?: string,
      code?: string,
      label?: string,
      slanted?: string,
      formula?: string,
    ) => block ?? code ?? formula ?? markdownWords(label ?? slanted ?? ''),
  );
