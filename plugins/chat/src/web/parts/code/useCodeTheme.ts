/*
 * Picks the code theme: the page's context wins over the window's state, and the default
 * appearance in light serves when neither has one.
 */
import { useDomainState } from '@vorn/kernel/react';
import { themeObject } from '@vorn/plugin-shell/contracts';
import { PageThemeContext } from '@vorn/ui';
import { defaultAppearance, effectiveTheme } from '@vorn/ui/themes';
import { use } from 'react';

export function useCodeTheme(): string {
  const ofWindow = useDomainState(themeObject, ({ codeTheme }) => codeTheme);
  return use(PageThemeContext)?.codeTheme ?? ofWindow ?? effectiveTheme(defaultAppearance, 'light').codeTheme;
}
