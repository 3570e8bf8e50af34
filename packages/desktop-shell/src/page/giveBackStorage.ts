/** Puts into the page's storage what it lacks. A value of null was removed. */
export function giveBackStorage(values: Record<string, string | null>): void {
  for (const [key, value] of Object.entries(values)) {
    if (localStorage.getItem(key) === value) continue;
    if (value === null) localStorage.removeItem(key);
    else localStorage.setItem(key, value);
  }
}
