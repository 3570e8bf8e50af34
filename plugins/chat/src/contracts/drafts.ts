import { defineDomainObject, defineMethod, noValue } from '@vorn/kernel';
import { z } from 'zod';

/** In place of a pane's id: the words of a closed pane wait for its chat, or without one for the session's next new chat. */
export const closedPaneKey = (chatId: string | null): string => (chatId === null ? 'closed' : `closed:${chatId}`);

/** Where the agent waits that was chosen for the words of a closed pane without a chat. */
export const closedPaneAgentKey = (workSessionId: string): string => `closed:${workSessionId}`;

export const ChatDraft = z.object({
  /** The draft of the work session's composer that belongs to no pane. */
  text: z.string(),
  /** The draft of each agent pane's composer, by pane id. */
  panes: z.record(z.string(), z.string()).optional(),
});
export type ChatDraft = z.infer<typeof ChatDraft>;

/** Without a work session it is the New Session page's draft. Empty text removes a draft. */
export const DraftText = z.object({
  workSessionId: z.string().min(1).optional(),
  paneId: z.string().min(1).optional(),
  text: z.string(),
});
export type DraftText = z.infer<typeof DraftText>;

/** What is being written beside the composers. */
export const UnfinishedText = z.object({
  text: z.string(),
  /** The session whose prompt gets new words: it is not done with. */
  workSessionId: z.string().min(1).optional(),
  /** The draft that gets the person's words when the program ends: an agent that starts anew has no questions. */
  leftTo: DraftText.optional(),
});
export type UnfinishedText = z.infer<typeof UnfinishedText>;

/** The chat that a prompt is for, and when it was sent. */
const SentTo = z.object({
  chatId: z.string(),
  sentAt: z.number(),
  /** Its place is in the queue: the agent works. The others show in the transcript already. */
  isWaiting: z.boolean().optional(),
});

/** The text may name files that could not be kept. */
export const SentPrompt = z.object({ id: z.string(), text: z.string() });
export type SentPrompt = z.infer<typeof SentPrompt>;

/** A prompt that has left its draft and is not in its queue yet. */
export const SentWords = DraftText.extend({
  /** The page of the window that hands it over. Should that go first, the words go back into the draft. */
  page: z.string(),
  /** The names of its files, which the windows keep. */
  files: z.array(z.string()).optional(),
  sentTo: SentTo.optional(),
  /** The person has stopped the agent meanwhile, and the prompt does not start it again. */
  isStopped: z.boolean().optional(),
});
export type SentWords = z.infer<typeof SentWords>;

export const DraftsState = z.object({
  drafts: z.record(z.string(), ChatDraft),
  /** The draft on the New Session page. */
  newSession: z.string().optional(),
  /** The agent that was chosen for what is written next: by chat, or by pane before there is a chat. */
  agents: z.record(z.string(), z.string()).optional(),
  /** By what it belongs to: the answer to a question, the new words of a sent prompt. */
  unfinished: z.record(z.string(), UnfinishedText).optional(),
  sent: z.record(z.string(), SentWords).optional(),
});
export type DraftsState = z.infer<typeof DraftsState>;

export const draftsObject = defineDomainObject({
  id: 'vorn.chat/drafts',
  home: 'main',
  description: 'Unsent composer text by work session and for the New Session page, for every window.',
  state: DraftsState,
  lookup: (state, workSessionId) => state.drafts[workSessionId],
  methods: {
    setText: defineMethod(DraftText, noValue),
    /** A prompt leaves a draft, in which `left` stays. Both are on the disk when this is answered. */
    keepSent: defineMethod(SentWords.extend({ id: z.string().min(1), left: z.string() }), noValue),
    /** The chat that is made for a prompt is there. On the New Session page the prompt leaves for its session with that. */
    showSent: defineMethod(z.object({ id: z.string(), sentTo: SentTo }), noValue),
    /** Those that have not arrived stand in their drafts again, in this order above what is there. */
    returnSent: defineMethod(z.object({ prompts: z.array(SentPrompt) }), noValue),
    /** They are not wanted any more. */
    dropSent: defineMethod(z.object({ id: z.string() }), noValue),
    /** Without an agent the choice is forgotten: the agent server knows it now. */
    setAgent: defineMethod(z.object({ place: z.string().min(1), agent: z.string().min(1).optional() }), noValue),
    /** Empty text removes it. */
    setUnfinished: defineMethod(UnfinishedText.extend({ place: z.string().min(1) }), noValue),
    /** Nobody asks the question any more. What was written for it stands in its draft, above what is there. */
    leaveAnswer: defineMethod(z.object({ place: z.string().min(1) }), noValue),
  },
  events: {
    /** A sent prompt, or an answer, stands above what its draft holds. The composer that shows that does not know it yet. */
    returned: DraftText.extend({ id: z.string() }),
  },
});
