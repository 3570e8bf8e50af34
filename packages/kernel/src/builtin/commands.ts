import { z } from 'zod';
import { defineExtensionPoint, implementedIn } from '../definitions/extensionPoints';
import { KeybindingSpec } from '../keys/chords';

export const CommandMetadata = z
  .object({
    title: z.string(),
    category: z.string().optional(),
    /** The place within the category. */
    order: z.number().optional(),
    icon: z.string().optional(),
    keybinding: z.union([KeybindingSpec, z.array(KeybindingSpec).min(1)]).optional(),
    /** The command palette lists it. */
    palette: z.boolean().default(true),
    /** A held key repeats it. */
    repeatable: z.boolean().default(false),
    /** The view that owns the command matches its chords itself. */
    handledLocally: z.boolean().default(false),
    /** Chords among which the user may choose. */
    keybindingChoices: z.array(KeybindingSpec).min(2).optional(),
    /** Another command, whose choice this one follows. */
    keybindingFollows: z.string().optional(),
  })
  .refine(
    ({ handledLocally, keybindingChoices, keybindingFollows }) =>
      handledLocally || (!keybindingChoices && keybindingFollows === undefined),
    'keybindingChoices and keybindingFollows need handledLocally',
  )
  .refine(
    ({ keybindingChoices, keybindingFollows }) => keybindingChoices || keybindingFollows === undefined,
    'keybindingFollows needs keybindingChoices',
  );
export type CommandMetadata = z.infer<typeof CommandMetadata>;

/** What runs a command. Its argument comes from anywhere, so the handler validates it. */
export type CommandHandler = (args: unknown) => unknown;

export const kernelCommandPoint = defineExtensionPoint({
  id: 'kernel/command',
  kind: 'additive',
  description: 'A named user action.',
  metadata: CommandMetadata,
  implementation: implementedIn<CommandHandler>('any'),
});
