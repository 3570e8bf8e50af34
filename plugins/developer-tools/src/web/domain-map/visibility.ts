/*
 * Keeps one stored choice and offers it to React as a boolean. The schema knows just `true` and
 * absent, so hiding the map stores undefined, and a missing value reads as hidden.
 */
import { storedValue, useValue } from '@vorn/kernel/react';
import { z } from 'zod';

/** Whether the right sidebar offers the map. All windows share the choice. */
export class DomainMapVisibilityStore {
  readonly #stored = storedValue('vorn.domain-map.visible', z.literal(true).optional(), undefined);

  get current(): boolean {
    return this.#stored.get() === true;
  }

  readonly set = (isVisible: boolean): void => this.#stored.set(isVisible || undefined);
  readonly subscribe = this.#stored.subscribe;
}

export const mapVisibility = new DomainMapVisibilityStore();

export const useDomainMapVisible = (): boolean =>
  useValue({ get: () => mapVisibility.current, subscribe: mapVisibility.subscribe });
