import { initialsOf } from '@vorn/ui';

/** The settings section about the account. */
export const accountSettingsSectionKey = 'vorn.shell/account';

/** For an avatar without a picture: of the first and the last name, or of what there is. */
export function accountInitials(name: string | undefined, email: string): string {
  const base = name?.trim() || email;
  const words = base.split(/\s+/).filter((word) => word !== '');
  return initialsOf(words[0] ?? '', words.slice(1).at(-1));
}
