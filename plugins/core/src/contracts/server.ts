import { defineDomainObject, defineMethod, noValue, type PluginSdk } from '@vorn/kernel';
import { z } from 'zod';

/** The only plugins that learn the agent server's address and credentials. */
export const SERVER_CONNECT_CALLERS: readonly string[] = ['vorn.core', 'vorn.shell', 'vorn.chat', 'vorn.marketplace'];

/** The key of the service that runs the agent server. */
export const SERVER_SERVICE_KEY = 'vorn.core/server';

/** The name under which the agent knows the program's own tools. */
export const ZUDOVUZ_MCP_SERVER = 'zudovuz';

export const ServerStatus = z.object({
  status: z.enum(['stopped', 'starting', 'ready', 'error']),
  /** With `ready`. */
  version: z.string().optional(),
  /** With `error`: a sentence for the user, and what the server wrote before it failed. */
  message: z.string().optional(),
  detail: z.string().optional(),
});
export type ServerStatus = z.infer<typeof ServerStatus>;

/** Address and password change at every launch: connect again after the status has left `ready`. */
export const ServerConnection = z.object({
  baseUrl: z.string(),
  username: z.string(),
  password: z.string(),
  version: z.string(),
  /** The directory for calls that concern no folder of their own. */
  globalDirectory: z.string(),
  /** The origin of the product's API, against which the AI gateway's requests go. */
  gatewayOrigin: z.string(),
});
export type ServerConnection = z.infer<typeof ServerConnection>;

export const UserConfigFile = z.object({ path: z.string(), exists: z.boolean() });
export type UserConfigFile = z.infer<typeof UserConfigFile>;

export const serverObject = defineDomainObject({
  id: 'vorn.core/server',
  home: 'main',
  description: 'The Vorn CLI server: status, connection and restart.',
  state: ServerStatus,
  methods: {
    connect: defineMethod(noValue, ServerConnection),
    restart: defineMethod(noValue, noValue),
    /** Has the server load the folder's configuration anew at the next call. */
    disposeInstance: defineMethod(z.object({ directory: z.string().min(1) }), noValue),
    noteEdit: defineMethod(z.object({ path: z.string().min(1) }), noValue),
    userConfigFile: defineMethod(noValue, UserConfigFile),
  },
});

/** What a person saves while the agent works is theirs, and no revert takes it back. Nothing waits for this or fails with it. */
export function noteEdit({ domainObjects, logger }: Pick<PluginSdk, 'domainObjects' | 'logger'>, path: string): void {
  const noted = domainObjects.get(serverObject)?.methods.noteEdit({ path });
  noted?.catch((error: unknown) => logger.warn(`The agent does not know who has saved "${path}".`, error));
}
