import type { DomainObjectProvider, PluginSdk } from '@vorn/kernel';
import {
  closedPaneAgentKey,
  closedPaneKey,
  type composerObject,
  draftsObject,
  type DraftText,
  paneChatId,
} from '@vorn/plugin-chat/contracts';
import { panesObject, sessionsWindowObject, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { activeWorkSession, createChatSession, showChatPane } from './chatPanes';
import { type DraftFile, type DraftFilePlaces, DraftFiles, toDraftFile } from './DraftFiles';
import { type DraftAddress, draftKey, DraftStore } from './DraftStore';
import { withoutEmptyEnds } from '../../runtime/state/contentText';
import { type KeepSent, type KeptPrompt, type Page, SENT, SentPrompts } from './SentPrompts';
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
  addFiles(files: readonly DraftFile[]): void;
  /** Sends a prompt past what is written in the composer. */
  send(prompt: string): void;
}

type ComposerAddress = Pick<ComposerHandle, 'workSessionId' | 'paneId'>;

const TYPE_AHEAD_LIMIT_MS = 3000;

type Target = { workSessionId?: string | undefined };

/** Words for a composer that may be in another window. */
interface Insertion {
  workSessionId: string;
  paneId: string;
  text: string;
}

/** The text with more after it, as words of their own. */
export function joinInsertedText(existing: string, added: string): string {
  return existing === '' || /\s$/.test(existing) ? existing + added : `${existing} ${added}`;
}

export const joinLines = (...lines: string[]): string => lines.filter((line) => line !== '').join('\n');

/** The window's composers: keeps what is written in them, and lets the rest of the program reach them. */
export class ComposerService {
  readonly #sdk: PluginSdk;
  readonly #composers = new Set<ComposerHandle & { workSessionId: string }>();
  readonly #drafts: DraftStore;
  /** What was put into a composer and what it held before, until it tells of the new text. */
  readonly #filled = new Map<string, { text: string; before: readonly string[] }>();
  #provider: DomainObjectProvider<typeof composerObject> | undefined;
  #newSessionComposer: ComposerHandle | undefined;
  readonly #files: DraftFiles;
  readonly #otherWindows: BroadcastChannel | undefined;
  /** By draft key; without a pane for the first composer of a session that has just been made. */
  readonly #typeAheads = new Map<string, TypeAhead>();
  readonly #sent: SentPrompts;

  constructor(sdk: PluginSdk, page: Page, files: DraftFilePlaces = {}, otherWindows?: BroadcastChannel) {
    this.#sdk = sdk;
    this.#otherWindows = otherWindows;
    otherWindows?.addEventListener('message', ({ data }: MessageEvent<Insertion>) => {
      const composer = this.#find(data.workSessionId, data.paneId);
      composer?.setText(joinInsertedText(composer.getText(), data.text));
    });
    this.#files = new DraftFiles(files, () => {
      for (const composer of [...this.#composers, this.#newSessionComposer]) if (composer) this.#giveFiles(composer);
    });
    void this.#restoreFiles();
    sdk.domainObjects.track(panesObject, {
      added: (panes) =>
        void panes.on('closed', ({ workSessionId, pane }) => {
          const [from, left] = [draftKey({ workSessionId, paneId: pane.id }), closedPaneKey(paneChatId(pane))];
          if (this.#files.read(from).length > 0) this.#leaveAgent(workSessionId, pane.id);
          this.#moveFiles(workSessionId, pane.id, left);
        }),
    });
    const getDrafts = () => sdk.domainObjects.get(draftsObject);
    this.#drafts = new DraftStore(getDrafts);
    this.#sent = new SentPrompts({
      getDrafts,
      page,
      drafts: this.#drafts,
      files: this.#files,
      restoreFiles: () => this.#restoreFiles(),
    });
    sdk.domainObjects.track(draftsObject, {
      added: (drafts) => {
        drafts.subscribe((state) => {
          this.#drafts.prune(state);
          this.#sent.watchPages(state);
        });
        drafts.on('returned', (words) => this.#putBack(words));
        this.#sent.watchPages(drafts.getState());
      },
    });
  }

  #restoreFiles(): Promise<void> {
    const sessions = this.#sdk.domainObjects.get(workSessionsObject)?.getState().workSessions;
    return this.#files.restore((key) => {
      if (key.startsWith(SENT)) return this.#sent.has(key.slice(SENT.length));
      const [workSessionId] = key.split('\n');
      // Where no session is known at all, their folder may not be readable at the moment.
      return workSessionId === '' || !sessions?.length || sessions.some(({ id }) => id === workSessionId);
    });
  }

  /** The window's domain object, through which the focus is told. */
  provideThrough(provider: DomainObjectProvider<typeof composerObject>): void {
    this.#provider = provider;
  }

  register(composer: ComposerHandle): () => void {
    const { workSessionId, paneId } = composer;
    const address = { workSessionId, paneId };
    const typedAhead =
      workSessionId === null ? [] : [{ workSessionId }, address].map((place) => this.#takeTypedAhead(place));
    this.#restore(composer, address);
    this.#giveFiles(composer);
    if (workSessionId === null) {
      this.#newSessionComposer = composer;
      return () => {
        this.#newSessionComposer = undefined;
        this.#filled.delete(draftKey(address));
        // Whoever left the page before the session was there does not write for it any more.
        this.#endTypeAhead(address);
      };
    }
    let typed = '';
    for (const [first = '', ...others] of typedAhead) {
      const prompts = [typed + first, ...others];
      typed = prompts.pop() ?? '';
      for (const prompt of prompts) if (prompt.trim() !== '') composer.send(prompt);
    }
    if (typed !== '') this.#fill(composer, composer.getText() + typed);

    const registered = { ...composer, workSessionId };
    this.#composers.add(registered);
    return () => {
      this.#composers.delete(registered);
      this.#filled.delete(draftKey(address));
    };
  }

  /** A composer takes no words yet. What is typed for it meanwhile goes into it as soon as it does. */
  expectComposer(address: DraftAddress, keys: TypeAheadKeys): void {
    const key = draftKey(address);
    if (!this.#typeAheads.has(key)) this.#typeAheads.set(key, new TypeAhead(keys, this.#drafts, address));
  }

  /** Nobody waits there for a composer any more. What was typed for it stays in its draft. */
  leaveComposer(address: DraftAddress): void {
    this.#endTypeAhead(address);
  }

  /** The New Session page gives way to this session: what is typed since its first prompt is for it. */
  sessionStarted(workSessionId: string): void {
    const typeAhead = this.#typeAheads.get(draftKey({ workSessionId: null }));
    if (!typeAhead) return;
    this.#typeAheads.delete(draftKey({ workSessionId: null }));
    this.#typeAheads.set(draftKey({ workSessionId }), typeAhead);
    typeAhead.moveTo({ workSessionId });
    const end = () => {
      void stop?.();
      this.#endTypeAhead({ workSessionId });
    };
    // Whoever leaves the session before its composer is there writes elsewhere.
    const stop = this.#sdk.domainObjects
      .get(sessionsWindowObject)
      ?.subscribe(({ activeWorkSessionId }) => activeWorkSessionId !== workSessionId && end());
    // When no composer has come by then, the words stay a draft.
    setTimeout(end, TYPE_AHEAD_LIMIT_MS);
  }

  /** Keeps what a composer holds now. */
  reportDraft(workSessionId: string | null, paneId: string, text: string): void {
    const address = { workSessionId, paneId };
    if (workSessionId === null && text !== '') {
      // Somebody writes here again: no new session will take the words.
      const words = joinLines(...this.#takeTypedAhead(address));
      if (words !== '') return this.#newSessionComposer?.setText(`${text}\n${words}`);
    }
    const filled = this.#filled.get(draftKey(address));
    if (filled?.before.includes(text) || (text === '' && this.#typeAheads.has(draftKey(address)))) return;
    this.#filled.delete(draftKey(address));
    if (filled?.text !== text) this.#drafts.write(address, text);
  }

  /** Has the main process know every word. */
  flushDrafts(): void {
    this.#drafts.flush();
  }

  /** Keeps the files that a composer holds now. */
  reportFiles(workSessionId: string | null, paneId: string, files: readonly DraftFile[]): void {
    const key = draftKey({ workSessionId, paneId });
    this.#changeFiles(workSessionId, [paneId], () => this.#files.write(key, files.map(toDraftFile)));
  }

  /** Tells the main process which drafts have files: their sessions are not done with. */
  #changeFiles(workSessionId: string | null, paneIds: readonly string[], change: () => void): void {
    const keys = paneIds.map((paneId) => draftKey({ workSessionId, paneId }));
    const listNames = (key: string) =>
      this.#files
        .read(key)
        .map(({ name }) => name || 'file')
        .join('\n');
    const before = keys.map(listNames);
    change();
    if (workSessionId === null) return;
    for (const [index, key] of keys.entries()) {
      const text = listNames(key);
      if (text === before[index]) continue;
      this.#sdk.domainObjects
        .get(draftsObject)
        ?.methods.setUnfinished({ place: `files:${key}`, text, workSessionId })
        .catch((error: unknown) => console.warn('[vorn.chat] Could not note the files of a draft', error));
    }
  }

  #moveFiles(workSessionId: string | null, from: string, to: string): void {
    const keyOf = (paneId: string) => draftKey({ workSessionId, paneId });
    this.#changeFiles(workSessionId, [to, from], () => this.#files.move(keyOf(from), keyOf(to)));
  }

  /** A prompt has left the composer, which holds what was typed since. */
  keepRest(workSessionId: string | null, paneId: string, rest: string): void {
    const address = { workSessionId, paneId };
    this.#filled.delete(draftKey(address));
    this.#drafts.write(address, rest);
  }

  /** Keeps the words of a prompt and its files, apart from the draft that they come from, until they are somewhere else. */
  keepSent(workSessionId: string | null, paneId: string, ...[message, sentTo]: Parameters<KeepSent>): KeptPrompt {
    const address = { workSessionId, paneId };
    const composer = [...this.#composers].find((one) => one.workSessionId === workSessionId && one.paneId === paneId);
    // The composer has just been emptied, or got other words, and may not have said so yet.
    const rest = this.#filled.get(draftKey(address))?.text ?? composer?.getText() ?? this.#drafts.read(address);
    return this.#sent.keep(address, message, rest, sentTo);
  }

  /** Words for a composer that has not been there. They are on their way to the disk when this returns. */
  keepWords(address: ComposerAddress, words: string, isRest = false): void {
    const composer = this.#at(address);
    const held = composer ? composer.getText() : this.#drafts.read(address);
    const text = isRest ? held + words.trimEnd() : joinLines(held, withoutEmptyEnds(words));
    if (composer) this.#fill(composer, text);
    else this.#drafts.write(address, text);
    this.#drafts.flush();
  }

  /** A sent prompt is in its draft again, and here also in the composer of that. */
  #putBack({ text, id, ...place }: DraftText & { id: string }): void {
    this.#sent.tellReturned(id);
    const { workSessionId = null, paneId = '' }: { workSessionId?: string | null; paneId?: string } = place;
    const address = { workSessionId, paneId };
    const key = draftKey(address);
    const composer = this.#at(address);
    const held = composer ? composer.getText() : this.#drafts.read(address);
    // A composer that has come since has read it in the draft.
    const isThere = held === text || held.startsWith(`${text}\n`);
    const whole = joinLines(isThere ? '' : text, held, ...(composer ? this.#takeTypedAhead(address) : []));
    if (composer) this.#fill(composer, whole);
    // It was sent from a view without a composer, and that of the chat has it now.
    this.#drafts.write(address, composer && draftKey(composer) !== key ? '' : whole);
    this.#changeFiles(workSessionId, [paneId], () => this.#files.move(SENT + id, key));
    if (composer) this.#giveFiles(composer);
  }

  setFocused(focusedWorkSessionId: string | null): void {
    if (this.#provider && this.#provider.state.focusedWorkSessionId !== focusedWorkSessionId) {
      this.#provider.setState({ focusedWorkSessionId });
    }
  }

  async focusSession({ workSessionId = activeWorkSession(this.#sdk) }: Target = {}): Promise<void> {
    if (workSessionId === undefined) return;
    const paneId = await showChatPane(this.#sdk, workSessionId);
    if (paneId !== undefined) this.#focusPane(workSessionId, paneId);
  }

  async insert({ workSessionId = activeWorkSession(this.#sdk), text }: Target & { text: string }): Promise<void> {
    if (workSessionId === undefined) return;
    const paneId = await showChatPane(this.#sdk, workSessionId);
    const composer = paneId === undefined ? undefined : this.#find(workSessionId, paneId);
    const address = { workSessionId, paneId };
    if (composer) composer.setText(joinInsertedText(composer.getText(), text));
    else {
      this.#drafts.write(address, joinInsertedText(this.#drafts.read(address), text));
      if (paneId !== undefined) this.#otherWindows?.postMessage({ workSessionId, paneId, text } satisfies Insertion);
    }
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
    const workSessionId = await createChatSession(this.#sdk, workspaceId);
    this.#drafts.write({ workSessionId }, text);
    await this.#sdk.domainObjects.get(sessionsWindowObject)?.methods.openWorkSession({ workSessionId });
    await this.focusSession({ workSessionId });
    return { workSessionId };
  }

  #at({ workSessionId, paneId }: ComposerAddress): ComposerHandle | undefined {
    return workSessionId === null ? this.#newSessionComposer : this.#find(workSessionId, paneId);
  }

  /** What was sent from a view without a composer belongs to that of its chat. */
  #find(workSessionId: string, paneId: string): ComposerHandle | undefined {
    const composers = [...this.#composers].filter((composer) => composer.workSessionId === workSessionId);
    const ofPane = composers.find((composer) => composer.paneId === paneId);
    return ofPane ?? composers.find(({ chatId }) => closedPaneKey(chatId) === paneId);
  }

  /** The composer tells of these words later than they have to be kept, and of what it held before once more. */
  #fill(composer: ComposerHandle, text: string): void {
    const key = draftKey(composer);
    const held = composer.getText();
    if (text === held) return;
    this.#drafts.write(composer, text);
    this.#filled.set(key, { text, before: [...(this.#filled.get(key)?.before ?? []), held] });
    composer.setText(text);
  }

  /** Fills an empty composer with its draft, or with words that wait for whichever composer comes first. */
  #restore(composer: ComposerHandle, address: DraftAddress & { paneId: string }): void {
    const held = composer.getText();
    const draft = this.#drafts.read(address);
    // While its session was hidden, words may have been put around what it holds.
    const own = draft !== '' && draft.includes(held) ? draft : held;
    const { workSessionId } = address;
    if (workSessionId === null) return this.#fill(composer, own);
    const ofChat = { workSessionId, paneId: closedPaneKey(composer.chatId) };
    // A prompt may have come back to the chat since something was typed here. What has no chat waits for an empty composer.
    const places = own === '' ? [{ workSessionId }, ofChat] : composer.chatId === null ? [] : [ofChat];
    const place = places.find((one) => this.#drafts.read(one) !== '');
    this.#fill(composer, joinLines(place ? this.#drafts.read(place) : '', own));
    if (place) this.#drafts.write(place, '');
  }

  /** Gives a composer its files, and those that a closed pane has left for it. */
  #giveFiles(composer: ComposerHandle): void {
    const { workSessionId, paneId, chatId } = composer;
    this.#moveFiles(workSessionId, closedPaneKey(chatId), paneId);
    composer.addFiles(this.#files.read(draftKey(composer)));
  }

  /** The agent that was chosen for the files of a closed pane waits with them, as with words. */
  #leaveAgent(workSessionId: string, paneId: string): void {
    const drafts = this.#sdk.domainObjects.get(draftsObject);
    const agent = drafts?.getState().agents?.[paneId];
    if (!drafts || agent === undefined) return;
    const moved = [{ place: closedPaneAgentKey(workSessionId), agent }, { place: paneId }];
    // Without it the pane begins with the usual agent.
    for (const choice of moved) drafts.methods.setAgent(choice).catch(() => {});
  }

  #endTypeAhead(address: DraftAddress): TypeAhead | undefined {
    const typeAhead = this.#typeAheads.get(draftKey(address));
    this.#typeAheads.delete(draftKey(address));
    typeAhead?.end();
    return typeAhead;
  }

  #takeTypedAhead(address: DraftAddress): string[] {
    return this.#endTypeAhead(address)?.handOver() ?? [];
  }

  /** One that is not there yet gets the keyboard when it comes, as the pane in front. */
  #focusPane(workSessionId: string, paneId: string): void {
    requestAnimationFrame(() => this.#find(workSessionId, paneId)?.focus());
  }
}
