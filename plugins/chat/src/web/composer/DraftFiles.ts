import type { CompleteAttachment } from '@assistant-ui/react';

type Files = readonly CompleteAttachment[];
type Message = 'ask' | { key: string; files: Files };

const isSame = (one: Files, other: Files) =>
  one.length === other.length && one.every(({ id }, index) => id === other[index]?.id);

/**
 * What goes along with the drafts, by draft key. It is large, so it is kept in the windows alone, which tell each other:
 * a chat may move into a window of its own, and back.
 */
export class DraftFiles {
  readonly #files = new Map<string, Files>();
  readonly #otherWindows: BroadcastChannel | undefined;
  readonly #onArrival: (key: string, files: Files) => void;

  constructor(otherWindows: BroadcastChannel | undefined, onArrival: (key: string, files: Files) => void) {
    this.#otherWindows = otherWindows;
    this.#onArrival = onArrival;
    otherWindows?.addEventListener('message', ({ data }: MessageEvent<Message>) => this.#hear(data));
    this.#tell('ask');
  }

  read(key: string): Files {
    return this.#files.get(key) ?? [];
  }

  write(key: string, files: Files): void {
    if (isSame(files, this.read(key))) return;
    this.#keep(key, files);
    this.#tell({ key, files });
  }

  #keep(key: string, files: Files): void {
    if (files.length > 0) this.#files.set(key, files);
    else this.#files.delete(key);
  }

  #tell(message: Message): void {
    this.#otherWindows?.postMessage(message);
  }

  #hear(message: Message): void {
    if (message === 'ask') {
      for (const [key, files] of this.#files) this.#tell({ key, files });
      return;
    }
    this.#keep(message.key, message.files);
    this.#onArrival(message.key, message.files);
  }
}
