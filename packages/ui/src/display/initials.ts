/** Letters as people see them: some are made of several characters. */
const startOf = (text: string, count: number): string =>
  Array.from(new Intl.Segmenter().segment(text), ({ segment }) => segment)
    .slice(0, count)
    .join('');

/** What stands in the place of a picture or a logo: the first letters of two words, or two letters of one. */
export const initialsOf = (first: string, second = ''): string =>
  (second ? startOf(first, 1) + startOf(second, 1) : startOf(first, 2)).toUpperCase();
