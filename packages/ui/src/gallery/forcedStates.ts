import { themeStyleId } from '../appearance/applyTheme';

const stateClasses = { hover: 'is-hover', active: 'is-active', 'focus-visible': 'is-focus' } as const;

/** Looks that a component has only while it is used, as classes: `forced.hover` shows it as under the pointer. */
export const forced = { rest: '', hover: 'is-hover', pressed: 'is-hover is-active', focus: 'is-focus' } as const;

/** Repeats the page's style rules with classes in the place of the states. */
export function addForcedStates(): () => void {
  // Not the tokens of the theme: the copy would keep them for good.
  const sheets = [...document.styleSheets].filter(
    ({ ownerNode }) => (ownerNode as Element | null)?.id !== themeStyleId,
  );
  const rules = sheets.flatMap(({ cssRules }) => [...cssRules].map(({ cssText }) => cssText));
  const style = document.createElement('style');
  style.textContent = rules
    .join('\n')
    // Also where no pointer can hover.
    .replaceAll(/\(hover:\s*hover\)/g, '(min-width: 0)')
    // The names of classes hold the same words, behind a backslash.
    .replaceAll(
      /(?<!\\):(hover|active|focus-visible)(?![\w-])/g,
      (_, state: keyof typeof stateClasses) => `.${stateClasses[state]}`,
    );
  document.head.append(style);
  return () => style.remove();
}
