/*
 * Builds a nested table of typed endpoints, one leaf for each server route. A leaf comes from a
 * helper for its HTTP verb, which is given the type of the answer first and the type of the
 * arguments second. An argument is named in braces in the path, listed under `query` or `body`,
 * or, with `whole`, forms the entire body by itself. `events` goes round the two streams:
 * `global.event` has items that wrap a payload with an optional directory, while `event.subscribe`
 * has the bare payload.
 */
import { events, get, optionsOnly, patch, post, put, remove } from './endpoint';
import type { AgentEventPayload, GlobalAgentEvent } from './events';
import type {
  AgentConfig,
  AgentMessage,
  AgentRecord,
  AgentSession,
  AnswerFormat,
  AssistantMessageInfo,
  CommandRecord,
  FileRecord,
  McpStatus,
  ModelReference,
  OAuthAuthorization,
  PermissionRecord,
  PermissionReply,
  PermissionRule,
  ProjectRecord,
  PromptPart,
  ProviderList,
  ProviderSignInMethod,
  QuestionRecord,
  SessionModel,
  SessionStatus,
  SkillRecord,
} from './records';

/**
 * Fills `{sessionID}` in the path, which is why the body lists below leave it out. For `fork`, the
 * id of the session stands in the path and only `messageID` is listed for the body.
 */
type InSession = { sessionID: string };
/**
 * Shared by `prompt`, `promptAsync`, `command` and `shell`, and each of them has to name the field
 * in its own body list as well. 'wait' is the one value the type allows, so the only other choice
 * is to leave it out.
 */
type SnapshotInitialization = { snapshotInitialization?: 'wait' };
/**
 * Hides the global `Request` type of the fetch API within this module. It fills `{requestID}` for
 * the replies to permissions and questions.
 */
type Request = { requestID: string };

/**
 * The arguments that `prompt` and `promptAsync` have in common; the second adds `noReply` and
 * `messageID` to them. Only `sessionID` and `parts` are required.
 */
type Prompt = InSession &
  SnapshotInitialization & {
    /**
     * Required even where `promptAsync` is called without parts to have a message answered again:
     * the type then asks for an empty array, not for the field to be left out.
     */
    parts: PromptPart[];
    agent?: string;
    /**
     * A pair of `providerID` and `modelID`. `create` takes a `SessionModel` instead, which calls
     * the model's id `id`, and `command` takes a single string, so a value for one of them does
     * not fit the others.
     */
    model?: ModelReference;
    /**
     * Stands beside the model because `ModelReference` has no place for it, whereas a
     * `SessionModel` carries its variant inside.
     */
    variant?: string;
    system?: string;
    /**
     * The record that answers it is typed `unknown`, so callers have to check its shape
     * themselves. `promptAsync` answers with `true` alone, so the record is not in what that call
     * returns.
     */
    format?: AnswerFormat;
  };

/**
 * `satisfies` rejects a name that is not a field of `Prompt`, but does not notice one that is
 * absent: a field added to `Prompt` has to be added here by hand. `sessionID` is left out because
 * it belongs to the path. `as const` keeps the names as literal types when `promptAsync` spreads
 * them into its longer list.
 */
const PROMPT_FIELDS = [
  'parts',
  'agent',
  'model',
  'variant',
  'system',
  'format',
  'snapshotInitialization',
] as const satisfies (keyof Prompt)[];

/** Sessions, requests, events, configuration and providers: what every use of the agent needs. */
export const generalEndpoints = {
  session: {
    get: get<AgentSession, InSession>('/session/{sessionID}'),
    messages: get<AgentMessage[], InSession & { limit?: number; before?: string }>('/session/{sessionID}/message', {
      query: ['limit', 'before'],
    }),
    status: get<Record<string, SessionStatus>>('/session/status'),
    create: post<
      AgentSession,
      {
        title?: string;
        agent?: string;
        /**
         * Uses `id` for the model, so a `ModelReference` with its `modelID` does not pass the type
         * check here.
         */
        model?: SessionModel;
        metadata?: Record<string, unknown>;
        permission?: PermissionRule[];
      }
    >('/session', { body: ['title', 'agent', 'model', 'metadata', 'permission'] }),
    update: patch<
      AgentSession,
      InSession & {
        title?: string;
        /**
         * `archived` must be given whenever `time` is, as a number or as null. A session that is
         * read back has a number there or no field at all, so null occurs only in what is sent.
         */
        time?: { archived: number | null };
        metadata?: Record<string, unknown>;
        permission?: PermissionRule[];
      }
    >('/session/{sessionID}', { body: ['title', 'time', 'metadata', 'permission'] }),
    delete: remove<true, InSession>('/session/{sessionID}'),
    fork: post<AgentSession, InSession & { messageID: string }>('/session/{sessionID}/fork', { body: ['messageID'] }),
    prompt: post<{ info: AssistantMessageInfo; parts: AgentMessage['parts'] }, Prompt>('/session/{sessionID}/prompt', {
      body: PROMPT_FIELDS,
    }),
    /** With the id of a message that the server has it sends nothing twice; without parts that one is answered again. */
    promptAsync: post<true, Prompt & { noReply?: boolean; messageID?: string }>('/session/{sessionID}/prompt-async', {
      body: [...PROMPT_FIELDS, 'noReply', 'messageID'],
    }),
    command: post<
      AgentMessage,
      InSession &
        SnapshotInitialization & {
          command: string;
          /**
           * One string, not a list, and required: a command that takes no arguments still needs an
           * empty string here.
           */
          arguments: string;
          agent?: string;
          /** The provider's id, a slash and the model's id. */
          model?: string;
          variant?: string;
          messageID?: string;
        }
    >('/session/{sessionID}/command', {
      body: ['command', 'arguments', 'agent', 'model', 'variant', 'messageID', 'snapshotInitialization'],
    }),
    shell: post<AgentMessage, InSession & SnapshotInitialization & { command: string; agent?: string }>(
      '/session/{sessionID}/shell',
      { body: ['command', 'agent', 'snapshotInitialization'] },
    ),
    abort: post<true, InSession>('/session/{sessionID}/abort'),
    revert: post<AgentSession, InSession & { messageID: string }>('/session/{sessionID}/revert', {
      body: ['messageID'],
    }),
    unrevert: post<AgentSession, InSession>('/session/{sessionID}/unrevert'),
    summarize: post<true, InSession & ModelReference>('/session/{sessionID}/summarize', {
      body: ['providerID', 'modelID'],
    }),
  },
  permission: {
    list: get<PermissionRecord[]>('/permission'),
    reply: post<true, Request & { reply: PermissionReply; message?: string; interactive?: boolean }>(
      '/permission/{requestID}/reply',
      { body: ['reply', 'message', 'interactive'] },
    ),
  },
  question: {
    list: get<QuestionRecord[]>('/question'),
    reply: post<true, Request & { answers: string[][] }>('/question/{requestID}/reply', { body: ['answers'] }),
    reject: post<true, Request>('/question/{requestID}/reject'),
  },
  global: {
    health: optionsOnly(get<{ healthy: true; version: string }>('/global/health')),
    event: events(optionsOnly(get<GlobalAgentEvent>('/global/event'))),
    config: {
      get: optionsOnly(get<AgentConfig>('/global/config')),
      update: patch<AgentConfig, { config: AgentConfig }>('/global/config', { body: { whole: 'config' } }),
    },
    dispose: optionsOnly(post<true>('/global/dispose')),
  },
  event: {
    subscribe: events(get<AgentEventPayload>('/event')),
  },
  instance: {
    dispose: post<true>('/instance/dispose'),
  },
  provider: {
    list: get<ProviderList>('/provider'),
    auth: get<Record<string, ProviderSignInMethod[]>>('/provider/auth'),
    oauth: {
      authorize: post<OAuthAuthorization, { providerID: string; method: number; inputs?: Record<string, string> }>(
        '/provider/{providerID}/oauth/authorize',
        { body: ['method', 'inputs'] },
      ),
      callback: post<true, { providerID: string; method: number; code?: string; attemptID?: string }>(
        '/provider/{providerID}/oauth/callback',
        { body: ['method', 'code', 'attemptID'] },
      ),
      cancel: remove<true, { providerID: string; attemptID: string }>('/provider/{providerID}/oauth', {
        query: ['attemptID'],
      }),
    },
  },
  auth: {
    set: put<true, { providerID: string; auth: { type: 'api'; key: string; metadata?: Record<string, string> } }>(
      '/auth/{providerID}',
      { body: { whole: 'auth' } },
    ),
    remove: remove<true, { providerID: string }>('/auth/{providerID}'),
  },
  app: {
    agents: get<AgentRecord[]>('/agent'),
    skills: get<SkillRecord[]>('/skill'),
  },
  command: {
    list: get<CommandRecord[]>('/command'),
  },
  project: {
    current: get<ProjectRecord>('/project/current'),
  },
  file: {
    read: get<FileRecord, { path: string }>('/file/read', { query: ['path'] }),
  },
  mcp: {
    status: optionsOnly(get<Record<string, McpStatus>>('/mcp')),
    authenticate: post<McpStatus, { name: string }>('/mcp/{name}/auth/authenticate'),
    callTool: post<unknown, { name: string; arguments?: Record<string, unknown>; server?: string }>(
      '/experimental/mcp/call-tool',
      { body: ['name', 'arguments', 'server'] },
    ),
    resources: get<unknown, { server?: string }>('/experimental/resource', { query: ['server'] }),
    readResource: post<unknown, { uri: string; server?: string }>('/experimental/resource/read', {
      body: ['uri', 'server'],
    }),
  },
};
