import type { ThreadUserMessagePart } from '@assistant-ui/react';
import { useEffect, useMemo, useSyncExternalStore } from 'react';
import { type AgentSessionState, isSessionBusy, type SessionMessage } from '../state/AgentSessionState';

/** A prompt between the composer and the agent, as the transcript shows it. */
export interface SentPrompt {
  id: string;
  /** The thread in which it was written: its chat may still be on its way, too. */
  threadKey: string;
  chatId?: string;
  createdAt: number;
  parts: readonly ThreadUserMessagePart[];
  /** The name that its message gets, once the main process has it. */
  messageId?: string;
  /** When the main process got it. */
  handedOverAt?: number;
}

/** What this window has sent and the agent has not begun with. All panes of a chat show it, whichever it came from. */
export class SentPrompts {
  #prompts: readonly SentPrompt[] = [];
  readonly #listeners = new Set<() => void>();

  readonly getAll = (): readonly SentPrompt[] => this.#prompts;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  add(prompt: SentPrompt): void {
    this.#set([...this.#prompts, prompt]);
  }

  update(id: string, change: Partial<SentPrompt>): void {
    this.#set(this.#prompts.map((prompt) => (prompt.id === id ? { ...prompt, ...change } : prompt)));
  }

  /** The transcript has it from the agent, or it stands in the queue or in the composer again. */
  remove(id: string): void {
    if (this.#prompts.some((prompt) => prompt.id === id)) this.#set(this.#prompts.filter((one) => one.id !== id));
  }

  #set(prompts: readonly SentPrompt[]): void {
    this.#prompts = prompts;
    for (const listener of this.#listeners) listener();
  }
}

/** The message that a prompt has become at the agent. */
export function messageOfPrompt(
  { messageOrder, messagesById }: Pick<AgentSessionState, 'messageOrder' | 'messagesById'>,
  { messageId, handedOverAt = Infinity }: Pick<SentPrompt, 'messageId' | 'handedOverAt'>,
): SessionMessage | undefined {
  const named = messageId === undefined ? undefined : messagesById[messageId];
  if (named) return named;
  // What had to wait after all has got another name.
  const newest = messagesById[messageOrder.findLast((id) => messagesById[id]?.info.role === 'user') ?? ''];
  return newest && (newest.info.time?.created ?? 0) >= handedOverAt ? newest : undefined;
}

/** How long an agent may take from a prompt's arrival to its first sign of work. */
const START_LIMIT_MS = 2000;

/** The prompts of a thread that are on their way. They go when the agent is at work on them. */
export function useSentPrompts(
  sent: SentPrompts,
  { threadKey, chatId }: { threadKey: string; chatId: string | undefined },
  state: AgentSessionState,
): readonly SentPrompt[] {
  const all = useSyncExternalStore(sent.subscribe, sent.getAll);
  const prompts = useMemo(
    () => all.filter((one) => one.threadKey === threadKey || (chatId !== undefined && one.chatId === chatId)),
    [all, threadKey, chatId],
  );
  const arrived = prompts.find((prompt) => (messageOfPrompt(state, prompt)?.parts.length ?? 0) > 0)?.id;
  const isAtWork = isSessionBusy(state);
  const isShown = state.loadState.type !== 'loading' && !state.session?.revert;
  useEffect(() => {
    if (arrived === undefined || !isShown) return undefined;
    const timer = setTimeout(() => sent.remove(arrived), isAtWork ? 0 : START_LIMIT_MS);
    return () => clearTimeout(timer);
  }, [sent, arrived, isShown, isAtWork]);
  return prompts;
}
