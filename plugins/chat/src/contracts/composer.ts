import { defineDomainObject, defineExtensionPoint, defineMethod, implementedIn, noValue } from '@vorn/kernel';
import { z } from 'zod';
import type { ComposerActionImplementation, MentionSourceImplementation } from './views';

/** Without a work session the composer of the window's open one is meant. */
const TargetComposer = z.object({ workSessionId: z.string().min(1).optional() });

export const composerObject = defineDomainObject({
  id: 'vorn.chat/composer',
  home: 'renderer',
  description: "This window's composers: focus, insert, start a new chat.",
  state: z.object({
    /** The work session whose composer has the keyboard focus in this window. */
    focusedWorkSessionId: z.string().nullable(),
  }),
  methods: {
    focus: defineMethod(TargetComposer, noValue),
    insert: defineMethod(TargetComposer.extend({ text: z.string() }), noValue),
    /** `source` is the key of a contribution to `vorn.chat/composer-mention`. */
    insertMention: defineMethod(
      TargetComposer.extend({ source: z.string().min(1), id: z.string().min(1), label: z.string().min(1) }),
      noValue,
    ),
    /** Without a workspace the active one is taken; null stands for none. */
    startChat: defineMethod(
      z.object({ text: z.string(), workspaceId: z.string().min(1).nullish() }),
      z.object({ workSessionId: z.string() }),
    ),
  },
});

export const composerActionPoint = defineExtensionPoint({
  id: 'vorn.chat/composer-action',
  kind: 'additive',
  description: 'A button, menu or popover in the composer.',
  metadata: z.object({
    slot: z.enum(['toolbar', 'toolbar-end', 'footer', 'draft-footer']).default('toolbar'),
    kind: z.enum(['action', 'menu', 'popover', 'view']),
    title: z.string().min(1),
    /** What an action without an implementation runs. */
    command: z.string().optional(),
  }),
  implementation: implementedIn<ComposerActionImplementation>('renderer', { required: false }),
});

export const composerMentionPoint = defineExtensionPoint({
  id: 'vorn.chat/composer-mention',
  kind: 'additive',
  description: 'Mentions typed after a trigger character, resolved into agent context.',
  metadata: z.object({
    /** The slash belongs to the commands. */
    trigger: z.string().regex(/^[^/\s]$/u, 'Not a usable trigger.'),
    title: z.string().min(1),
  }),
  implementation: implementedIn<MentionSourceImplementation>('renderer'),
});

export const SlashCommandName = z
  .string()
  .regex(/^[A-Za-z][\w-]*$/, 'Letters, digits, `-` and `_`, starting with a letter.');

export const clientSlashCommandPoint = defineExtensionPoint({
  id: 'vorn.chat/client-slash-command',
  kind: 'additive',
  description: "Places a kernel command in the composer's / menu.",
  metadata: z.object({
    command: z.string().min(1),
    name: SlashCommandName,
    /** The command's title when absent. */
    description: z.string().optional(),
    aliases: z.array(SlashCommandName).default([]),
  }),
});
