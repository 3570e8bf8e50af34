/*
 * Reads the window's colours and look variables from computed styles and packs them into one
 * message for the notebook page. Look values come from the document root, colours from the pane,
 * or from the root when there is no pane. Variables without a value are left out instead of being
 * sent empty.
 */
import {
  NOTEBOOK_LOOK_VARIABLES,
  NOTEBOOK_THEME_MESSAGE,
  NOTEBOOK_THEME_TOKENS,
  type NotebookThemeMessage,
} from '../../contracts';

/** The window's colours as they stand at an element, each as a colour that needs no variable. */
export function notebookThemeTokens(
  element: Element = document.documentElement,
  backgroundVariable = '--background',
): NotebookThemeMessage['tokens'] {
  const probe = document.createElement('span');
  probe.style.cssText = 'position:fixed;left:-9999px;pointer-events:none';
  element.append(probe);
  try {
    const style = getComputedStyle(element);
    const colorOf = (variable: string) => {
      // An unset variable has to stop here, since `var()` of it would fall back to the inherited
      // text colour and pass that off as the token's.
      if (style.getPropertyValue(variable).trim() === '') return undefined;
      probe.style.color = `var(${variable})`;
      return getComputedStyle(probe).color.trim() || undefined;
    };
    const colors = NOTEBOOK_THEME_TOKENS.map((name) => [name, colorOf(`--${name}`)] as const);
    const tokens = Object.fromEntries(colors.filter(([, color]) => color));
    const background = colorOf(backgroundVariable);
    // Spread last, so that the colour of `backgroundVariable` replaces a token named `background`,
    // but only when it has a value.
    return { ...tokens, ...(background && { background }) };
  } finally {
    probe.remove();
  }
}

/** What the page is told of the window's looks. */
export function notebookTheme(mode: NotebookThemeMessage['mode'], pane: Element | null): NotebookThemeMessage {
  const style = getComputedStyle(document.documentElement);
  const look = NOTEBOOK_LOOK_VARIABLES.map((name) => [name, style.getPropertyValue(`--${name}`).trim()]);
  return {
    type: NOTEBOOK_THEME_MESSAGE,
    mode,
    tokens: notebookThemeTokens(pane ?? undefined, '--pane-surface'),
    look: Object.fromEntries(look.filter(([, value]) => value)),
  };
}
