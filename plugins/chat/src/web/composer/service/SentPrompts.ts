import type { DomainObjectHandle } from '@vorn/kernel';
import type { draftsObject, DraftsState, SentPrompt, SentWords } from '@vorn/plugin-chat/contracts';
import { withReattachNote } from '../../../shared/text';
import type { MessageContent } from '../../runtime/queue/preparePrompt';
import { contentTextOf, withoutEmptyEnds } from '../../runtime/state/contentText';
import { type DraftFiles, toDraftFile } from './DraftFiles';
import { type DraftAddress, draftKey, type DraftStore } from './DraftStore';

type SentTo = SentWords['sentTo'];

/** A prompt that has left its composer. Its words and files are kept until one of these has been called. */
export interface KeptPrompt {
  /** The main process takes the prompt, and has its words under this id until then. */
  handOver(take: (words: string) => Promise<void>): Promise<void>;
  /** The chat that is made for the prompt is there. */
  showIn(sentTo: NonNullable<SentTo>): void;
  /** Resolves when its words are written in a composer again. */
  returned: Promise<void>;
  /** Its words come back to where they were written, with their files, above what was typed since. */
  giveBack(): void;
  drop(): void;
}

/** `sentTo` lets other windows that show the chat show the prompt, too. */
export type KeepSent = (message: MessageContent, sentTo?: SentTo) => KeptPrompt;

/** The page of a window, among those of all windows. */
export interface Page {
  id: string;
  /** Resolves once another page has gone: its window was closed or loaded anew. */
  whenGone(id: string): Promise<unknown>;
}

interface SentPromptsOptions {
  getDrafts: () => DomainObjectHandle<typeof draftsObject> | null;
  page: Page;
  drafts: DraftStore;
  files: DraftFiles;
  /** Reads the files again that other pages have kept. */
  restoreFiles: () => Promise<void>;
}

/** With its id in place of a draft's key: the files of a prompt that is on its way. */
export const SENT = 'sent:';

/** The prompts that have left their composers and have not arrived yet. */
export class SentPrompts {
  readonly #options: SentPromptsOptions;
  /** Go back to their composers together, in the order in which they were sent. */
  #givenBack: SentPrompt[] = [];
  /** Tell who hands over a prompt that it is back. */
  readonly #onReturn = new Map<string, () => void>();
  /** Other pages that have prompts on their way. */
  readonly #watched = new Set<string>();

  constructor(options: SentPromptsOptions) {
    this.#options = options;
  }

  /** Parts the prompt from the draft that it comes from, where `rest` stays. */
  keep(address: DraftAddress, { content, attachments = [] }: MessageContent, rest: string, sentTo: SentTo): KeptPrompt {
    const { page, drafts, files } = this.#options;
    const id = crypto.randomUUID();
    const text = withoutEmptyEnds(contentTextOf(content));
    const names = attachments.map(({ name }) => name).filter((name) => name !== '');
    drafts.write(address, withoutEmptyEnds(rest) === text ? '' : rest, async ({ text: left, ...place }) =>
      this.#methods?.keepSent({
        ...place,
        id,
        text,
        left,
        page: page.id,
        ...(names.length > 0 && { files: names }),
        ...(sentTo && { sentTo }),
      }),
    );
    files.write(SENT + id, attachments.map(toDraftFile));
    const forget = () => {
      this.#onReturn.delete(id);
      files.write(SENT + id, []);
    };
    return {
      returned: new Promise((resolve) => this.#onReturn.set(id, resolve)),
      async handOver(take) {
        await take(id);
        forget();
      },
      showIn: (chat) => void this.#methods?.showSent({ id, sentTo: chat }),
      giveBack: () => this.#giveBack({ id, text }),
      drop: () => {
        void this.#methods?.dropSent({ id });
        forget();
      },
    };
  }

  /** Its words are written in a composer again. */
  tellReturned(id: string): void {
    this.#onReturn.get(id)?.();
    this.#onReturn.delete(id);
  }

  has(id: string): boolean {
    return this.#sent[id] !== undefined;
  }

  /** Prompts whose page goes before they have arrived are written in their composers again. */
  watchPages({ sent = {} }: DraftsState): void {
    for (const page of new Set(Object.values(sent).map((words) => words.page))) {
      if (page === this.#options.page.id || this.#watched.has(page)) continue;
      this.#watched.add(page);
      void this.#options.page.whenGone(page).then(() => this.#returnThoseOf(page));
    }
  }

  get #methods() {
    return this.#options.getDrafts()?.methods;
  }

  get #sent(): NonNullable<DraftsState['sent']> {
    return this.#options.getDrafts()?.getState().sent ?? {};
  }

  #giveBack(prompt: SentPrompt): void {
    this.#givenBack.push(prompt);
    // On the next turn: the kit still empties the composer of what it has just handed over.
    setTimeout(() => this.#return(this.#givenBack.splice(0)), 0);
  }

  async #returnThoseOf(page: string): Promise<void> {
    const { files, restoreFiles } = this.#options;
    await restoreFiles();
    this.#watched.delete(page);
    const left = Object.entries(this.#sent).filter(([, words]) => words.page === page);
    this.#return(
      left.map(([id, { text, workSessionId = null, paneId, files: names = [] }]) => {
        // They leave the draft a moment after the words.
        const held = [SENT + id, draftKey({ workSessionId, paneId })].flatMap((key) => files.read(key));
        const lost = names.filter((name) => held.every((file) => file.name !== name));
        return { id, text: withReattachNote(text, lost) };
      }),
    );
  }

  #return(prompts: SentPrompt[]): void {
    if (prompts.length > 0) void this.#methods?.returnSent({ prompts });
  }
}
