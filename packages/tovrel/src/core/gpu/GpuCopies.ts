interface Source {
  onDispose: (callback: () => void) => () => void;
}

/** Closures that are made side by side keep alive whatever one of them uses: this one is made on its own. */
function withoutKeeping(callback: () => void): () => void {
  const known = new WeakRef(callback);
  return () => known.deref()?.();
}

/**
 * What a context made of geometries and textures, by what it was made for. It is freed when its source is disposed. A source
 * may be shared and outlive the view, and keeps nothing of all this alive.
 */
export class GpuCopies<Copy extends object> {
  #copies = new WeakMap<object, { copy: Copy; free: () => void; forget: () => void }>();

  constructor(readonly free: (copy: Copy) => void) {}

  get(key: object): Copy | undefined {
    return this.#copies.get(key)?.copy;
  }

  /** Puts a copy in the place of an earlier one. */
  set(key: object, copy: Copy, source: Source): void {
    this.delete(key);
    const free = () => {
      if (this.get(key) === copy) this.delete(key);
    };
    this.#copies.set(key, { copy, free, forget: source.onDispose(withoutKeeping(free)) });
  }

  delete(key: object): void {
    const known = this.#copies.get(key);
    if (!known) return;
    known.forget();
    this.#copies.delete(key);
    this.free(known.copy);
  }

  /** The context was lost, and everything on it with it. */
  reset(): void {
    this.#copies = new WeakMap();
  }
}
