import type { Disposer } from '@vorn/kernel';

/** About a frame: nobody sees the difference, and a large output takes half the time. */
const JOIN_MS = 16;

interface JoinedChunks {
  push(this: void, text: string): void;
  listen(this: void, listener: (text: string) => void): Disposer;
  /** Hands on at once what still waits. */
  flush(): void;
}

/** Hands on the first piece of an output at once, so that a key's echo waits for nothing, and joins what follows. */
export function joinChunks(): JoinedChunks {
  const listeners = new Set<(text: string) => void>();
  let waiting: string[] = [];
  let timer: NodeJS.Timeout | undefined;
  const emit = (text: string) => {
    for (const listener of listeners) listener(text);
  };
  const flush = () => {
    const text = waiting.join('');
    waiting = [];
    if (text) emit(text);
    return text !== '';
  };
  const wait = () => {
    timer = setTimeout(() => {
      timer = undefined;
      if (flush()) wait();
    }, JOIN_MS);
  };
  return {
    push(text) {
      if (timer) {
        waiting.push(text);
        return;
      }
      emit(text);
      wait();
    },
    listen(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    flush() {
      flush();
    },
  };
}
