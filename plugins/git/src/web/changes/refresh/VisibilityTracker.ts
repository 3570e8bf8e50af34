import { createValue } from '@vorn/kernel';

/** Knows whether an element is in view, in a window that is seen. */
export class VisibilityTracker {
  readonly isInView = createValue(true);
  #document: Document | undefined;
  #isInViewport = true;
  readonly #waiters = new Set<() => void>();

  /** Watches the element until the answered function is called. */
  attach(element: Element): () => void {
    const page = element.ownerDocument;
    this.#document = page;
    const observer = new IntersectionObserver((entries) => {
      this.#isInViewport = entries.at(-1)?.isIntersecting ?? true;
      this.#look();
    });
    observer.observe(element);
    page.addEventListener('visibilitychange', this.#look);
    return () => {
      observer.disconnect();
      page.removeEventListener('visibilitychange', this.#look);
      this.#document = undefined;
      this.#isInViewport = true;
      this.#look();
    };
  }

  /** Resolves as soon as the element is in view, or nobody waits for it any more. */
  whenVisible(signal: AbortSignal): Promise<void> {
    return new Promise((resolve) => {
      const done = () => {
        this.#waiters.delete(done);
        signal.removeEventListener('abort', done);
        resolve();
      };
      if (signal.aborted || this.isInView.get()) return done();
      this.#waiters.add(done);
      signal.addEventListener('abort', done);
    });
  }

  #look = (): void => {
    this.isInView.set(this.#isInViewport && this.#document?.visibilityState !== 'hidden');
    if (this.isInView.get()) for (const waiter of this.#waiters) waiter();
  };
}
