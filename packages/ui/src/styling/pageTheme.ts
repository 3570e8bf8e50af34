import { createContext, type CSSProperties, use } from 'react';
import type { ThemeMode } from '../themes';

/** The colours of a page inside the window that has its own. */
export interface PageTheme {
  scheme: ThemeMode;
  /** For an element with the class `theme-scope`. */
  scope: { 'data-theme': ThemeMode; style: CSSProperties };
  /** Id of the code-highlight theme. */
  codeTheme: string;
}

/** For what takes its colours from elsewhere than the stylesheet. Null on the window itself. */
export const PageThemeContext = createContext<PageTheme | null>(null);

/** A page with its own colours covers the window: what opens beside a pane would not be seen. */
export const useIsOnCoveringPage = (): boolean => use(PageThemeContext) !== null;
