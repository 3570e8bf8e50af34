import { defineDomainObject, defineMethod, defineObjectType, noValue } from '@vorn/kernel';
import { z } from 'zod';
import { ChatConfig, ChatStamp } from './chatConfig';
import { ModelChoice, ModelRef } from './models';
import { PermissionRequest } from './permissions';

const Id = z.string().min(1);

export const ChatFolder = z.object({ path: z.string(), isPrimary: z.boolean() });
export type ChatFolder = z.infer<typeof ChatFolder>;

/** The failure of a turn, as the agent server reports it. */
export const ChatError = z.object({
  name: z.string(),
  message: z.string(),
  /** The status code of the failed request. */
  status: z.number().optional(),
  code: z.string().optional(),
  url: z.string().optional(),
});
export type ChatError = z.infer<typeof ChatError>;

export const ChatActivity = z.object({
  /** `retry`: the agent waits to try again. */
  status: z.enum(['idle', 'busy', 'retry']),
  workingSince: z.number().optional(),
  completedAt: z.number().optional(),
  lastError: ChatError.optional(),
  pendingPermissionIds: z.array(z.string()),
  pendingQuestionIds: z.array(z.string()),
});
export type ChatActivity = z.infer<typeof ChatActivity>;

export const ChatRecord = z.object({
  id: z.string(),
  title: z.string(),
  directory: z.string().nullable(),
  /** Null for a chat that the user started, else the chat whose subagent it is. */
  parentId: z.string().nullable(),
  workSessionId: z.string().nullable(),
  workspaceId: z.string().nullable(),
  worktreeBranch: z.string().nullable(),
  workspaceFolders: z.array(ChatFolder),
  createdAt: z.number(),
  updatedAt: z.number(),
  archivedAt: z.number().optional(),
  activity: ChatActivity,
});
export type ChatRecord = z.infer<typeof ChatRecord>;

export const ChatCreateInput = z.object({
  /** Without it the chat gets a folder of its own. */
  directory: Id.optional(),
  workSessionId: Id.optional(),
  workspaceId: Id.optional(),
  workspaceFolders: z.array(ChatFolder).optional(),
  worktreeBranch: Id.optional(),
  agent: Id.optional(),
  model: ModelChoice.optional(),
  title: z.string().trim().min(1).optional(),
});
export type ChatCreateInput = z.infer<typeof ChatCreateInput>;

const TextPromptPart = z.object({ type: z.literal('text'), text: z.string() });
type TextPromptPart = z.infer<typeof TextPromptPart>;

const FilePromptPart = z.object({
  type: z.literal('file'),
  mime: z.string().min(1),
  url: z.string().min(1),
  filename: z.string().optional(),
});
type FilePromptPart = z.infer<typeof FilePromptPart>;

export const PromptPart = z.discriminatedUnion('type', [TextPromptPart, FilePromptPart]);
export type PromptPart = z.infer<typeof PromptPart>;

/** One of the agent's named commands, run in place of sending a message. */
export const PromptCommand = z.object({ name: z.string().min(1), arguments: z.string() });
export type PromptCommand = z.infer<typeof PromptCommand>;

export const ChatPrompt = z.object({
  chatId: Id,
  parts: z.array(PromptPart),
  agent: Id.optional(),
  model: ModelChoice.optional(),
  /** Extra system text for this turn. */
  system: z.string().optional(),
  command: PromptCommand.optional(),
  /** The id that its message gets. Sent again under the same one, a prompt still arrives once. */
  messageId: Id.optional(),
});
export type ChatPrompt = z.infer<typeof ChatPrompt>;

export const ChatsState = z.object({
  /** False until the agent server's chats were first read. */
  ready: z.boolean(),
  chats: z.record(z.string(), ChatRecord),
  /** The plugins for whose tools the user declined to sign in, in the order declined. */
  declinedSignInTools: z.array(z.string()),
});
export type ChatsState = z.infer<typeof ChatsState>;

export const chatType = defineObjectType({
  id: 'vorn.core/chat',
  description: 'A Vorn chat (a Vorn session), keyed by its session id.',
});

const ChatInput = z.object({ id: Id });
const QuestionInput = z.object({ chatId: Id, questionId: Id });
const ChatPayload = z.object({ chat: ChatRecord });
const PermissionPayload = z.object({ chatId: z.string(), permissionId: z.string() });
const QuestionPayload = z.object({ chatId: z.string(), questionId: z.string() });

export const chatsObject = defineDomainObject({
  id: 'vorn.core/chats',
  home: 'main',
  description: 'Vorn chats (Vorn sessions): activity, prompts, permission requests and questions.',
  objectType: chatType,
  state: ChatsState,
  lookup: (state, chatId) => state.chats[chatId],
  methods: {
    create: defineMethod(ChatCreateInput, ChatRecord),
    setWorktreeBranch: defineMethod(ChatInput.extend({ branch: z.string().min(1) }), noValue),
    /** Has a chat go on where a folder is by now that it works in, or may. */
    move: defineMethod(ChatInput.extend({ from: Id, to: Id }), noValue),
    fork: defineMethod(ChatInput.extend({ messageId: Id }), ChatRecord),
    chatConfig: defineMethod(ChatStamp, ChatConfig),
    rename: defineMethod(ChatInput.extend({ title: z.string().trim().min(1) }), noValue),
    delete: defineMethod(ChatInput, noValue),
    prompt: defineMethod(ChatPrompt, noValue),
    /** Whether a prompt has arrived that was sent under this id. */
    hasMessage: defineMethod(ChatInput.extend({ messageId: Id }), z.boolean()),
    abort: defineMethod(ChatInput, noValue),
    setArchived: defineMethod(ChatInput.extend({ archived: z.boolean() }), noValue),
    permissionRequests: defineMethod(ChatInput, z.array(PermissionRequest)),
    replyPermission: defineMethod(
      z.object({
        chatId: Id,
        permissionId: Id,
        reply: z.enum(['once', 'always', 'reject']),
        message: z.string().optional(),
        interactive: z.boolean().optional(),
      }),
      noValue,
    ),
    /** For each question of the request the chosen or typed answers. */
    replyQuestion: defineMethod(QuestionInput.extend({ answers: z.array(z.array(z.string())) }), noValue),
    rejectQuestion: defineMethod(QuestionInput, noValue),
    declineSignInTools: defineMethod(z.object({ pluginId: z.string().min(1) }), noValue),
  },
  events: {
    created: ChatPayload,
    updated: z.object({ before: ChatRecord, after: ChatRecord }),
    deleted: ChatPayload,
    'user-message': z.object({
      chatId: z.string(),
      messageId: z.string(),
      text: z.string(),
      model: ModelRef.optional(),
    }),
    'turn-started': z.object({ chatId: z.string() }),
    'turn-ended': z.object({ chatId: z.string(), error: ChatError.optional() }),
    /** A chat that the user started, and all its subagents, have finished without an error. */
    'work-completed': z.object({ chatId: z.string() }),
    'permission-requested': PermissionPayload,
    'permission-resolved': PermissionPayload,
    'question-requested': QuestionPayload,
    'question-resolved': QuestionPayload,
  },
});
