import { defaultTextSizes, defaultThemeIds, textSizeRange, themeBootTables } from '../themes';
import { bootAppearance } from './bootAppearance';
import type { BootValues } from './bootAppearance';
import { typedEarlyScript } from './typedEarly';

/** The ground shines through where the window lets it; the colours stand in until the theme's tokens are there. */
const groundStyle = [
  'html{background:color-mix(in srgb,var(--sidebar,#f9fbfb) var(--shell-glass-opacity,64%),transparent)}',
  'html[data-theme="dark"]{background:color-mix(in srgb,var(--sidebar,#161b1d) var(--shell-glass-opacity,80%),transparent)}',
  'body{background:transparent}',
  // Behind its picture the interface is there already, for the keyboard and for everything but the eye.
  '#first-frame+#root{opacity:0}',
].join('');

/**
 * What a window's page needs before anything else, made from the theme tables when the page is built: the texts of a
 * script before its title, and of a style element and a script in its head.
 */
export function pageHead(): { firstScript: string; style: string; script: string } {
  const values: BootValues = {
    ...themeBootTables(),
    defaultThemeId: defaultThemeIds.themeId,
    defaultTextSizes,
    textSizeRange,
  };
  return {
    // Keys that came before the page are brought when it has a title.
    firstScript: typedEarlyScript,
    style: groundStyle,
    script: `(${bootAppearance.toString()})(${JSON.stringify(values)})`,
  };
}
