const names = new Intl.Collator(undefined, { sensitivity: 'base' });

/** In the order of the person's language, without regard to case and accents; those of one name by their ids. */
export const byName = <Value>(entries: readonly [id: string, Value][], nameOf: (entry: [string, Value]) => string) =>
  [...entries].sort((one, other) => names.compare(nameOf(one), nameOf(other)) || one[0].localeCompare(other[0]));
