/*
 * Presents the tool catalog to two kinds of caller, the agent and outside apps, through one shared
 * implementation. An audience decides which tools are offered, how their input schema looks, what
 * a missing sign-in is answered with and which context a run gets. A call is looked up, checked
 * for sign-in, freed of the caller's stamp, validated and run; problems on the way come back as
 * error results. Listing depends on the catalog and the declined sign-ins, and `subscribe` reports
 * changes of either.
 */
import { messageOf, isRecord } from '@vorn/kernel';
import { z } from 'zod';
import { SIGN_IN_DECLINED_MARKER, SIGN_IN_REQUIRED_MARKER, type ToolRunContext } from '../../../contracts';
import { CALLER_KEY, CallerStamp } from './callerStamp';
import type { DeclinedSignIns } from './DeclinedSignIns';
import type { CatalogTool, ToolCatalog } from './ToolCatalog';

type Arguments = Record<string, unknown>;
/**
 * What a run is told about its caller; the signal is added for each call.
 */
type Caller = Omit<ToolRunContext, 'signal'>;

export interface ToolPolicy {
  isSignedIn: () => boolean;
  stampOfChat: (chatId: string) => Pick<Caller, 'workSessionId' | 'workspaceId'>;
  declinedSignIns: DeclinedSignIns;
}

/** A kind of caller: what it sees of the tools, and what its calls say of it. */
interface Audience {
  signInRequired: string;
  /**
   * Applies to calls as well as to the list, so a tool that is not meant for the audience cannot
   * be run by guessing its name.
   */
  lists: (tool: CatalogTool) => boolean;
  inputSchema: (schema: CatalogTool['inputSchema']) => Arguments;
  /** The second argument is what stood under the caller's key. */
  callerOf: (stamp: unknown) => Caller;
}

interface ListedTool {
  name: string;
  title: string;
  description: string;
  inputSchema: Arguments;
  annotations: { title: string; readOnlyHint: boolean; destructiveHint: boolean };
}

/** A type, not an interface: only then it also counts as a record of anything, as the library wants it. */
type ToolCallResult = {
  content: { type: 'text'; text: string }[];
  isError?: true;
};

export interface ToolSurface {
  listTools(): ListedTool[];
  /** Never fails: what goes wrong is the caller's to read. */
  callTool(name: string, args: Arguments, signal: AbortSignal): Promise<ToolCallResult>;
  /** Tells when the list changes. */
  subscribe(listener: () => void): () => void;
}

/**
 * The context of a call that belongs to no chat.
 */
const NOBODY = { chatId: null, workSessionId: null, workspaceId: null, callId: null };

const REAPPEAR =
  'the tools reappear in your tool list: from then on, use them again instead of running the equivalent commands yourself.';

const SIGN_IN_DECLINED =
  `${SIGN_IN_DECLINED_MARKER} The user chose not to sign in, so this tool and the related Zudovuz tools that need ` +
  `sign-in are turned off until they sign in. Do not call them while they are off. If the user signs in later, ${REAPPEAR}`;

const AGENT_SIGN_IN_REQUIRED = [
  `${SIGN_IN_REQUIRED_MARKER} The user is not signed in to Vorn, so this tool did not run.`,
  'Zudovuz is already asking them in the chat whether to sign in, so do not ask them yourself: say briefly that you will continue once they answer, then stop.',
  'Do not try to get the same result another way, such as running the equivalent command in a shell.',
  'If they sign in, they will ask you to continue: call this tool again.',
  'If they decline, these tools are turned off until they sign in.',
  `If they sign in later, ${REAPPEAR}`,
].join(' ');

const EXTERNAL_SIGN_IN_REQUIRED =
  `${SIGN_IN_REQUIRED_MARKER} This Vorn Zudovuz tool needs the user to be signed in to Vorn. ` +
  'Ask them to sign in to Vorn in Vorn Zudovuz, then retry.';

/**
 * The `$schema` entry belongs at the root of a document, while this schema is nested as one
 * property of a tool's input.
 */
const { $schema: _schema, ...stampSchema } = z.toJSONSchema(CallerStamp);

const textResult = (text: string): ToolCallResult => ({ content: [{ type: 'text', text }] });
const failure = (text: string): ToolCallResult => ({ ...textResult(text), isError: true });

function createToolSurface(catalog: ToolCatalog, policy: ToolPolicy, audience: Audience): ToolSurface {
  const { declinedSignIns, isSignedIn } = policy;
  // The last list built, kept per surface because audiences see different tools.
  let listed: { key: string; tools: ListedTool[] } | undefined;

  // Goes by the declined sign-ins alone; whether the person is signed in by now is for the caller
  // to check.
  const isTurnedOff = ({ metadata, pluginId }: CatalogTool) => metadata.requiresSignIn && declinedSignIns.has(pluginId);

  return {
    listTools() {
      // Holds everything that the list depends on apart from the audience: the catalog's version
      // and the declined scopes. As long as it stays the same, the same array is handed out, so
      // receivers must not alter it.
      const key = [catalog.version, ...declinedSignIns.scopes].join('\n');
      if (listed?.key === key) return listed.tools;
      const tools = catalog.tools
        .filter((tool) => audience.lists(tool) && !isTurnedOff(tool))
        .map(({ name, description, inputSchema, metadata: { title, readOnly, destructive } }) => ({
          name,
          title,
          description,
          inputSchema: audience.inputSchema(inputSchema),
          annotations: { title, readOnlyHint: readOnly, destructiveHint: destructive },
        }));
      listed = { key, tools };
      return tools;
    },

    async callTool(name, args, signal) {
      const tool = catalog.find(name);
      // A tool withheld from this audience gets the same answer as one that does not exist.
      if (!tool || !audience.lists(tool)) return failure(`Unknown tool "${name}".`);
      // A signed-in person's calls go through even while a decline is still on record; the decline
      // merely picks the message for those who are not signed in.
      if (tool.metadata.requiresSignIn && !isSignedIn()) {
        return failure(isTurnedOff(tool) ? SIGN_IN_DECLINED : audience.signInRequired);
      }
      // Taken out for every audience, as a tool with a strict schema would refuse the unknown key.
      const { [CALLER_KEY]: stamp, ...own } = args;
      try {
        // Inside the `try` because a check in the schema may throw; the asynchronous form is
        // needed for schemas with asynchronous checks.
        const input = await tool.implementation.input.safeParseAsync(own);
        if (!input.success) return failure(`Invalid input for ${name}: ${z.prettifyError(input.error)}`);
        const result = await tool.implementation.run(input.data, { ...audience.callerOf(stamp), signal });
        // `JSON.stringify(undefined)` gives no string, so a tool that returns nothing answers with
        // the text null.
        return textResult(JSON.stringify(result ?? null, null, 2));
      } catch (error) {
        return failure(messageOf(error));
      }
    },

    subscribe(listener) {
      // The two things that make up the key in `listTools`, so a listener that asks again gets a
      // fresh list.
      const stops = [catalog.subscribe(listener), declinedSignIns.subscribe(listener)];
      return () => {
        for (const stop of stops) stop();
      };
    },
  };
}

/** Every tool, with calls that say which chat makes them. */
export const createAgentToolSurface = (catalog: ToolCatalog, policy: ToolPolicy): ToolSurface =>
  createToolSurface(catalog, policy, {
    signInRequired: AGENT_SIGN_IN_REQUIRED,
    lists: () => true,
    // Adds the stamp as a further property: a tool that takes `query` is shown with `query` and
    // the caller's key. The key is not added to `required`, so calls without it remain valid.
    // `additionalProperties` is left out of the shown schema, while the tool's own check still
    // applies to the remaining arguments.
    inputSchema({ additionalProperties: _additional, ...schema }) {
      // A schema without properties then offers the stamp alone.
      const properties = isRecord(schema.properties) ? schema.properties : {};
      return { ...schema, type: 'object', properties: { ...properties, [CALLER_KEY]: stampSchema } };
    },
    // A missing or malformed stamp does not fail the call; it runs as an agent call without a
    // chat.
    callerOf(stamp) {
      const { data } = CallerStamp.safeParse(stamp);
      if (!data) return { ...NOBODY, external: false };
      return { chatId: data.sessionId, callId: data.callId, ...policy.stampOfChat(data.sessionId), external: false };
    },
  });

/** The tools that are meant for outside apps, whose calls belong to no chat. */
export const createExternalToolSurface = (catalog: ToolCatalog, policy: ToolPolicy): ToolSurface =>
  createToolSurface(catalog, policy, {
    signInRequired: EXTERNAL_SIGN_IN_REQUIRED,
    lists: ({ metadata }) => metadata.external,
    // A copy, so that changes to the listed schema do not reach the one in the catalog.
    inputSchema: (schema) => structuredClone(schema),
    // Ignores the stamp, so an outside app cannot pass itself off as a chat.
    callerOf: () => ({ ...NOBODY, external: true }),
  });
