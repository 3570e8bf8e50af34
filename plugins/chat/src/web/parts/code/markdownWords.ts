/**
 * A block of code, code in a line, a link or picture, the marks of bold, struck and slanted words and of headings, and a
 * formula, which has none.
 */
const MARKS =
  /^[ \t]*(`{3,}|~{3,}).*\n([^]*?)(?:^[ \t]*\1.*$|$(?![^]))|(`{1,2})([^`\n]+)\3|!?\[((?:[^[\]`\n]|`[^`\n]*`)*)\]\([^()\s]*\)|\*\*|~~|\*([^\s*][^*\n]*)\*|^#{1,6} |(\$\$(?:[^$`*]|(?<![\s(](?=\*\*))\*)+\$\$|\$(?!\s)(?:[^$`*]|(?<![\s(](?=\*\*))\*)+(?<!\s)\$(?!\w)|\\[([](?:[^\\`]|\\[^()[\]])+\\[)\]])/gm;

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
