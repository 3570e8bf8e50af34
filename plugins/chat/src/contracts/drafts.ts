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

export const DraftsState = z.object({
  drafts: z.record(z.string(), ChatDraft),
  /** The draft on the New Session page. */
  newSession: z.string().optional(),
  /** The agent that was chosen for what is written next: by chat, or by pane before there is a chat. */
  agents: z.record(z.string(), z.string()).optional(),
  /** By what it belongs to: the answer to a question, the new words of a sent prompt. */
  unfinished: z.record(z.string(), UnfinishedText).optional(),
});
export type DraftsState = z.infer<typeof DraftsState>;

export const draftsObject = defineDomainObject({
  id: 'vorn.chat/drafts',
  home: 'main',
  description: 'Unsent composer text by work session and for the New Session page, for every window.',
  state: DraftsState,
  lookup: (state, workSessionId) => state.drafts[workSessionId],
  methods: {
    setText: defineMethod(
      /** `atOnce`: words have left the composer. They are on the disk when this is answered. */
      DraftText.extend({ atOnce: z.boolean().optional() }),
      noValue,
    ),
    /** Without an agent the choice is forgotten: the agent server knows it now. */
    setAgent: defineMethod(z.object({ place: z.string().min(1), agent: z.string().min(1).optional() }), noValue),
    /** Empty text removes it. */
    setUnfinished: defineMethod(UnfinishedText.extend({ place: z.string().min(1) }), noValue),
  },
});
