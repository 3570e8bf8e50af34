import { ChatFolder } from '@vorn/plugin-core/contracts';
import { z } from 'zod';

/** What a composer hands to the commands that it runs. */
export const ComposerContext = z.object({
  /** Null on the New Session page. */
  workSessionId: z.string().nullable(),
  chatId: z.string().nullable(),
  /** The folder in which the chat runs. */
  directory: z.string().nullable(),
  workspaceId: z.string().nullable(),
  workspaceFolders: z.array(ChatFolder),
  /** What is chosen in the composer, in the agent server's own names. */
  selection: z.object({
    agent: z.string().optional(),
    model: z.object({ providerID: z.string(), modelID: z.string() }).optional(),
    variant: z.string().optional(),
  }),
  /** Whether the chat is running a turn. */
  running: z.boolean(),
});
export type ComposerContext = z.infer<typeof ComposerContext>;

/** Keeps a slash command's handler from running where no composer gave its context: from the palette or by a key. */
export function withComposerContext<Result>(
  handler: (context: ComposerContext) => Result,
): (input: unknown) => Result | undefined {
  return (input) => {
    const context = ComposerContext.safeParse(input);
    if (context.success) return handler(context.data);
    console.warn("[vorn.chat] A slash command was run without the composer's context; it runs from the / menu only.");
    return undefined;
  };
}
