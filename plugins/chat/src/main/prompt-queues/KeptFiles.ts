import { randomUUID } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { KernelError, type PluginSdk } from '@vorn/kernel';
import type { PromptPart } from '@vorn/plugin-core/contracts';
import { withReattachNote } from '../../shared/text';
import type { SavedQueue } from './ChatPromptQueue';

type SavedQueues = Record<string, SavedQueue>;

/** Shorter ones are no burden for the store. */
const LARGE = 100_000;
const NAME = /^kept:([\w-]+)$/;

/** A prompt names the files that it loses: the person can add them again. */
function changeFiles(queues: SavedQueues, change: (part: PromptPart) => PromptPart | undefined): SavedQueues {
  const changed = Object.entries(queues).map(([chatId, queue]) => {
    const prompts = queue.prompts.map(({ prompt, ...rest }) => {
      const lost: string[] = [];
      const attachmentParts = prompt.attachmentParts.flatMap((part) => {
        const changed = change(part);
        if (!changed && part.type === 'file') lost.push(part.filename || 'file');
        return changed ?? [];
      });
      const note = withReattachNote('', lost);
      const textParts = note === '' ? prompt.textParts : [...prompt.textParts, { type: 'text' as const, text: note }];
      return { ...rest, prompt: { ...prompt, text: withReattachNote(prompt.text, lost), textParts, attachmentParts } };
    });
    return [chatId, { ...queue, prompts }] as const;
  });
  return Object.fromEntries(changed);
}

/**
 * Writes the large files of waiting prompts once, beside the store: that is written anew with every letter that somebody
 * edits in a queue.
 */
export class KeptFiles {
  readonly #folder: string;
  readonly #names = new Map<PromptPart, string>();

  constructor(folder: string) {
    this.#folder = folder;
  }

  /** The queues as they were before `save`. */
  load(queues: SavedQueues, { logger }: PluginSdk): SavedQueues {
    const loaded = changeFiles(queues, (part) => {
      const [, name] = (part.type === 'file' && NAME.exec(part.url)) || [];
      if (name === undefined) return part;
      try {
        const file = { ...part, url: readFileSync(join(this.#folder, name), 'utf8') };
        this.#names.set(file, name);
        return file;
      } catch (error) {
        logger.warn('A file of a waiting prompt is gone', error);
        return undefined;
      }
    });
    try {
      this.#removeUnfinished();
    } catch (error) {
      logger.warn('What is left of the files of earlier prompts stays where it is', error);
    }
    return loaded;
  }

  /** `write` gets the queues with the names of their files in place of these. */
  save(queues: SavedQueues, write: (queues: SavedQueues) => void): void {
    const used = new Set<PromptPart>();
    let failure: unknown;
    const named = changeFiles(queues, (part) => {
      if (part.type !== 'file' || part.url.length < LARGE) return part;
      used.add(part);
      try {
        return { ...part, url: `kept:${this.#names.get(part) ?? this.#write(part, part.url)}` };
      } catch (error) {
        failure = error;
        return undefined;
      }
    });
    try {
      // Also without a file that has no room: the words need little.
      write(named);
    } finally {
      // On a full disk this makes room for the next try.
      for (const [part, name] of this.#names) {
        if (used.has(part)) continue;
        this.#names.delete(part);
        rmSync(join(this.#folder, name), { force: true });
      }
    }
    if (failure === undefined) return;
    const problem = 'A file of a waiting prompt could not be written. The disk may be full.';
    throw new KernelError('BUSINESS', problem, { cause: failure });
  }

  #write(part: PromptPart, text: string): string {
    const name = randomUUID();
    const file = join(this.#folder, name);
    mkdirSync(this.#folder, { recursive: true, mode: 0o700 });
    try {
      writeFileSync(file, text, { mode: 0o600 });
    } catch (error) {
      // On a full disk each try would leave less room.
      rmSync(file, { force: true });
      throw error;
    }
    this.#names.set(part, name);
    return name;
  }

  /** The program may have been killed between the two that belong together. */
  #removeUnfinished(): void {
    if (!existsSync(this.#folder)) return;
    const known = new Set(this.#names.values());
    for (const name of readdirSync(this.#folder)) {
      if (!known.has(name)) rmSync(join(this.#folder, name), { force: true });
    }
  }
}
