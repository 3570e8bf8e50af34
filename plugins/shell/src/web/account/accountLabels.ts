/** The settings section about the account. */
export const accountSettingsSectionKey = 'vorn.shell/account';

/** For an avatar without a picture: the first and the last name, or what there is. */
export function initialsOf(name: string | undefined, email: string): string {
  const base = name?.trim() || email;
  const words = base.split(/\s+/).filter((word) => word !== '');
  const [first = '', last = ''] = [words.at(0), words.at(-1)];
  return (words.length > 1 ? first.charAt(0) + last.charAt(0) : first.slice(0, 2)).toUpperCase();
}
