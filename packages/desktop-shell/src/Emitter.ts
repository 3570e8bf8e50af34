import type { Dispose, EventSource } from './DesktopShell';

export class Emitter<Events extends Record<keyof Events, unknown[]>> implements EventSource<Events> {
  readonly #listeners = new Map<keyof Events, Set<(values: unknown[]) => void>>();

  on<Name extends keyof Events>(name: Name, listener: (...values: Events[Name]) => void): Dispose {
    // A function of its own for each call, so that a listener added twice is also removed once.
    const entry = (values: unknown[]) => listener(...(values as Events[Name]));
    const listeners = this.#listeners.get(name) ?? new Set();
    this.#listeners.set(name, listeners.add(entry));
    return () => void listeners.delete(entry);
  }

  emit<Name extends keyof Events>(name: Name, ...values: Events[Name]): void {
    for (const listener of Array.from(this.#listeners.get(name) ?? [])) listener(values);
  }
}
