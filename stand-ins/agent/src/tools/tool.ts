import { z } from 'zod';
import type { FilePart } from '@vorn/agent-client';

export type Attachment = Pick<FilePart, 'mime' | 'url' | 'filename'>;

export type PermissionNeed = {
  permission: string;
  patterns: string[];
  /** What "always" allows from then on. */
  always?: string[];
  metadata?: Record<string, unknown>;
  /** The person is asked unless a rule of theirs, or what they always allow, speaks of it. */
  asksByDefault?: boolean;
  /** The person decides, whatever the rules say. */
  mustAsk?: boolean;
  /** General rules for commands do not suffice, only one that allows everything or this very command. */
  isSpecial?: boolean;
  /** It looks, and changes nothing: what "always" allows then holds for no changes. */
  onlyLooks?: boolean;
  /** The person has read this very request and allowed it, so only what forbids it counts. */
  isRead?: boolean;
};

/** What a tool knows of the call that it answers. */
export type ToolContext = {
  sessionID: string;
  messageID: string;
  callID: string;
  directory: string;
  /** Where the agent's own configuration lies: only the person lets it change that. */
  protectedPaths: readonly string[];
  signal: AbortSignal;
  /** Returns once no call before this one changes the same files, or fails when the person has turned one of them away. */
  takeTurn: () => Promise<void>;
  /** Returns when the tool may act, else fails. True where the person has read this very request. */
  require: (need: PermissionNeed) => Promise<boolean>;
  /** Whether the tool may do so without asking. */
  allows: (permission: string, pattern: string) => boolean;
  /** The digest of what the file held when the model had last read or written all of it, as far as it still sees that. */
  lastKnown: (path: string) => string | undefined;
  /** Shows something of a call that still runs. */
  report: (metadata: Record<string, unknown>) => void;
};

export type ToolResult = {
  /** Text, or a record that is shown to the model as JSON. */
  output: unknown;
  metadata?: Record<string, unknown>;
  attachments?: Attachment[];
};

export type Tool = {
  name: string;
  description: string;
  /** The JSON schema of the arguments. */
  parameters: Record<string, unknown>;
  /** The permission without which the model does not hear of the tool. */
  permission: string;
  /** Calls of this tool wait for each other, because they change the same files. */
  takesTurns: boolean;
  /** It asks before its turn, waits for that itself, and then asks for what the calls before it have added. */
  asksAhead?: boolean | undefined;
  run: (input: Record<string, unknown>, context: ToolContext) => Promise<ToolResult>;
};

type Definition<Schema extends z.ZodObject> = Pick<Tool, 'name' | 'description'> &
  Partial<Pick<Tool, 'permission' | 'takesTurns' | 'asksAhead'>> & {
    input: Schema;
    run: (input: z.infer<Schema>, context: ToolContext) => Promise<ToolResult>;
  };

export function defineTool<Schema extends z.ZodObject>({ input, run, ...definition }: Definition<Schema>): Tool {
  const { $schema: _dialect, ...parameters } = z.toJSONSchema(input, { io: 'input' });
  return {
    permission: definition.name,
    takesTurns: false,
    ...definition,
    parameters,
    run: async (given, context) => {
      const checked = input.safeParse(given);
      if (!checked.success) throw new Error(`Wrong arguments: ${z.prettifyError(checked.error)}`);
      return run(checked.data, context);
    },
  };
}
