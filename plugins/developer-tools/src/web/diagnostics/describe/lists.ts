/**
 * Sorts described things by id and tests them against a typed query.
 */
interface Listed {
  id: string;
  owner: string;
  description?: string | undefined;
}

/**
 * Sorts a copy, so the caller's array keeps its order.
 */
export const byId = <Item extends { id: string }>(items: readonly Item[]): Item[] =>
  [...items].sort((one, other) => one.id.localeCompare(other.id));

export function matchesFilter({ id, owner, description = '' }: Listed, query: string): boolean {
  const wanted = query.trim().toLowerCase();
  return [id, owner, description].some((text) => text.toLowerCase().includes(wanted));
}
