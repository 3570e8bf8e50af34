/** A text as cells hold it: with one kind of line end, each of one character. */
export const withPlainLineEnds = (text: string): string => text.replace(/\r\n?/g, '\n');
