/*
 * Turns the endpoint table into an object of callable methods. The types map each row to a method
 * signature, and `createGroup` builds the matching objects at run time. A call sorts its arguments
 * into path, query and body and hands them to a core that sends them. Folder and workspace start
 * as headers of the client; an interceptor moves them into the query for requests that only read.
 */
import { createClientCore, mediaType } from './ClientCore';
import type { CallResult, ClientCore, RequestOptions, RequestRecord } from './ClientCore';
import { DIRECTORY_HEADER, moveDirectoryHeadersToQuery, WORKSPACE_HEADER } from './directoryHeaders';
import { isEndpoint, pathPlaceholders } from './endpoint';
import type { Endpoint, FieldName, UntypedParameters, Verb } from './endpoint';
import { agentEndpoints } from './endpoints';
import { toCallError } from './errors';
import { buildRequestParams } from './requestParams';
import type { FieldEntry, ParameterGroup, SlotName } from './requestParams';
import { sendWithoutTimeout } from './transport';

export type AgentClientOptions = RequestOptions & {
  /** The folder that the client works in. */
  directory?: string;
  experimental_workspaceID?: string;
};

export type CallOptions = RequestOptions & {
  /** Sends this one call through another core. */
  client?: ClientCore;
};

type Answer<Data> = { data: Data; response: Response };
type EventStream<Value> = { stream: AsyncGenerator<Value, void, void> };
type Scope = { directory?: string; workspace?: string };

/** What a call answers, by whether a failed one throws. */
type Outcome<Data, Throws extends boolean> = Promise<Throws extends true ? Answer<Data> : CallResult<Data>>;
type Opposite<Throws extends boolean> = Throws extends true ? false : true;

/** `Throws` is what the client was made with; a call can ask for the opposite. */
type CallMethod<Parameters, Data, Throws extends boolean> = {
  /**
   * `throwOnError` is required here, so this overload matches only a call that names the opposite;
   * a call without it falls to the next one.
   */
  (
    parameters: (Parameters & Scope) | undefined,
    options: CallOptions & { throwOnError: Opposite<Throws> },
  ): Outcome<Data, Opposite<Throws>>;
  (parameters?: Parameters & Scope, options?: CallOptions & { throwOnError?: Throws }): Outcome<Data, Throws>;
};
type OptionsOnlyMethod<Data, Throws extends boolean> = {
  (options: CallOptions & { throwOnError: Opposite<Throws> }): Outcome<Data, Opposite<Throws>>;
  (options?: CallOptions & { throwOnError?: Throws }): Outcome<Data, Throws>;
};

/**
 * Rows with both flags come first, because they would also match the plain `events` case and gain
 * a parameter argument. `Throws` plays no part for events, which answer a stream and no `error`.
 */
type MethodOf<Entry, Parameters, Data, Throws extends boolean> = Entry extends { events: true; optionsOnly: true }
  ? (options?: CallOptions) => Promise<EventStream<Data>>
  : Entry extends { events: true }
    ? (parameters?: Parameters & Scope, options?: CallOptions) => Promise<EventStream<Data>>
    : Entry extends { optionsOnly: true }
      ? OptionsOnlyMethod<Data, Throws>
      : CallMethod<Parameters, Data, Throws>;

type GroupOf<Table, Throws extends boolean> = {
  readonly [Name in keyof Table]: Table[Name] extends Endpoint<infer Parameters, infer Data>
    ? MethodOf<Table[Name], Parameters, Data, Throws>
    : GroupOf<Table[Name], Throws>;
};

/**
 * The agent server's endpoints as methods, in the groups of the endpoint table. Made with `throwOnError`, as everywhere
 * in the program, a failed call throws; otherwise it answers its `error`.
 */
export type AgentClient<Throws extends boolean = true> = GroupOf<typeof agentEndpoints, Throws>;

const CORE_METHODS = {
  GET: 'get',
  POST: 'post',
  PUT: 'put',
  PATCH: 'patch',
  DELETE: 'delete',
} as const satisfies Record<Verb, keyof ClientCore>;

export function createAgentClient(options: AgentClientOptions & { throwOnError: true }): AgentClient;
export function createAgentClient(options?: AgentClientOptions & { throwOnError?: false }): AgentClient<false>;
export function createAgentClient(options: AgentClientOptions = {}): AgentClient | AgentClient<false> {
  // Folder and workspace are taken out here, since the core would otherwise treat them as request
  // settings.
  const { directory, experimental_workspaceID: workspace, ...coreOptions } = options;
  // Order decides who wins: `coreOptions` may replace the transport, but `duplex` and the headers
  // stand after it and hold. The folder is percent-encoded, as a header cannot carry every
  // character: `/data/a b` becomes `%2Fdata%2Fa%20b`. An empty folder or workspace sets no header.
  const core = createClientCore({
    fetch: (request) => sendWithoutTimeout(request),
    ...coreOptions,
    duplex: 'half',
    headers: {
      ...options.headers,
      ...(directory && { [DIRECTORY_HEADER]: encodeURIComponent(directory) }),
      ...(workspace && { [WORKSPACE_HEADER]: workspace }),
    },
  });
  // The unencoded values are passed along so that the query gets the folder as written and not the
  // encoded header.
  core.interceptors.request.use((request) => moveDirectoryHeadersToQuery(request, { directory, workspace }));
  // Runs before the body is read, and its throw counts as a failed call. The core does not apply
  // it to event streams.
  core.interceptors.response.use(refuseWebPage);
  core.interceptors.error.use(toCallError);
  return createGroup(core, agentEndpoints) as AgentClient;
}

/** A server that does not know an address answers with its web page, which must not pass for data. */
function refuseWebPage(response: Response): Response {
  if (mediaType(response) === 'text/html') {
    throw new Error('Request is not supported by this version of VazuReza Server (Server responded with text/html)');
  }
  return response;
}

/** Methods and groups are made when they are first asked for, and kept. */
function createGroup(core: ClientCore, table: object): object {
  const group = {};
  for (const [name, entry] of Object.entries(table) as [string, object][]) {
    // Kept for each entry by the getter below, so `client.session` is the same object on every
    // access.
    let member: unknown;
    Object.defineProperty(group, name, {
      enumerable: true,
      get: () => (member ??= isEndpoint(entry) ? createMethod(core, entry) : createGroup(core, entry)),
    });
  }
  return group;
}

function createMethod(groupCore: ClientCore, endpoint: Endpoint) {
  const parameterGroup = parameterGroupOf(endpoint);
  const call = (parameters: UntypedParameters | undefined, options: CallOptions = {}) => {
    const { client: core = groupCore, ...callOptions } = options;
    const params = buildRequestParams([parameters], [parameterGroup]);
    // Later spreads win: an option may replace `url`, and the sorted arguments replace options of
    // the same name.
    const record: RequestRecord = { url: endpoint.path, ...callOptions, ...params } as RequestRecord;
    // The JSON type depends on the row, not on whether this call fills a field; headers of the
    // call can override it.
    if (endpoint.fields.body) {
      record.headers = {
        'Content-Type': 'application/json',
        ...options.headers,
        ...params.headers,
      } as RequestRecord['headers'];
    }
    const verb = CORE_METHODS[endpoint.verb];
    // The core streams for two verbs only, so any verb but POST opens with GET.
    return endpoint.events ? core.sse[verb === 'post' ? 'post' : 'get'](record) : core[verb](record);
  };
  // The first argument is then the options; without this wrapper it would be read as parameters.
  return endpoint.optionsOnly ? (options?: CallOptions) => call(undefined, options) : call;
}

function parameterGroupOf({ path, fields, unscoped }: Endpoint): ParameterGroup {
  // A plain name is sent as it is: `title` in the body gives `{ in: 'body', key: 'title' }`. A
  // pair reads one argument and names the one to send in `map`.
  const entriesOf = (slot: SlotName, names: readonly FieldName<UntypedParameters>[] = []): FieldEntry[] =>
    names.map((name) =>
      typeof name === 'string' ? { in: slot, key: name } : { in: slot, key: name.argument, map: name.sentAs },
    );
  const { body = [] } = fields;
  // Without a `path` list the placeholders serve, so `/session/{sessionID}` asks for `sessionID`.
  // Unless the row is unscoped, a call may name a folder and workspace, which go into the query
  // whatever the verb.
  return {
    args: [
      ...entriesOf('path', fields.path ?? pathPlaceholders(path)),
      ...entriesOf('query', [...(unscoped ? [] : ['directory', 'workspace']), ...(fields.query ?? [])]),
      ...('whole' in body ? [{ key: body.whole, map: 'body' }] : entriesOf('body', body)),
    ],
  };
}
