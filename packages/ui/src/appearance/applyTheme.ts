import { normalizeTextSizes, themeStylesheet } from '../themes';
import type { AppearancePreferences, ThemeMode } from '../themes';

/** The element that holds the theme's tokens. The page makes it before the interface loads; later it is used again. */
export const themeStyleId = 'app-theme';

function themeStyleElement(): HTMLElement {
  const existing = document.getElementById(themeStyleId);
  if (existing) return existing;
  const created = document.createElement('style');
  created.id = themeStyleId;
  document.head.append(created);
  return created;
}

/** Shows an appearance in this document. */
export function applyTheme(appearance: AppearancePreferences, mode: ThemeMode): void {
  const root = document.documentElement;
  if (mode === 'dark') root.dataset['theme'] = 'dark';
  else delete root.dataset['theme'];
  root.style.colorScheme = mode;

  themeStyleElement().textContent = themeStylesheet(appearance);

  if (appearance.sidebarVibrancy) root.style.removeProperty('--shell-glass-opacity');
  else root.style.setProperty('--shell-glass-opacity', '100%');

  const { ui, chat } = normalizeTextSizes(appearance.textSizes);
  root.style.setProperty('--app-ui-text-size', `${ui}px`);
  root.style.setProperty('--app-chat-text-size', `${chat}px`);
}
