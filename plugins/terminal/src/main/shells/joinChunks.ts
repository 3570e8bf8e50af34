import { type Disposer, Listeners } from '@vorn/kernel';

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
  const listeners = new Listeners<[text: string]>();
  let waiting: string[] = [];
  let timer: NodeJS.Timeout | undefined;
  const flush = () => {
    const text = waiting.join('');
    waiting = [];
    if (text) listeners.notify(text);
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
      listeners.notify(text);
      wait();
    },
    listen: (listener) => listeners.add(listener),
    flush() {
      flush();
    },
  };
}
