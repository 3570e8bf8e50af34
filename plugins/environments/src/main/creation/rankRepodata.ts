/** The entries whose names fit a search: the name itself first, then those that begin with it. */
export function rankRepodata<Entry extends { name: string }>(entries: readonly Entry[], query: string): Entry[] {
  const part = query.toLowerCase();
  const rankOf = ({ name }: Entry) => {
    const lower = name.toLowerCase();
    if (lower === part) return 0;
    return lower.startsWith(part) ? 1 : 2;
  };
  return entries.filter(({ name }) => name.toLowerCase().includes(part)).toSorted((a, b) => rankOf(a) - rankOf(b));
}
