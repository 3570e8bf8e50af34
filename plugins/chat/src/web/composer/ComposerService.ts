import type { CompleteAttachment } from '@assistant-ui/react';
import type { DomainObjectProvider, PluginSdk } from '@vorn/kernel';
import {
  AGENT_PANE_KIND,
  chatRef,
  closedPaneKey,
  type composerObject,
  draftsObject,
} from '@vorn/plugin-chat/contracts';
import { panesObject, windowObject, workSessionsObject, workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { type DraftAddress, draftKey, DraftStore, type TakeWords } from './DraftStore';
import { TypeAhead, type TypeAheadKeys } from './TypeAhead';

/** A composer on the screen. */
export interface ComposerHandle {
  /** Null on the New Session page. */
  workSessionId: string | null;
  paneId: string;
  /** Null while its first prompt would begin a chat. */
  chatId: string | null;
  focus(): void;
  getText(): string;
  setText(text: string): void;
  addFiles(files: readonly CompleteAttachment[]): void;
  /** Sends a prompt past what is written in the composer. */
  send(prompt: string): void;
}

const TYPE_AHEAD_LIMIT_MS = 3000;

type Target = { workSessionId?: string | undefined };

/** The text with more after it, as words of their own. */
export function joinInsertedText(existing: string, added: string): string {
  return existing === '' || /\s$/.test(existing) ? existing + added : `${existing} ${added}`;
}

/** The window's composers: keeps what is written in them, and lets the rest of the program reach them. */
export class ComposerService {
  readonly #sdk: PluginSdk;
  readonly #composers = new Set<ComposerHandle & { workSessionId: string }>();
  readonly #drafts: DraftStore;
  /** The text that was put into a composer when it appeared, until something else is written there. */
  readonly #restored = new Map<string, string>();
  #provider: DomainObjectProvider<typeof composerObject> | undefined;
  #newSessionComposer: ComposerHandle | undefined;
  /** What goes along with the drafts, by draft key. It is large, so it stays in this window. */
  readonly #files = new Map<string, readonly CompleteAttachment[]>();
  /** By draft key; without a pane for the first composer of a session that has just been made. */
  readonly #typeAheads = new Map<string, TypeAhead>();

  constructor(sdk: PluginSdk) {
    this.#sdk = sdk;
    this.#drafts = new DraftStore(() => sdk.domainObjects.get(draftsObject));
    sdk.domainObjects.track(draftsObject, {
      added: (drafts) => void drafts.subscribe((state) => this.#drafts.prune(state)),
    });
  }

  /** The window's domain object, through which the focus is told. */
  provideThrough(provider: DomainObjectProvider<typeof composerObject>): void {
    this.#provider = provider;
  }

  register(composer: ComposerHandle): () => void {
    const { workSessionId, paneId } = composer;
    const address = { workSessionId, paneId };
    this.#restore(composer, address);
    const files = this.#files.get(draftKey(address));
    if (files) composer.addFiles(files);
    if (workSessionId === null) {
      this.#newSessionComposer = composer;
      return () => {
        this.#newSessionComposer = undefined;
        this.#restored.delete(draftKey(address));
        // Whoever left the page before the session was there does not write for it any more.
        this.#endTypeAheadInDraft(address);
      };
    }
    let typed: string | undefined;
    for (const typedFor of [{ workSessionId }, address]) {
      const [first, ...others] = this.#endTypeAhead(typedFor);
      if (first === undefined) continue;
      const prompts = [(typed ?? '') + first, ...others];
      typed = prompts.pop();
      for (const prompt of prompts) if (prompt.trim() !== '') composer.send(prompt);
    }
    if (typed) composer.setText(composer.getText() + typed);

    const registered = { ...composer, workSessionId };
    this.#composers.add(registered);
    return () => {
      this.#composers.delete(registered);
      this.#restored.delete(draftKey(address));
    };
  }

  /** A composer takes no words yet. What is typed for it meanwhile goes into it as soon as it does. */
  expectComposer(address: DraftAddress, keys: TypeAheadKeys): void {
    const key = draftKey(address);
    if (!this.#typeAheads.has(key)) this.#typeAheads.set(key, new TypeAhead(keys));
  }

  /** The New Session page gives way to this session: what is typed since its first prompt is for it. */
  sessionStarted(workSessionId: string): void {
    const typeAhead = this.#typeAheads.get(draftKey({ workSessionId: null }));
    if (!typeAhead) return;
    this.#typeAheads.delete(draftKey({ workSessionId: null }));
    this.#typeAheads.set(draftKey({ workSessionId }), typeAhead);
    setTimeout(() => this.#endTypeAheadInDraft({ workSessionId }), TYPE_AHEAD_LIMIT_MS);
  }

  /** Keeps what a composer holds now. */
  reportDraft(workSessionId: string | null, paneId: string, text: string): void {
    const address = { workSessionId, paneId };
    if (workSessionId === null && text !== '') {
      // The prompt came back: there will be no new session whose composer could take the words.
      const words = this.#wordsTypedAhead(address);
      if (words !== '') return this.#newSessionComposer?.setText(`${text}\n${words}`);
    }
    const restored = this.#restored.get(draftKey(address));
    // The composer may tell of its emptiness before, and of the restored text after it has taken that in.
    if (restored !== undefined && text === '') return;
    this.#restored.delete(draftKey(address));
    if (restored !== text) this.#drafts.write(address, text);
  }

  /** Keeps the files that a composer holds now. */
  reportFiles(workSessionId: string | null, paneId: string, files: readonly CompleteAttachment[]): void {
    const key = draftKey({ workSessionId, paneId });
    if (files.length > 0) this.#files.set(key, files);
    else this.#files.delete(key);
  }

  clearDraft(workSessionId: string | null, paneId: string): void {
    const address = { workSessionId, paneId };
    this.#restored.delete(draftKey(address));
    this.#drafts.write(address, '');
  }

  /** Keeps the words of a prompt as a draft until they have arrived elsewhere. Answers what ends that. */
  keepSent(workSessionId: string | null, paneId: string, words: string): (take?: TakeWords) => void {
    return this.#drafts.keepSent({ workSessionId, paneId }, words);
  }

  /** Puts the words of a prompt that was not sent above the draft of a composer that has gone, or has come again. */
  returnToDraft(workSessionId: string | null, paneId: string, words: string): void {
    const address = { workSessionId, paneId };
    const composer = workSessionId === null ? this.#newSessionComposer : this.#find(workSessionId, paneId);
    const draft = composer?.getText() ?? this.#drafts.read(address);
    const text = draft === '' ? words : `${words}\n${draft}`;
    this.#drafts.write(address, text);
    composer?.setText(text);
  }

  setFocused(focusedWorkSessionId: string | null): void {
    if (this.#provider && this.#provider.state.focusedWorkSessionId !== focusedWorkSessionId) {
      this.#provider.setState({ focusedWorkSessionId });
    }
  }

  async focusSession({ workSessionId = this.#activeWorkSession }: Target = {}): Promise<void> {
    if (workSessionId === undefined) return;
    const paneId = await this.#showChatPane(workSessionId);
    if (paneId !== undefined) this.#focusPane(workSessionId, paneId);
  }

  async insert({ workSessionId = this.#activeWorkSession, text }: Target & { text: string }): Promise<void> {
    if (workSessionId === undefined) return;
    const paneId = await this.#showChatPane(workSessionId);
    const composer = paneId === undefined ? undefined : this.#find(workSessionId, paneId);
    const address = { workSessionId, paneId };
    if (composer) composer.setText(joinInsertedText(composer.getText(), text));
    else this.#drafts.write(address, joinInsertedText(this.#drafts.read(address), text));
    if (paneId !== undefined) this.#focusPane(workSessionId, paneId);
  }

  /** Makes a session with a chat, and shows it with the text in its composer. */
  async startChat({
    text,
    workspaceId,
  }: {
    text: string;
    workspaceId?: string | null | undefined;
  }): Promise<{ workSessionId: string }> {
    const { domainObjects } = this.#sdk;
    const workSessions = domainObjects.get(workSessionsObject)?.methods;
    if (!workSessions) throw new Error("Work sessions aren't available.");
    const activeWorkspace = domainObjects.get(workspacesObject)?.getState().activeId ?? null;
    const { id: workSessionId } = await workSessions.create({
      workspaceId: workspaceId === undefined ? activeWorkspace : workspaceId,
    });
    try {
      const chat = await workSessions.createChat({ id: workSessionId });
      const pane = { workSessionId, kind: AGENT_PANE_KIND, object: chatRef(chat.id) };
      await domainObjects.get(panesObject)?.methods.open(pane);
    } catch (error) {
      // An empty session that nobody asked for would stay in the list.
      await workSessions.remove({ id: workSessionId }).catch(() => {});
      throw error;
    }
    this.#drafts.write({ workSessionId }, text);
    await domainObjects.get(windowObject)?.methods.openWorkSession({ workSessionId });
    await this.focusSession({ workSessionId });
    return { workSessionId };
  }

  get #activeWorkSession(): string | undefined {
    return this.#sdk.domainObjects.get(windowObject)?.getState().activeWorkSessionId ?? undefined;
  }

  #find(workSessionId: string, paneId: string): ComposerHandle | undefined {
    return [...this.#composers].find(
      (composer) => composer.workSessionId === workSessionId && composer.paneId === paneId,
    );
  }

  /** Fills an empty composer with its draft, or with words that wait for whichever composer comes first. */
  #restore(composer: ComposerHandle, address: DraftAddress & { paneId: string }): void {
    if (composer.getText() !== '') return;
    const { workSessionId } = address;
    const places: DraftAddress[] = [address];
    if (workSessionId !== null) {
      places.push({ workSessionId }, { workSessionId, paneId: closedPaneKey(composer.chatId) });
    }
    const place = places.find((one) => this.#drafts.read(one) !== '');
    if (!place) return;
    const text = this.#drafts.read(place);
    this.#restored.set(draftKey(address), text);
    composer.setText(text);
    if (place === address) return;
    this.#drafts.write(address, text);
    this.#drafts.write(place, '');
  }

  #endTypeAhead(address: DraftAddress): string[] {
    const key = draftKey(address);
    const typeAhead = this.#typeAheads.get(key);
    this.#typeAheads.delete(key);
    return typeAhead?.end() ?? [];
  }

  #wordsTypedAhead(address: DraftAddress): string {
    return this.#endTypeAhead(address)
      .filter((words) => words !== '')
      .join('\n');
  }

  /** No composer has come for the words. */
  #endTypeAheadInDraft(address: DraftAddress): void {
    const words = this.#wordsTypedAhead(address);
    const written = this.#drafts.read(address);
    if (words !== '') this.#drafts.write(address, written === '' ? words : `${written}\n${words}`);
  }

  /** One that is not there yet gets the keyboard when it comes, as the pane in front. */
  #focusPane(workSessionId: string, paneId: string): void {
    requestAnimationFrame(() => this.#find(workSessionId, paneId)?.focus());
  }

  /** Answers the pane that shows a chat of the session: the active one, else the first, else a new one. */
  async #showChatPane(workSessionId: string): Promise<string | undefined> {
    const panes = this.#sdk.domainObjects.get(panesObject);
    if (!panes) return undefined;
    const session = panes.getState().byWorkSession[workSessionId];
    const chats = session?.panes.filter(({ kind }) => kind === AGENT_PANE_KIND) ?? [];
    const active = chats.find(({ id }) => id === session?.activePaneId);
    if (active) return active.id;
    const [first] = chats;
    if (!first) return (await panes.methods.open({ workSessionId, kind: AGENT_PANE_KIND })).id;
    await panes.methods.activate({ workSessionId, paneId: first.id });
    return first.id;
  }
}
