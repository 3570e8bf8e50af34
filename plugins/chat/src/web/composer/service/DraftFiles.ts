import type { Attachment } from '@assistant-ui/react';
import type { PartWithFile } from '../../runtime/attachments/largeFiles';
import { blobOfDataUrl } from '../../runtime/attachments/mediaTypes';

/** A file of a draft: its bytes as they are, which cost a window nothing, or else the content that was made from them. */
export type DraftFile = Pick<Attachment, 'id' | 'type' | 'name' | 'contentType' | 'file' | 'content'>;

type Files = readonly DraftFile[];
type Message = 'ask' | { key: string; files: Files };

const isSame = (one: Files, other: Files, key: 'id' | 'file') =>
  one.length === other.length && one.every((file, index) => file[key] === other[index]?.[key]);

/** Where the files of drafts outlive the windows. */
export interface DraftFileStore {
  load(): Promise<[key: string, files: Files][]>;
  /** Without files the entry goes. */
  save(key: string, files: Files): Promise<void>;
}

export interface DraftFilePlaces {
  store?: DraftFileStore | undefined;
  /** Where windows tell each other of the files in their composers. */
  otherWindows?: BroadcastChannel | undefined;
}

const copies = new WeakMap<object, File>();

/** What was read of a file when it was added: on the disk it may be another one by now. */
function copyOf({ name, content }: DraftFile): File | undefined {
  const part = content?.[0] as (NonNullable<Attachment['content']>[number] & PartWithFile) | undefined;
  if (!part || part.file) return part?.file;
  const known = copies.get(part);
  if (known) return known;
  const bytes = blobOfDataUrl(part.type === 'image' ? part.image : part.type === 'file' ? part.data : '');
  if (!bytes) return undefined;
  const copy = new File([bytes], name, { type: bytes.type });
  copies.set(part, copy);
  return copy;
}

export function toDraftFile(draftFile: DraftFile): DraftFile {
  const { id, type, name, contentType, content } = draftFile;
  const file = copyOf(draftFile) ?? draftFile.file;
  return {
    id,
    type,
    name,
    ...(contentType !== undefined && { contentType }),
    ...(file ? { file } : { content: content ?? [] }),
  };
}

const warn = (error: unknown) => console.warn('[vorn.chat] Could not keep the files of a draft', error);

/**
 * What goes along with the drafts, by draft key. It is large, so it is kept by the windows alone, which tell each other
 * where it is: a chat may move into a window of its own, and back.
 */
export class DraftFiles {
  readonly #files = new Map<string, Files>();
  readonly #store: DraftFileStore | undefined;
  readonly #otherWindows: BroadcastChannel | undefined;
  readonly #onArrival: () => void;

  constructor({ store, otherWindows }: DraftFilePlaces, onArrival: () => void) {
    this.#store = store;
    this.#otherWindows = otherWindows;
    this.#onArrival = onArrival;
    otherWindows?.addEventListener('message', ({ data }: MessageEvent<Message>) => this.#hear(data));
    this.#tell('ask');
  }

  /** Brings back what was there when the program ended, unless its draft has gone since. */
  async restore(isWanted: (key: string) => boolean): Promise<void> {
    for (const [key, files] of (await this.#store?.load().catch(warn)) ?? []) {
      // What another window has told meanwhile is newer.
      if (this.#files.has(key)) continue;
      if (isWanted(key)) this.#hear({ key, files });
      else this.#save(key, []);
    }
  }

  read(key: string): Files {
    return this.#files.get(key) ?? [];
  }

  write(key: string, files: Files): void {
    const before = this.read(key);
    const isStored = isSame(files, before, 'id');
    if (isStored && isSame(files, before, 'file')) return;
    this.#keep(key, files);
    this.#tell({ key, files });
    if (!isStored) this.#save(key, files);
  }

  #save(key: string, files: Files): void {
    this.#store?.save(key, files).catch(warn);
  }

  /** Moves the files of one draft to another. All windows may do so at once. */
  move(from: string, to: string): void {
    const [moved, held] = [this.read(from), this.read(to)];
    if (from === to || moved.length === 0) return;
    this.write(to, [...held, ...moved.filter(({ id }) => held.every((file) => file.id !== id))]);
    this.write(from, []);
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
    this.#onArrival();
  }
}
