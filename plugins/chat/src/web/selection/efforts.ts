/** How hard a model should think. The agent server calls it the model's variant. */
export interface EffortOption {
  id: string;
  name: string;
}

/** From the least to the most. */
const effortOrder = ['none', 'minimal', 'low', 'medium', 'high', 'xhigh', 'max'];

const SHORT_LABELS = new Map([
  ['medium', 'Med'],
  ['xhigh', 'xHigh'],
]);

export const effortLabel = (id: string): string => SHORT_LABELS.get(id) ?? id.charAt(0).toUpperCase() + id.slice(1);

export const effortOptions = (ids: readonly string[]): EffortOption[] =>
  ids.map((id) => ({ id, name: effortLabel(id) }));

/** The offered effort that is nearest to the wanted one; of two as near the higher. */
export function nearestEffort(wanted: string | undefined, options: readonly EffortOption[] = []): string | undefined {
  if (wanted === undefined) return undefined;
  if (options.some(({ id }) => id === wanted)) return wanted;
  const wantedRank = effortOrder.indexOf(wanted);
  if (wantedRank < 0) return undefined;
  const ranked = options
    .map(({ id }) => ({ id, rank: effortOrder.indexOf(id) }))
    .filter(({ rank }) => rank >= 0)
    .sort((a, b) => Math.abs(a.rank - wantedRank) - Math.abs(b.rank - wantedRank) || b.rank - a.rank);
  return ranked[0]?.id;
}

/** The effort that counts: the wanted one where it is offered, else the middle, else the first. */
export function pickEffort(options: readonly EffortOption[], wanted: string | undefined): string | undefined {
  const isOffered = (id: string | undefined) => options.some((option) => option.id === id);
  if (isOffered(wanted)) return wanted;
  return isOffered('medium') ? 'medium' : options[0]?.id;
}
