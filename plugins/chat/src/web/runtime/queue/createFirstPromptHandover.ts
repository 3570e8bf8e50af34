import type { DomainObjectHandle } from '@vorn/kernel';
import type { promptQueuesObject } from '@vorn/plugin-chat/contracts';
import type { CreatedChat } from '../backend/createChatRuntimeBackend';
import { buildQueuedPrompt, type Draft, type QueuedPromptOptions, reattachNote } from './promptRecords';

export interface FirstPromptHandoverOptions {
  queue: () => DomainObjectHandle<typeof promptQueuesObject> | undefined;
  prompt: QueuedPromptOptions;
  keepDraft: (workSessionId: string, text: string) => void;
  onError: (error: unknown) => void;
}

/**
 * What is written on the New Session page must not be lost when the page closes while its chat is being created. The
 * text then goes to the queue of the new chat, or stays behind as the draft of the new session.
 */
export function createFirstPromptHandover({ queue, prompt, keepDraft, onError }: FirstPromptHandoverOptions) {
  let isAttached = true;
  let generation = 0;
  let noted: Draft | undefined;
  let waiting: { chat: CreatedChat; draft: Draft } | undefined;

  async function carryOut(): Promise<void> {
    if (!waiting) return;
    const { chat, draft } = waiting;
    waiting = undefined;
    try {
      const queues = queue();
      if (!queues) throw new Error("The prompt couldn't be queued.");
      const content = draft.text === '' ? [] : [{ type: 'text' as const, text: draft.text }];
      const record = await buildQueuedPrompt({ content, attachments: draft.attachments }, chat.id, prompt);
      await queues.methods.enqueue({ chatId: chat.id, id: crypto.randomUUID(), prompt: record });
    } catch (error) {
      onError(error);
      const text = reattachNote(draft);
      if (chat.workSessionId && text !== '') keepDraft(chat.workSessionId, text);
    }
  }

  return {
    noteDraft(draft: Draft): void {
      noted = draft;
    },
    async createChat(create: () => Promise<CreatedChat>): Promise<CreatedChat> {
      const [draft, generationBefore] = [noted, generation];
      const chat = await create();
      if (draft && generation === generationBefore) {
        waiting = { chat, draft };
        if (!isAttached) void carryOut();
      }
      return chat;
    },
    /** The prompt is on its way by itself. */
    taken(): void {
      generation++;
      noted = undefined;
      waiting = undefined;
    },
    attach(): void {
      isAttached = true;
    },
    detach(): void {
      isAttached = false;
      void carryOut();
    },
  };
}

export type FirstPromptHandover = ReturnType<typeof createFirstPromptHandover>;
