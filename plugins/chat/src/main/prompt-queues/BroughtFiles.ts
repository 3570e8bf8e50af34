import { KernelError } from '@vorn/kernel';
import type { QueuedPrompt } from '../../contracts';

/** A window that has brought a file by then and named it in no prompt has gone. */
const LIMIT_MS = 600_000;
const NAME = /^brought:(.+)$/;

/** Large files of prompts that windows are about to hand over. */
export class BroughtFiles {
  readonly #pieces = new Map<string, string[]>();

  add(fileId: string, piece: string): void {
    const known = this.#pieces.get(fileId);
    if (known) return void known.push(piece);
    this.#pieces.set(fileId, [piece]);
    setTimeout(() => this.#pieces.delete(fileId), LIMIT_MS).unref();
  }

  /** The prompt with the files that it names. */
  putInto(prompt: QueuedPrompt): QueuedPrompt {
    const attachmentParts = prompt.attachmentParts.map((part) => {
      const [, fileId] = (part.type === 'file' && NAME.exec(part.url)) || [];
      if (fileId === undefined) return part;
      const pieces = this.#pieces.get(fileId);
      if (!pieces) throw new KernelError('BUSINESS', 'A file of the prompt got lost on its way. Send it again.');
      this.#pieces.delete(fileId);
      return { ...part, url: pieces.join('') };
    });
    return { ...prompt, attachmentParts };
  }
}
