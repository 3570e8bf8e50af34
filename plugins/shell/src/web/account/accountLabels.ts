/** The settings section about the account. */
export const accountSettingsSectionKey = 'vorn.shell/account';

/** Letters as people see them: some are made of several characters. */
const startOf = (text: string, count: number): string =>
  Array.from(new Intl.Segmenter().segment(text), ({ segment }) => segment)
    .slice(0, count)
    .join('');

/** For an avatar without a picture: the first and the last name, or what there is. */
export function initialsOf(name: string | undefined, email: string): string {
  const base = name?.trim() || email;
  const words = base.split(/\s+/).filter((word) => word !== '');
  const [first = '', last = ''] = [words.at(0), words.at(-1)];
  const letters = words.length > 1 ? startOf(first, 1) + startOf(last, 1) : startOf(first, 2);
  return letters.toUpperCase();
}
