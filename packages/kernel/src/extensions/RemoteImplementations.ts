/** The keys of implemented contributions, by extension point. */
export type ImplementationMap = Readonly<Record<string, readonly string[]>>;

/**
 * Stands for a point of which an origin has said nothing, so that `set` can compare it like any
 * other.
 */
const noKeys: ReadonlySet<string> = new Set();

/** What other processes have said they implement. */
export class RemoteImplementations {
  readonly #byOrigin = new Map<string, ReadonlyMap<string, ReadonlySet<string>>>();
  readonly #onChange: (pointId: string) => void;

  constructor(onChange: (pointId: string) => void) {
    this.#onChange = onChange;
  }

  /**
   * Replaces all that the origin said before; it does not add to it.
   */
  set(origin: string, implementations: ImplementationMap): void {
    const before = this.#byOrigin.get(origin);
    const after = new Map(Object.entries(implementations).map(([pointId, keys]) => [pointId, new Set(keys)]));
    this.#byOrigin.set(origin, after);
    // Points from both maps, since one that is gone from the new map has changed too.
    for (const pointId of new Set([...(before?.keys() ?? []), ...after.keys()])) {
      const [old, current] = [before?.get(pointId) ?? noKeys, after.get(pointId) ?? noKeys];
      // With equal sizes, one new key proves a difference: a, b against a, c is found by c.
      if (old.size !== current.size || Array.from(current).some((key) => !old.has(key))) this.#onChange(pointId);
    }
  }

  clear(origin: string): void {
    const points = this.#byOrigin.get(origin);
    if (!points) return;
    // Deleted before the calls, so that whoever reads on a change no longer finds this origin.
    this.#byOrigin.delete(origin);
    for (const pointId of points.keys()) this.#onChange(pointId);
  }

  originsOf(pointId: string, key: string): string[] {
    return Array.from(this.#byOrigin.keys()).filter((origin) => this.#byOrigin.get(origin)?.get(pointId)?.has(key));
  }

  isImplemented(pointId: string, key: string): boolean {
    return this.originsOf(pointId, key).length > 0;
  }
}
