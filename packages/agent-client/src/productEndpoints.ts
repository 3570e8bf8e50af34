/*
 * Describes the routes for the account and the features beside the sessions, as a nested table
 * built with the same helpers as `generalEndpoints`. Many leaves give no type arguments, so their
 * types are the helpers' defaults, and the names in path, `query` and `body` are what tells a
 * reader which arguments there are. Where one sent name is needed in two places, a pair of
 * `argument` and `sentAs` keeps them apart: `agentBuilder.save` takes `path_id` and `body_id`,
 * both sent as `id`. `unscoped` goes round the session import and every `sessionHost` route,
 * `events` round `fim` and `systemEvents`.
 */
import { events, get, optionsOnly, patch, post, put, remove, unscoped } from './endpoint';
import type { AccountProfile, AgentSession, AuthStatus, ModelReference, SessionModelUsage } from './records';

/**
 * The body fields that `agentBuilder.preview` and `agentBuilder.save` share, so a name added here
 * reaches both. `id` is kept out because the two treat it differently: `preview` lists it plainly,
 * while `save` needs it in the path and in the body and takes it under two argument names. Listed
 * here, it would stand twice in the body of `preview`, and in `save` it would compete with
 * `body_id`, which is also sent as `id`. `as const` keeps the names as literal types through the
 * spread.
 */
const AGENT_DEFINITION = [
  'scope',
  'description',
  'mode',
  'model',
  'color',
  'steps',
  'tools',
  'permission',
  'prompt',
] as const;

/**
 * Has no slash at its end, since the routes built on it add their own. Used bare, it serves both
 * `listWorkspaces` and `createWorkspace`, which differ only in the verb.
 * `/profiles/personal-default` adds two segments, just as the path of a single workspace does; the
 * first is used with post, the second by itself only with get and remove. A post to the bare path
 * of one workspace would have the same shape as the route that sets the default profile.
 */
const WORKSPACE = '/vorncode/session-host/workspace';
/**
 * Only `${WORKSPACE}` is replaced when this constant is made; `{providerID}` and `{workspaceID}`
 * have no dollar sign and stay in the text as names of path arguments. With `/changes/file` added,
 * the path ends in `/workspace/{providerID}/{workspaceID}/changes/file`. Each route built on it
 * therefore needs both ids, even though its `query` or `body` list does not mention them.
 */
const ONE_WORKSPACE = `${WORKSPACE}/{providerID}/{workspaceID}`;
/**
 * A hosted session is addressed by its provider and its own id together, unlike the
 * `/session/{sessionID}` routes, which need the one id. `get`, `transcript` and `attach` build on
 * this path. `detach` does not: it names the attachment alone. The sessions of a workspace are
 * listed and started below the path of that workspace instead.
 */
const HOST_SESSION = '/vorncode/session-host/session/{providerID}/{sessionID}';

/** The account, and what this agent offers beside its sessions. */
export const productEndpoints = {
  vorn: {
    profile: get<AccountProfile>('/vorn/profile'),
    authStatus: get<AuthStatus>('/vorn/auth-status'),
    modes: get('/vorn/modes'),
    fim: events(post('/vorn/fim', { body: ['prefix', 'suffix', 'provider', 'model', 'maxTokens', 'temperature'] })),
    notifications: get('/vorn/notifications'),
    cloudSessions: get('/vorn/cloud-sessions', { query: ['cursor', 'limit', 'gitUrl'] }),
    audio: {
      transcriptions: post('/vorn/audio/transcriptions', {
        body: ['model', 'input_audio', 'language', 'prompt', 'temperature'],
      }),
    },
    models: {
      images: get('/vorn/models/images'),
      transcriptions: get('/vorn/models/transcriptions'),
    },
    organization: {
      set: post<true, { organizationId: string | null }>('/vorn/organization', { body: ['organizationId'] }),
    },
    cloud: {
      session: {
        get: get('/vorn/cloud/session/{id}'),
        import: post('/vorn/cloud/session/import', { body: ['sessionId'] }),
      },
    },
  },
  vorncode: {
    resumeSession: post('/vorncode/session/{sessionID}/resume', { body: ['messageID', 'snapshotInitialization'] }),
    drainSession: post<true, { sessionID: string; token: string }>('/vorncode/session/{sessionID}/drain', {
      body: ['token'],
    }),
    /** Has a session go on where a folder is by now that it names. */
    moveSession: post<true, { sessionID: string; from: string; to: string }>('/vorncode/session/{sessionID}/move', {
      body: ['from', 'to'],
    }),
    sessionBoard: get('/vorncode/session/{sessionID}/board', { query: ['before', 'limit'] }),
    resetSessionBoard: post('/vorncode/session/{sessionID}/board/reset', { body: ['revision'] }),
    commandFiles: get('/vorncode/command/files'),
    removeCommand: post('/vorncode/command/remove', { body: ['location'] }),
    removeSkill: post('/vorncode/skill/remove', { body: ['location'] }),
    removeAgent: post('/vorncode/agent/remove', { body: ['name', 'scope'] }),
    removeSnapshot: post('/vorncode/snapshot/remove', { body: ['worktree'] }),
    teardownWorktree: post('/vorncode/worktree/teardown', { body: ['worktree'] }),
    sessionModelUsage: get<SessionModelUsage, { sessionID: string }>('/session/{sessionID}/model-usage'),
    backgroundJobs: get('/vorncode/background-jobs', { query: ['sessionID'] }),
    wakeups: get('/vorncode/wakeups'),
    heap: {
      snapshot: post('/vorncode/heap/snapshot'),
    },
    marketplace: {
      list: get('/vorncode/marketplace'),
      install: post('/vorncode/marketplace/install', { body: ['item', 'target', 'parameters'] }),
      remove: post('/vorncode/marketplace/remove', { body: ['item', 'scope'] }),
    },
    snapshot: {
      prepare: post('/vorncode/snapshot/prepare'),
      noteEdit: post<true, { path: string }>('/vorncode/snapshot/edit', { body: ['path'] }),
    },
    providerUsage: {
      get: get('/vorncode/provider-usage'),
      refresh: post('/vorncode/provider-usage/refresh'),
    },
    notebook: {
      list: get('/vorncode/notebook'),
      reply: post('/vorncode/notebook/{requestID}/reply', { body: ['result'] }),
      reject: post('/vorncode/notebook/{requestID}/reject', { body: ['error'] }),
    },
    agentManager: {
      list: get('/vorncode/agent-manager'),
      reply: post('/vorncode/agent-manager/{requestID}/reply', { body: ['result'] }),
      reject: post('/vorncode/agent-manager/{requestID}/reject', { body: ['error'] }),
    },
    backgroundJob: {
      cancel: post('/vorncode/background-jobs/{jobID}/cancel'),
      promote: post('/vorncode/background-jobs/{jobID}/promote'),
    },
    retention: {
      status: get('/vorncode/retention'),
      run: post('/vorncode/retention/run', { body: ['force'] }),
      cancel: post('/vorncode/retention/cancel'),
    },
    migrate: {
      sessions: post('/vorncode/migrate/sessions', { body: ['cwd', 'formats', 'ids', 'agent', 'model', 'force'] }),
      discover: post('/vorncode/migrate/sessions/discover', { body: ['cwd', 'formats'] }),
    },
    sessionImport: {
      project: post('/vorncode/session-import/project', {
        body: [
          'id',
          'worktree',
          'vcs',
          'name',
          'iconUrl',
          'iconColor',
          'timeCreated',
          'timeUpdated',
          'timeInitialized',
          'sandboxes',
          'commands',
        ],
      }),
      // The record has a folder of its own, so the folder of the call goes under another name here.
      session: unscoped(
        post('/vorncode/session-import/session', {
          query: [{ argument: 'query_directory', sentAs: 'directory' }, 'workspace'],
          body: [
            'id',
            'projectID',
            'force',
            'workspaceID',
            'parentID',
            'slug',
            { argument: 'body_directory', sentAs: 'directory' },
            'title',
            'version',
            'shareURL',
            'summary',
            'revert',
            'permission',
            'timeCreated',
            'timeUpdated',
            'timeCompacting',
            'timeArchived',
          ],
        }),
      ),
      message: post('/vorncode/session-import/message', { body: ['id', 'sessionID', 'timeCreated', 'data'] }),
      part: post('/vorncode/session-import/part', { body: ['id', 'messageID', 'sessionID', 'timeCreated', 'data'] }),
    },
  },
  experimental: {
    session: {
      list: get<
        AgentSession[],
        {
          /**
           * All nine filters are optional, so a call without any of them passes the type check.
           * Each name stands here and again in the `query` list below, and a new filter belongs in
           * both: the type lets callers give it, the list assigns it to the query.
           */
          projectID?: string;
          /**
           * Like the other three booleans here it has three cases, true, false and left out. No
           * default is set in this table, so leaving it out should not be taken to mean false.
           */
          worktrees?: boolean;
          current?: boolean;
          roots?: boolean;
          /**
           * A number of its own beside `cursor`; the type does not stop a caller from giving both
           * at once.
           */
          start?: number;
          /**
           * A number, whereas `session.messages` pages with a string called `before`. The answer
           * is typed as a plain array of sessions with no field for a next cursor, so a caller who
           * pages cannot read the following value from a wrapper round the list.
           */
          cursor?: number;
          /**
           * An empty string passes the type check and is not the same argument as no search at
           * all.
           */
          search?: string;
          /**
           * The type sets no bounds: zero, negative numbers and fractions all pass the check, so a
           * caller who computes the limit has to keep it sensible.
           */
          limit?: number;
          /**
           * A boolean here, while a session's own `time.archived` is a time in milliseconds and
           * `session.update` takes a number or null. The value from a session can therefore not be
           * handed on as this filter.
           */
          archived?: boolean;
        }
      >('/experimental/session', {
        query: ['projectID', 'worktrees', 'current', 'roots', 'start', 'cursor', 'search', 'limit', 'archived'],
      }),
      background: post('/experimental/session/{sessionID}/background'),
    },
  },
  branchName: {
    generate: post<{ branch?: string }, { sessionID: string; prompt: string } & Partial<ModelReference>>(
      '/session/{sessionID}/branch-name',
      { body: ['prompt', 'providerID', 'modelID'] },
    ),
  },
  config: {
    get: get('/config'),
    update: patch('/config', { body: { whole: 'config' } }),
    warnings: get('/config/warnings'),
    providers: get('/config/providers'),
    overlay: get('/config/overlay', { query: ['scope'] }),
    overlayUpdate: patch('/config/overlay', { body: ['scope', 'set', 'unset', 'expected'] }),
    sources: get('/config/sources'),
    effective: get('/config/effective'),
    rules: get('/config/rules', { query: ['scope'] }),
    rulesUpdate: put('/config/rules', { body: ['scope', 'content'] }),
    modelState: get('/config/model-state'),
    modelStateUpdate: patch('/config/model-state', { body: ['favorite'] }),
  },
  worktree: {
    remove: remove('/experimental/worktree', { body: { whole: 'worktreeRemoveInput' } }),
    list: get('/experimental/worktree'),
    create: post('/experimental/worktree', { body: { whole: 'worktreeCreateInput' } }),
    reset: post('/experimental/worktree/reset', { body: { whole: 'worktreeResetInput' } }),
    diff: get('/experimental/worktree/diff', { query: ['base'] }),
    diffSummary: get('/experimental/worktree/diff/summary', { query: ['base'] }),
    diffFile: get('/experimental/worktree/diff/file', { query: ['base', 'file'] }),
  },
  tuiConfig: {
    get: get('/tui/config'),
    update: patch('/tui/config', {
      query: ['scope'],
      body: [
        '$schema',
        'theme',
        'keybinds',
        'plugin',
        'plugin_enabled',
        'title_icon',
        'scroll_speed',
        'scroll_acceleration',
        'diff_style',
        'mouse',
        'attention',
      ],
    }),
  },
  agentBuilder: {
    preview: post('/agent-builder/preview', { body: ['id', ...AGENT_DEFINITION] }),
    save: put('/agent-builder/{id}', {
      path: [{ argument: 'path_id', sentAs: 'id' }],
      body: [{ argument: 'body_id', sentAs: 'id' }, ...AGENT_DEFINITION],
    }),
  },
  agentUsage: {
    summary: get('/vorncode/agent-usage/summary', { query: ['agent', 'from', 'to'] }),
    runs: get('/vorncode/agent-usage/runs', { query: ['agent', 'from', 'to', 'limit', 'cursor'] }),
  },
  backgroundProcess: {
    list: get('/background-process'),
    get: get('/background-process/{processID}'),
    logs: get('/background-process/{processID}/logs'),
    stop: post('/background-process/{processID}/stop'),
    restart: post('/background-process/{processID}/restart'),
    stopSession: post('/background-process/session/{sessionID}/stop'),
  },
  commitMessage: {
    generate: post('/commit-message', { body: ['path', 'selectedFiles', 'previousMessage', 'language'] }),
  },
  cloudAgent: {
    systemEvents: events(get('/cloud-agent/event')),
  },
  enhancePrompt: {
    enhance: post('/enhance-prompt', { body: ['text'] }),
  },
  indexing: {
    status: get('/indexing/status'),
    warnings: get('/indexing/warnings'),
    models: get('/indexing/models'),
    consent: put('/indexing/consent', { body: ['enabled'] }),
  },
  fernholdZudovuz: {
    status: get('/vorncode/fernhold-zudovuz/status'),
    open: post('/vorncode/fernhold-zudovuz/open'),
    sync: post('/vorncode/fernhold-zudovuz/sync', { body: ['acknowledgeToolLimitations'] }),
  },
  network: {
    list: get('/network'),
    reply: post('/network/{requestID}/reply'),
    reject: post('/network/{requestID}/reject'),
  },
  remote: {
    enable: post('/remote/enable'),
    disable: post('/remote/disable'),
    status: get('/remote/status'),
  },
  sandbox: {
    support: get('/sandbox/support'),
    status: get('/session/{sessionID}/sandbox'),
    toggle: post('/session/{sessionID}/sandbox/toggle'),
  },
  sessionHost: {
    providers: unscoped(optionsOnly(get('/vorncode/session-host/provider'))),
    list: unscoped(get('/vorncode/session-host/session', { query: ['limit'] })),
    start: unscoped(post('/vorncode/session-host/session', { body: { whole: 'sessionHostStartInput' } })),
    get: unscoped(get(HOST_SESSION)),
    transcript: unscoped(get(`${HOST_SESSION}/message`, { query: ['limit', 'before'] })),
    attach: unscoped(post(`${HOST_SESSION}/attach`, { query: ['organizationID'] })),
    detach: unscoped(remove('/vorncode/session-host/attachment/{attachmentID}')),
    listWorkspaces: unscoped(
      get(WORKSPACE, { query: ['limit', 'sessionLimit', 'cursor', 'repositoryUrl', 'organizationID'] }),
    ),
    createWorkspace: unscoped(post(WORKSPACE, { body: { whole: 'sessionHostCreateWorkspaceInput' } })),
    continueWorkspace: unscoped(
      post(`${WORKSPACE}/continue`, { body: { whole: 'sessionHostContinueWorkspaceInput' } }),
    ),
    listWorkspaceProfiles: unscoped(get(`${WORKSPACE}/profiles`, { query: ['organizationID'] })),
    listWorkspaceRepositories: unscoped(
      get(`${WORKSPACE}/repositories`, { query: ['organizationID', 'primaryRepo', 'integrationID', 'page'] }),
    ),
    setWorkspacePersonalDefaultProfile: unscoped(
      post(`${WORKSPACE}/profiles/personal-default`, { body: { whole: 'sessionHostWorkspaceProfileDefaultInput' } }),
    ),
    clearWorkspacePersonalDefaultProfile: unscoped(
      remove(`${WORKSPACE}/profiles/personal-default/{profileID}`, { query: ['organizationID'] }),
    ),
    deleteWorkspace: unscoped(remove(ONE_WORKSPACE, { query: ['organizationID'] })),
    getWorkspace: unscoped(get(ONE_WORKSPACE, { query: ['sessionLimit', 'sessionCursor', 'organizationID'] })),
    getWorkspaceStatus: unscoped(get(`${ONE_WORKSPACE}/status`, { query: ['organizationID'] })),
    getWorkspacePullRequest: unscoped(get(`${ONE_WORKSPACE}/pull-request`, { query: ['organizationID'] })),
    refreshWorkspacePullRequest: unscoped(post(`${ONE_WORKSPACE}/pull-request/refresh`, { query: ['organizationID'] })),
    getWorkspaceChanges: unscoped(get(`${ONE_WORKSPACE}/changes`, { query: ['organizationID'] })),
    refreshWorkspaceChanges: unscoped(post(`${ONE_WORKSPACE}/changes/refresh`, { query: ['organizationID'] })),
    getWorkspaceChangeFile: unscoped(
      get(`${ONE_WORKSPACE}/changes/file`, { query: ['path', 'scope', 'expectedRevision', 'organizationID'] }),
    ),
    getWorkspacePullRequestDiff: unscoped(get(`${ONE_WORKSPACE}/pull-request-diff`, { query: ['organizationID'] })),
    getWorkspacePullRequestDiffFile: unscoped(
      get(`${ONE_WORKSPACE}/pull-request-diff/file`, { query: ['path', 'expectedHeadSha', 'organizationID'] }),
    ),
    listWorkspaceSessions: unscoped(get(`${ONE_WORKSPACE}/session`, { query: ['limit', 'cursor', 'organizationID'] })),
    startWorkspaceSession: unscoped(
      post(`${ONE_WORKSPACE}/session`, { body: { whole: 'sessionHostWorkspaceSessionStartBody' } }),
    ),
  },
  suggestion: {
    list: get('/suggestion'),
    accept: post('/suggestion/{requestID}/accept', { body: ['index'] }),
    dismiss: post('/suggestion/{requestID}/dismiss'),
  },
  telemetry: {
    capture: post('/telemetry/capture', { body: ['event', 'properties'] }),
    setEnabled: post<true, { enabled: boolean }>('/telemetry/setEnabled', { body: ['enabled'] }),
    level: get('/telemetry/level'),
    setLevel: post('/telemetry/level', { body: ['enabled'] }),
  },
  memory: {
    status: get('/memory/status'),
    show: get('/memory/show'),
    enable: post('/memory/enable'),
    disable: post('/memory/disable'),
    configure: post('/memory/configure', { body: ['autoConsolidate', 'verbose'] }),
    rebuild: post('/memory/rebuild'),
    remember: post('/memory/remember', { body: ['text', 'key', 'file', 'section', 'sessionID'] }),
    correct: post('/memory/correct', { body: ['text', 'key', 'sessionID'] }),
    forget: post('/memory/forget', { body: ['query', 'sessionID'] }),
    purge: post('/memory/purge', { body: ['confirm'] }),
  },
};
