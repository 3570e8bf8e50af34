import { SIDEBAR_WIDTHS } from './sidebarWidths';

export function limitWidth(width: number): number {
  return Math.round(Math.min(SIDEBAR_WIDTHS.max, Math.max(SIDEBAR_WIDTHS.min, width)));
}

/** Storage can refuse every access; the sidebar then begins as a new one. */
function read(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

function write(key: string, value: string): void {
  try {
    localStorage.setItem(key, value);
  } catch {
    // It holds for this window.
  }
}

/** What a sidebar remembers for the next start, under its name. */
export const storedSidebar = (name: string) => ({
  isOpen: (): boolean => read(`${name}-open`) !== 'false',
  width(): number {
    const width = Number(read(`${name}-width`));
    return width > 0 ? limitWidth(width) : SIDEBAR_WIDTHS.default;
  },
  saveOpen: (isOpen: boolean): void => write(`${name}-open`, String(isOpen)),
  saveWidth: (width: number): void => write(`${name}-width`, String(limitWidth(width))),
});
