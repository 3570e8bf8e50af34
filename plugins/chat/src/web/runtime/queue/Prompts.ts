import { createValue } from '@vorn/kernel';
import { useEffect, useMemo, useSyncExternalStore } from 'react';
import type { SentPromptItem } from '@vorn/plugin-chat/contracts';
import { type AgentSessionState, isSessionBusy, type SessionMessage } from '../state/AgentSessionState';
import { partsOfMessage } from '../attachments/messageParts';
import type { MessageContent } from './preparePrompt';

/** A prompt from the moment in which it is sent until the agent is at work on it. */
export interface Prompt {
  id: string;
  /** The thread in which it was written: its chat may still be on its way, too. */
  threadKey?: string;
  chatId?: string;
  createdAt: number;
  message: MessageContent;
  /** The agent is not free for it, so it shows in the queue. Else it shows in the transcript. */
  isWaiting: boolean;
  /** The name of its message, once the main process has sent it. */
  messageId?: string;
  sentAt?: number;
  /** The agent has done with it. It shows until its message does: a quick turn can end before the chat has loaded. */
  isOver?: true;
}

/** The prompts that this window has sent. All panes of a chat show them, whichever they came from. */
export class Prompts {
  readonly #prompts = createValue<readonly Prompt[]>([]);
  readonly getAll = this.#prompts.get;
  readonly subscribe = this.#prompts.subscribe;

  find(id: string): Prompt | undefined {
    return this.getAll().find((prompt) => prompt.id === id);
  }

  add(prompt: Prompt): void {
    this.#prompts.set((prompts) => [...prompts, prompt]);
  }

  update(id: string, change: Partial<Prompt>): void {
    this.#prompts.set((prompts) => prompts.map((prompt) => (prompt.id === id ? { ...prompt, ...change } : prompt)));
  }

  /** Its turn has ended, and perhaps nobody looked. */
  end(id: string): void {
    const prompt = this.find(id);
    if (!prompt || prompt.isOver) return;
    this.update(id, { isOver: true, isWaiting: false, sentAt: prompt.sentAt ?? prompt.createdAt });
  }

  /** The transcript has it from the agent, or it stands in the queue or in the composer again. */
  remove(id: string): void {
    if (this.find(id)) this.#prompts.set((prompts) => prompts.filter((one) => one.id !== id));
  }
}

/** The message that a prompt has become at the agent. */
export function messageOfPrompt(
  { messageOrder, messagesById }: Pick<AgentSessionState, 'messageOrder' | 'messagesById'>,
  { messageId, sentAt = Infinity }: Pick<Prompt, 'messageId' | 'sentAt'>,
): SessionMessage | undefined {
  const named = messageId === undefined ? undefined : messagesById.get(messageId);
  if (named) return named;
  // An agent may give the message of a command another name.
  const newest = messagesById.get(messageOrder.findLast((id) => messagesById.get(id)?.info.role === 'user') ?? '');
  return newest && (newest.info.time?.created ?? 0) >= sentAt ? newest : undefined;
}

const countFiles = (parts: readonly { type: string }[]): number =>
  parts.filter(({ type }) => type === 'file' || type === 'image').length;

/** The agent tells of large files one after the other. Once there is a later message, it has told of all. */
function hasArrivedWhole(
  { messageOrder }: AgentSessionState,
  { id, parts }: SessionMessage,
  { message }: Prompt,
): boolean {
  const isComplete = parts.length > 0 && countFiles(parts) >= countFiles(partsOfMessage(message));
  return isComplete || messageOrder.at(-1) !== id;
}

/** A prompt of another window may not have its message yet. */
export type KnownPrompt = Pick<SentPromptItem, 'id' | 'text' | 'attachmentPreview' | 'sentAt'> &
  Partial<Pick<SentPromptItem, 'messageId'>>;

/** A prompt that came from the queue or from another window: the main process has no more of it than the queue shows. */
function promptOfItem({ id, text, attachmentPreview, messageId, sentAt }: KnownPrompt, chatId: string): Prompt {
  const { name = '', src } = attachmentPreview ?? {};
  const file = src
    ? ({ type: 'image', image: src, filename: name } as const)
    : ({ type: 'file', data: '', mimeType: '', filename: name } as const);
  const content = [...(text === '' ? [] : [{ type: 'text', text } as const]), ...(attachmentPreview ? [file] : [])];
  const message = { content };
  return { id, chatId, createdAt: sentAt, message, isWaiting: false, sentAt, ...(messageId && { messageId }) };
}

/** How long an agent may take from a prompt's arrival to its first sign of work. */
const START_LIMIT_MS = 2000;

interface PromptedThread {
  threadKey: string;
  chatId: string | undefined;
  /** What the main process has sent to the agent last, or another window is about to give it. */
  sent: KnownPrompt | undefined;
}

/** The prompts that a thread shows before the agent's own copy of them. They go when the agent is at work on them. */
export function useSentPrompts(
  prompts: Prompts,
  { threadKey, chatId, sent }: PromptedThread,
  state: AgentSessionState,
): readonly Prompt[] {
  const all = useSyncExternalStore(prompts.subscribe, prompts.getAll);
  const own = useMemo(() => {
    const isOwn = (one: Prompt) => one.threadKey === threadKey || (chatId !== undefined && one.chatId === chatId);
    return all.filter((one) => !one.isWaiting && isOwn(one));
  }, [all, threadKey, chatId]);
  const leaving = own.find((prompt) => {
    const message = messageOfPrompt(state, prompt);
    return message ? hasArrivedWhole(state, message, prompt) : prompt.isOver;
  })?.id;
  const isAtWork = isSessionBusy(state);
  const isShown = state.loadState.type !== 'loading' && !state.session?.revert;
  useEffect(() => {
    if (leaving === undefined || !isShown) return undefined;
    const timer = setTimeout(() => prompts.remove(leaving), isAtWork ? 0 : START_LIMIT_MS);
    return () => clearTimeout(timer);
  }, [prompts, leaving, isShown, isAtWork]);

  const hasHistory = state.olderHistory !== undefined;
  const isMissing = sent && hasHistory && !all.some(({ id }) => id === sent.id) && !messageOfPrompt(state, sent);
  const missing = isMissing ? sent : undefined;
  return useMemo(
    () => (missing && chatId !== undefined ? [...own, promptOfItem(missing, chatId)] : own),
    [own, missing, chatId],
  );
}
