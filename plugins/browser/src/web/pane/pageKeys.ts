import type { BrowserCommand } from '../../contracts';

/** What a pane does on the keys of browsers, once neither the program nor the page has a use for them. */
export const PAGE_KEYS: Partial<Record<string, BrowserCommand | 'address'>> = {
  F5: 'reload',
  'Ctrl+KeyR': 'reload',
  'Ctrl+F5': 'hardReload',
  'Shift+F5': 'hardReload',
  'Ctrl+Shift+KeyR': 'hardReload',
  'Alt+ArrowLeft': 'back',
  'Alt+ArrowRight': 'forward',
  F6: 'address',
  'Alt+KeyD': 'address',
  'Ctrl+KeyL': 'address',
  'Ctrl+Equal': 'zoomIn',
  'Ctrl+Shift+Equal': 'zoomIn',
  'Ctrl+NumpadAdd': 'zoomIn',
  'Ctrl+Minus': 'zoomOut',
  'Ctrl+NumpadSubtract': 'zoomOut',
  'Ctrl+Digit0': 'resetZoom',
  'Ctrl+Numpad0': 'resetZoom',
  F12: 'openDevTools',
  'Ctrl+Shift+KeyI': 'openDevTools',
};
