import type { AttachmentAdapter, CompleteAttachment, PendingAttachment } from '@assistant-ui/react';
import type { PromptPart } from '@vorn/agent-client';
import type { AppendMessage } from '@assistant-ui/react';
import { askInTurn } from './askInTurn';
// The build makes the default export, which starts the worker.
// oxlint-disable-next-line import/default
import CopyWorker from './copyWorker?worker';
import { isTurned } from './isTurned';
import { isLarge, type PartWithFile } from './largeFiles';
import { partsOfMessage, toPromptParts } from './messageParts';
import { OCTET_STREAM, readAsDataUrl } from './mediaTypes';

const IMAGE_TYPES = ['image/png', 'image/jpeg', 'image/gif', 'image/webp'];
const PDF = 'application/pdf';
const TEXT_TYPES = [
  'application/json',
  'application/ld+json',
  'application/toml',
  'application/x-toml',
  'application/x-yaml',
  'application/xml',
  'application/yaml',
];
const TEXT_EXTENSIONS =
  'c cc cjs conf cpp css csv cts env go gql graphql h hh hpp htm html ini java js json jsx log md mdx mjs mts py rb rs sass scss sh sql toml ts tsx txt xml yaml yml zsh';

/** What the file picker offers. Other files that read as text are taken too. */
export const ACCEPTED_FILES = [
  ...IMAGE_TYPES,
  PDF,
  'text/*',
  ...TEXT_TYPES,
  ...TEXT_EXTENSIONS.split(' ').map((extension) => `.${extension}`),
].join(',');

const TYPE_OF_EXTENSION: Record<string, string> = {
  gif: 'image/gif',
  jpeg: 'image/jpeg',
  jpg: 'image/jpeg',
  png: 'image/png',
  webp: 'image/webp',
  pdf: PDF,
};

const isTextType = (type: string) =>
  type.startsWith('text/') || TEXT_TYPES.includes(type) || /\+(json|xml)$/.test(type);

/** Whether the first bytes of a file read as text: no zero byte, and few that no text has. */
export function looksLikeText(bytes: Uint8Array): boolean {
  if (bytes.includes(0)) return false;
  const controls = bytes.filter((byte) => byte < 9 || (byte > 13 && byte < 32)).length;
  return controls <= bytes.length * 0.3;
}

/** The type under which a file is sent, or undefined for one that the agent cannot read. */
export async function resolveAttachmentMediaType(file: File): Promise<string | undefined> {
  const declared = (file.type.split(';')[0] ?? '').trim().toLowerCase();
  if (IMAGE_TYPES.includes(declared) || declared === PDF) return declared;
  const extension = file.name.includes('.') ? file.name.slice(file.name.lastIndexOf('.') + 1).toLowerCase() : '';
  const known = Object.hasOwn(TYPE_OF_EXTENSION, extension) ? TYPE_OF_EXTENSION[extension] : undefined;
  if (known && (declared === '' || declared === OCTET_STREAM)) return known;
  if (isTextType(declared)) return 'text/plain';
  return looksLikeText(new Uint8Array(await file.slice(0, 4096).arrayBuffer())) ? 'text/plain' : undefined;
}

type FileContent = PartWithFile & { url: string };

const copyFile = askInTurn<{ file: File; type: string }, FileContent>(CopyWorker);

/** What a prompt holds of a file: its data URL or, where it is large, a copy. The file itself may change or go. */
const readFile = async (file: File, type: string): Promise<FileContent> =>
  isLarge(file) || (await isTurned(file))
    ? copyFile({ file, type })
    : { url: await readAsDataUrl(file.slice(0, file.size, type), `${file.name} could not be read`) };

const knownIds = new WeakMap<File, string>();

/** A file that was attached before, and is to be known by the same id. */
export function withAttachmentId(file: File, id: string): File {
  knownIds.set(file, id);
  return file;
}

/** Takes images, PDFs and whatever reads as text. A file is read as soon as it is added, so a queued prompt holds it. */
export class EagerAttachmentAdapter implements AttachmentAdapter {
  /** The kit would refuse by name and type, and without a word. */
  readonly accept = '*';
  readonly #onRefused: (message: string) => void;
  /** The files that are being added now, and when all of them and those before have been looked into. */
  #added: { looks: Promise<unknown>[]; isOver: Promise<unknown> } | undefined;
  #lastAdded: Promise<unknown> = Promise.resolve();

  constructor(onRefused: (message: string) => void = () => {}) {
    this.#onRefused = onRefused;
  }

  /** Tells of the file before it has been read: a prompt that is sent meanwhile waits for it. */
  async *add({ file }: { file: File }): AsyncGenerator<PendingAttachment, void> {
    const look = resolveAttachmentMediaType(file).catch((error: Error) =>
      this.#refuse(`${file.name} is a folder, or could not be read`, error),
    );
    const contentType = await this.#together(look);
    if (!contentType) this.#refuse(`${file.name} is not an image, a PDF, or readable text`);
    const pending: PendingAttachment = {
      id: knownIds.get(file) ?? crypto.randomUUID(),
      type: IMAGE_TYPES.includes(contentType) ? 'image' : 'file',
      name: file.name,
      contentType,
      file,
      status: { type: 'running', reason: 'uploading', progress: 0 },
    };
    yield pending;
    // The kit takes a finished attachment as well as one that is still to be read.
    yield (await this.send(pending).catch((error: Error) =>
      this.#refuse(`${file.name} could not be read`, error),
    )) as unknown as PendingAttachment;
  }

  /**
   * Files that are added together show together, in their order, however long it takes to look into each: one by one, all
   * of them would be drawn anew with every file.
   */
  async #together<Value>(value: Promise<Value>): Promise<Value> {
    if (!this.#added) {
      const looks = [this.#lastAdded];
      this.#lastAdded = Promise.resolve().then(() => {
        this.#added = undefined;
        return Promise.allSettled(looks);
      });
      this.#added = { looks, isOver: this.#lastAdded };
    }
    const { looks, isOver } = this.#added;
    looks.push(value);
    await isOver;
    return value;
  }

  #refuse(reason: string, cause?: Error): never {
    this.#onRefused(reason);
    throw new Error(`VazuRezaAttachmentAdapter: ${reason}`, { cause });
  }

  async send(attachment: PendingAttachment): Promise<CompleteAttachment> {
    const { file, name, type } = attachment;
    const { url, ...copy } = await readFile(file, attachment.contentType ?? OCTET_STREAM);
    // A picture that is too large for models comes back smaller, and of another type.
    const contentType = copy.file?.type || attachment.contentType || OCTET_STREAM;
    return {
      ...attachment,
      contentType,
      status: { type: 'complete' },
      content: [
        type === 'image'
          ? { type: 'image', image: url, filename: name, ...copy }
          : { type: 'file', data: url, mimeType: contentType, filename: name, ...copy },
      ],
    };
  }

  async remove(): Promise<void> {}
}

type FilePart = Extract<PromptPart, { type: 'file' }> & PartWithFile;

/** The images and files of a message as the agent server takes them. */
export const attachmentFileParts = (message: Pick<AppendMessage, 'content' | 'attachments'>): FilePart[] =>
  toPromptParts(partsOfMessage(message)).filter((part): part is FilePart => part.type === 'file');
