const KEY = 'shell:settings-last-section';

/** The page that was shown last, by its local id. */
export function readLastSection(): string | null {
  try {
    return localStorage.getItem(KEY);
  } catch {
    return null;
  }
}

export function rememberLastSection(id: string): void {
  try {
    localStorage.setItem(KEY, id);
  } catch {
    // The settings then open with their first page.
  }
}
