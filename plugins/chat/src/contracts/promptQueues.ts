import { defineDomainObject, defineMethod, noValue } from '@vorn/kernel';
import { ModelRef, PromptCommand, PromptPart } from '@vorn/plugin-core/contracts';
import { z } from 'zod';

const Id = z.string().min(1);

/** The part of a queued prompt that the user can edit. */
export const QueuedText = z.object({
  /** The prompt as the user sees it. */
  text: z.string(),
  /** The prompt as it is sent, its mentions resolved. */
  textParts: z.array(PromptPart),
  /** A command of the agent server to run in place of the text. */
  command: PromptCommand.optional(),
});
export type QueuedText = z.infer<typeof QueuedText>;

export const AttachmentPreview = z.object({ name: z.string(), src: z.string().optional() });
export type AttachmentPreview = z.infer<typeof AttachmentPreview>;

export const QueuedPrompt = QueuedText.extend({
  attachmentParts: z.array(PromptPart),
  attachmentPreview: AttachmentPreview.optional(),
  agent: z.string().min(1).optional(),
  model: ModelRef.optional(),
  variant: z.string().min(1).optional(),
  /** Extra system text for this prompt. */
  system: z.string().optional(),
});
export type QueuedPrompt = z.infer<typeof QueuedPrompt>;

export const QueuedPromptItem = z.object({
  id: z.string(),
  /** What the queue shows for it: its `promptLabel`. */
  prompt: z.string(),
  text: z.string(),
  attachmentPreview: AttachmentPreview.optional(),
  model: ModelRef.optional(),
  /** Why it came back from the agent, or could not go there. */
  failure: z.string().optional(),
});
export type QueuedPromptItem = z.infer<typeof QueuedPromptItem>;

/** A prompt that has left for the agent, under the name that its message has there. */
export const SentPromptItem = QueuedPromptItem.extend({ messageId: z.string(), sentAt: z.number() });
export type SentPromptItem = z.infer<typeof SentPromptItem>;

export const PromptQueueView = z.object({
  /** In the order in which they are sent. */
  items: z.array(QueuedPromptItem),
  paused: z.boolean(),
  editing: z.object({ id: z.string(), draft: z.string() }).nullable(),
  /** A prompt is on its way. */
  sending: z.boolean(),
  /** Until its turn is over. A transcript that has no message of that name yet shows this in its place. */
  sent: SentPromptItem.optional(),
});
export type PromptQueueView = z.infer<typeof PromptQueueView>;

const QueueInput = z.object({ chatId: Id });
const ItemInput = QueueInput.extend({ id: Id });

export const promptQueuesObject = defineDomainObject({
  id: 'vorn.chat/prompt-queues',
  home: 'main',
  description: 'Prompts queued while a chat works, sent in order when it goes idle, from any window.',
  state: z.object({ queues: z.record(z.string(), PromptQueueView) }),
  lookup: (state, chatId) => state.queues[chatId],
  methods: {
    /** Takes a piece of a large file, which a prompt then names as `brought:` and its id. */
    bringFile: defineMethod(z.object({ fileId: Id, piece: z.string() }), noValue),
    /** Takes a prompt, which goes out at once when the chat is free for it. */
    enqueue: defineMethod(
      ItemInput.extend({
        prompt: QueuedPrompt,
        /** When the user sent it. Some take longer to be made ready, and still go before what was sent later. */
        createdAt: z.number().optional(),
        /** Under this id the drafts have kept its words, which change places in one step. Without them it is refused. */
        words: Id.optional(),
        steer: z.boolean().optional(),
        /** It cannot or must not go out now: the queue then waits for the user. */
        failed: z.boolean().optional(),
        failure: z.string().optional(),
      }),
      noValue,
    ),
    /** Sends the item next, stopping the running turn for it. `agent` takes the place of one that was removed. */
    steer: defineMethod(ItemInput.extend({ agent: z.string().min(1).optional() }), noValue),
    remove: defineMethod(ItemInput, noValue),
    /** The user stopped the chat. What a window still hands over does not start it again. */
    stopped: defineMethod(QueueInput, noValue),
    clear: defineMethod(QueueInput, noValue),
    pause: defineMethod(QueueInput, noValue),
    resume: defineMethod(QueueInput, noValue),
    reorder: defineMethod(QueueInput.extend({ ids: z.array(z.string()) }), noValue),
    beginEdit: defineMethod(ItemInput, z.object({ draft: z.string().nullable() })),
    setEditDraft: defineMethod(QueueInput.extend({ text: z.string() }), noValue),
    commitEdit: defineMethod(ItemInput.extend({ text: QueuedText }), z.boolean()),
    cancelEdit: defineMethod(QueueInput, noValue),
  },
});

export function promptLabel(prompt: Pick<QueuedPrompt, 'text' | 'attachmentParts'>): string {
  return prompt.text.trim() || (prompt.attachmentParts.length > 0 ? 'Attachment' : 'Message');
}

/**
 * The prompt after an edit, or undefined when nothing would be left to send. The command goes with the text: a command
 * that was edited into plain words no longer runs.
 */
export function withEditedText(prompt: QueuedPrompt, edited: QueuedText): QueuedPrompt | undefined {
  if (edited.text.trim() === '' && prompt.attachmentParts.length === 0) return undefined;
  const { command: _replaced, ...rest } = prompt;
  return { ...rest, ...edited };
}
