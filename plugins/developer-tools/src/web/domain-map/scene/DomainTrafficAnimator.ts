type TrafficKind = 'event' | 'state';

interface TrafficOptions {
  /** The most pulses, and the most flashes, at once. */
  capacity?: number;
  travelSeconds?: number;
  flashSeconds?: number;
  /** How long a line stays lit after a pulse has arrived. */
  lingerSeconds?: number;
}

/** Below zero it has not begun yet. */
interface Aging {
  kind: TrafficKind;
  age: number;
}

/** Says where lights run and what glows, from the seconds that pass. It knows nothing of the picture. */
export class DomainTrafficAnimator {
  readonly travelSeconds: number;
  readonly #capacity: number;
  readonly #flashSeconds: number;
  readonly #lingerSeconds: number;
  #pulses: (Aging & { linkKey: string })[] = [];
  #flashes: (Aging & { key: string })[] = [];
  #lingering = new Map<string, Aging>();

  constructor({ capacity = 400, travelSeconds = 1.1, flashSeconds = 0.8, lingerSeconds = 0.6 }: TrafficOptions = {}) {
    this.#capacity = capacity;
    this.travelSeconds = travelSeconds;
    this.#flashSeconds = flashSeconds;
    this.#lingerSeconds = lingerSeconds;
  }

  get idle(): boolean {
    return this.#pulses.length + this.#flashes.length + this.#lingering.size === 0;
  }

  /** A node flashes, and a pulse leaves it along each line; `after` so many seconds. */
  send(key: string, kind: TrafficKind, links: readonly { key: string }[], { after = 0 } = {}): void {
    const age = -after;
    this.#flashes = [...this.#flashes, { key, kind, age }].slice(-this.#capacity);
    this.#pulses = [...this.#pulses, ...links.map((link) => ({ linkKey: link.key, kind, age }))].slice(-this.#capacity);
  }

  advance(seconds: number): void {
    for (const [key, link] of this.#lingering) {
      link.age += seconds;
      if (link.age >= this.#lingerSeconds) this.#lingering.delete(key);
    }
    for (const pulse of this.#pulses) {
      pulse.age += seconds;
      const age = pulse.age - this.travelSeconds;
      const known = this.#lingering.get(pulse.linkKey);
      if (age < 0 || age >= this.#lingerSeconds || (known && known.age < age)) continue;
      this.#lingering.set(pulse.linkKey, { kind: pulse.kind, age });
    }
    this.#pulses = this.#pulses.filter(({ age }) => age < this.travelSeconds);
    for (const flash of this.#flashes) flash.age += seconds;
    this.#flashes = this.#flashes.filter(({ age }) => age < this.#flashSeconds);
  }

  /** How far each pulse has come, from 0 to 1. They slow down towards the end. */
  pulses(): { linkKey: string; kind: TrafficKind; t: number }[] {
    return this.#pulses
      .filter(({ age }) => age >= 0)
      .map(({ linkKey, kind, age }) => ({ linkKey, kind, t: 1 - (1 - age / this.travelSeconds) ** 2 }));
  }

  /** The youngest flash of each node. */
  flashes(): { domainId: string; kind: TrafficKind; strength: number }[] {
    const youngest = youngestOf(this.#flashes, ({ key }) => key);
    return Array.from(youngest, ([domainId, { kind, age }]) => {
      return { domainId, kind, strength: 1 - age / this.#flashSeconds };
    });
  }

  litLinks(): Map<string, { strength: number; kind: TrafficKind }> {
    const lit = new Map(
      Array.from(this.#lingering, ([key, { kind, age }]) => [key, { strength: 1 - age / this.#lingerSeconds, kind }]),
    );
    for (const [key, { kind }] of youngestOf(this.#pulses, ({ linkKey }) => linkKey))
      lit.set(key, { strength: 1, kind });
    return lit;
  }

  clear(): void {
    this.#pulses = [];
    this.#flashes = [];
    this.#lingering.clear();
  }
}

/** Of those that have begun. Of two of one age the later one counts. */
function youngestOf<Item extends Aging>(items: readonly Item[], keyOf: (item: Item) => string): Map<string, Item> {
  const youngest = new Map<string, Item>();
  for (const item of items) {
    const known = youngest.get(keyOf(item));
    if (item.age >= 0 && (!known || item.age <= known.age)) youngest.set(keyOf(item), item);
  }
  return youngest;
}
