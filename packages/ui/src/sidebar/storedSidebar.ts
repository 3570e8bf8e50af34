import { SIDEBAR_WIDTHS } from './sidebarWidths';

export function limitWidth(width: number): number {
  return Math.round(Math.min(SIDEBAR_WIDTHS.max, Math.max(SIDEBAR_WIDTHS.min, width)));
}

/** What a sidebar remembers for the next start, under its name. */
export const storedSidebar = (name: string) => ({
  isOpen: (): boolean => localStorage.getItem(`${name}-open`) !== 'false',
  width(): number {
    const width = Number(localStorage.getItem(`${name}-width`));
    return width > 0 ? limitWidth(width) : SIDEBAR_WIDTHS.default;
  },
  saveOpen: (isOpen: boolean): void => localStorage.setItem(`${name}-open`, String(isOpen)),
  saveWidth: (width: number): void => localStorage.setItem(`${name}-width`, String(limitWidth(width))),
});
