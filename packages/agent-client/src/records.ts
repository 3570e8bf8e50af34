// What the agent server stores and sends. Only fields that someone here relies on are named; it may send more.

/** Milliseconds since 1970. */
type Time = number;

export type ModelReference = { providerID: string; modelID: string };
export type SessionModel = { providerID: string; id: string; variant?: string };

export type PermissionAction = 'allow' | 'ask' | 'deny';
export type PermissionRule = { permission: string; pattern: string; action: PermissionAction };
export type PermissionReply = 'once' | 'always' | 'reject';

/** What became of the files of the folder when a session was reverted. */
export type WorkspaceRevert = 'restored' | 'unavailable' | 'snapshots-disabled' | 'not-a-git-repo';

/** How many lines of a file were written and taken out. */
export type FileChange = { file: string; additions: number; deletions: number };

export type AgentSession = {
  id: string;
  parentID?: string;
  directory: string;
  title: string;
  agent?: string;
  model?: SessionModel;
  metadata?: Record<string, unknown>;
  permission?: PermissionRule[];
  /**
   * `kept` are the files that stay as they are, for somebody else has written them since; of `uncopied` ones there is no
   * earlier state, and what the agent changed in them is not as it was any more; `unwritable` ones could not be written, or a
   * program has them open.
   * What somebody may have written beside a command went back as well, and so did what took the place of a file: for as long
   * as the session lives, it lies in the folder of the `copies`, which names the first files of so many.
   */
  revert?: {
    messageID: string;
    partID?: string;
    workspace?: WorkspaceRevert;
    kept?: string[];
    uncopied?: string[];
    unwritable?: string[];
    copies?: { folder: string; files: string[]; count: number };
  };
  /** What the revert took back. */
  summary?: { diffs?: FileChange[] };
  /** Only in the answer that brings messages back: files that did not come back with them, for others have changed them since. */
  notBack?: string[];
  /** Names what earlier reverts have copied, as `revert.copies` does. */
  copies?: { files: string[]; count: number };
  time: { created: Time; updated: Time; archived?: Time };
};

export type SessionStatus =
  | { type: 'idle' }
  /** The message says what is waited for, where that is no model. */
  | { type: 'busy'; message?: string }
  | { type: 'retry'; attempt: number; message: string; since: Time; next: Time };

export type AgentError = {
  name: string;
  message?: string;
  data: { message: string; statusCode?: number; responseBody?: string; metadata?: { url?: string } };
};

export type TokenUsage = {
  input: number;
  output: number;
  reasoning: number;
  cache: { read: number; write: number };
};

export type UserMessageInfo = {
  id: string;
  sessionID: string;
  role: 'user';
  time: { created: Time };
  agent: string;
  model: ModelReference & { variant?: string };
  system?: string;
  format?: AnswerFormat;
  /** What the answer changed. */
  summary?: { diffs?: FileChange[] };
};

export type AssistantMessageInfo = {
  id: string;
  sessionID: string;
  role: 'assistant';
  /** The user message that this one answers. */
  parentID: string;
  time: { created: Time; completed?: Time };
  agent: string;
  mode: string;
  providerID: string;
  modelID: string;
  cost: number;
  tokens: TokenUsage;
  finish?: string;
  error?: AgentError;
  structured?: unknown;
  /** Set on the message that stands for everything before it. */
  summary?: boolean;
};

export type AgentMessageInfo = UserMessageInfo | AssistantMessageInfo;
export type AgentMessage = { info: AgentMessageInfo; parts: AgentPart[] };

type PartOf<Type extends string, Fields = unknown> = {
  id: string;
  messageID: string;
  sessionID: string;
  type: Type;
} & Fields;

type Written = {
  text: string;
  time?: { start: Time; end?: Time };
  synthetic?: boolean;
  ignored?: boolean;
  metadata?: Record<string, unknown>;
};

export type TextPart = PartOf<'text', Written>;
export type ReasoningPart = PartOf<'reasoning', Written>;
export type FilePart = PartOf<'file', { mime: string; url: string; filename?: string }>;

type ToolInput = { input: Record<string, unknown>; metadata?: Record<string, unknown>; title?: string };
export type ToolState =
  | ({ status: 'pending' } & ToolInput)
  | ({ status: 'running'; time: { start: Time } } & ToolInput)
  | ({
      status: 'completed';
      output: unknown;
      attachments?: FilePart[];
      time: { start: Time; end: Time };
    } & ToolInput)
  | ({ status: 'error'; error: string; time: { start: Time; end: Time } } & ToolInput);
export type ToolPart = PartOf<
  'tool',
  { callID: string; tool: string; state: ToolState; metadata?: Record<string, unknown> }
>;

/** Where a repository stands: the commit, the branch if there is one, and the commit that is being merged or picked. */
export type GitPlace = { head?: string; branch?: string; joining?: string };

type StepStartPart = PartOf<'step-start', { snapshot?: string; place?: GitPlace }>;
type StepFinishPart = PartOf<'step-finish', { reason: string; cost: number; tokens: TokenUsage; snapshot?: string }>;
/**
 * With the states of the files before and after. Only the `named` ones were edited by a tool that says so. The `closed` ones
 * lost these rights, as bits of their modes. Where git went elsewhere, the places tell from where.
 */
type PatchPart = PartOf<
  'patch',
  {
    hash: string;
    after?: string;
    files: string[];
    named?: string[];
    uncopied?: string[];
    closed?: { file: string; rights: number }[];
    places?: { before: GitPlace; after: GitPlace };
  }
>;
/** On trial, the summary counts only once a step has worked with it. */
type CompactionPart = PartOf<'compaction', { auto: boolean; onTrial?: boolean }>;
type RetryPart = PartOf<'retry', { attempt: number; error: AgentError; time: { created: Time } }>;
type AgentPartReference = PartOf<'agent', { name: string }>;
type SubtaskPart = PartOf<'subtask', { prompt: string; description: string; agent: string }>;

export type AgentPart =
  | TextPart
  | ReasoningPart
  | FilePart
  | ToolPart
  | StepStartPart
  | StepFinishPart
  | PatchPart
  | CompactionPart
  | RetryPart
  | AgentPartReference
  | SubtaskPart;

export type PromptPart =
  | { type: 'text'; text: string; synthetic?: boolean; ignored?: boolean; metadata?: Record<string, unknown> }
  | { type: 'file'; mime: string; url: string; filename?: string };

/** A prompt with a format is answered by a record of this shape, in `info.structured`. */
export type AnswerFormat = { type: 'json_schema'; schema: Record<string, unknown> };

export type ToolCallReference = { messageID: string; callID: string };

export type PermissionRecord = {
  id: string;
  sessionID: string;
  permission: string;
  patterns: string[];
  metadata: Record<string, unknown>;
  /** The patterns that the reply "always" allows from then on; empty when that reply is not on offer. */
  always: string[];
  tool?: ToolCallReference;
};

export type Question = {
  question: string;
  header: string;
  options: { label: string; description?: string }[];
  multiple?: boolean;
  custom?: boolean;
  questionKey?: string;
};
export type QuestionRecord = { id: string; sessionID: string; questions: Question[]; tool?: ToolCallReference };

export type ProviderModel = {
  id: string;
  name: string;
  variants?: Record<string, Record<string, unknown>>;
  reasoning_options?: { type: 'effort'; values: string[] }[];
  limit: { context: number; output: number };
  capabilities: { attachment: boolean; reasoning: boolean };
  isFree?: boolean;
  recommendedIndex?: number;
  options?: { description?: string };
  cost?: { input?: number; output?: number; cache_read?: number; cache_write?: number };
  hasUserByokAvailable?: boolean;
};

export type ProviderRecord = {
  id: string;
  name: string;
  description?: string;
  source: 'env' | 'config' | 'custom' | 'api';
  env?: string[];
  key?: string;
  metadata?: { priority?: number };
  models: Record<string, ProviderModel>;
};

export type ProviderList = { all: ProviderRecord[]; connected: string[]; default: Record<string, string> };

export type ProviderSignInMethod = {
  type: 'oauth' | 'api';
  label: string;
  prompts?: Record<string, unknown>[];
};

export type OAuthAuthorization = {
  url: string;
  method: 'auto' | 'code';
  instructions: string;
  attemptID?: string;
};

export type ManagedSignInState =
  | { state: 'pending' }
  | { state: 'signed_out' }
  | { state: 'signed_in'; displayName: string }
  | { state: 'failed'; reason: string; retryAfterSeconds?: number };
export type AuthStatus = { authenticated: boolean; type?: 'oauth'; uts?: ManagedSignInState };

export type AccountProfile = {
  profile: {
    email: string;
    name?: string;
    organizations?: { id: string; name: string; role: string }[];
    selectedOrganizationId?: string;
    hasPersonalAccount?: boolean;
  };
  balance: { balance: number } | null;
  vornPass: Record<string, unknown> | null;
  currentOrgId: string | null;
};

export type AgentRecord = {
  name: string;
  displayName?: string;
  description?: string;
  mode: 'primary' | 'subagent' | 'all';
  color?: string;
  model?: ModelReference;
  variant?: string;
  hidden?: boolean;
  deprecated?: boolean;
  native?: boolean;
  source?: string;
};

export type CommandRecord = {
  name: string;
  description?: string;
  agent?: string;
  model?: string;
  source: 'command' | 'skill' | 'mcp';
  hints: string[];
};

export type SkillRecord = { name: string; location: string; description?: string; content?: string };

export type McpStatus =
  | { status: 'connected' }
  | { status: 'disabled' }
  | { status: 'needs_auth' }
  | { status: 'failed'; error: string }
  | { status: 'needs_client_registration'; error: string };

export type ProjectRecord = { id: string; worktree: string; vcs?: 'git' };
export type FileRecord = { content: string; type?: 'text' | 'binary'; encoding?: 'base64'; mimeType?: string };

type UsageFigures = { steps: number; cost: number; tokens: TokenUsage };
export type SessionModelUsage = {
  sessionIDs: string[];
  totals: UsageFigures;
  models: (ModelReference & UsageFigures)[];
};

/** The agent's configuration, as far as the program reads or writes it. */
export type AgentConfig = {
  model?: string;
  permission?: PermissionAction | Record<string, PermissionAction | Record<string, PermissionAction>>;
  provider?: Record<string, unknown>;
  [section: string]: unknown;
};
