// What a window part implements at the chat's extension points. Only types: nothing of the view framework reaches the
// main process.

import type { ChatFolder } from '@vorn/plugin-core/contracts';
import type { ComponentType, ReactNode } from 'react';
import type { ComposerContext } from './composerContext';

type Icon = ComponentType<{ className?: string }>;
type Awaitable<Value> = Value | Promise<Value>;

/** Reads what it needs and hands a description to `children`, which draws it. */
type Described<Description> = ComponentType<{
  context: ComposerContext;
  children: (description: Description) => ReactNode;
}>;

export interface ComposerButton {
  hidden?: boolean;
  icon?: Icon;
  label?: string;
  tooltip?: string;
  ariaLabel?: string;
  busy?: boolean;
  disabled?: boolean;
  /** A CSS colour. */
  color?: string;
  run?: () => void;
}

export interface ComposerMenuItem {
  id: string;
  label: string;
  icon?: Icon;
  color?: string;
  description?: string;
  disabled?: boolean;
}

export interface ComposerMenu extends Omit<ComposerButton, 'run'> {
  /** The selected item's id. */
  value?: string;
  align?: 'start' | 'end';
  items: readonly ComposerMenuItem[];
  select(id: string): void;
}

export interface ComposerPopoverTrigger {
  label?: ReactNode;
  ariaLabel?: string;
  busy?: boolean;
  disabled?: boolean;
}

/** At `vorn.chat/composer-action`: its kind must be the one that the contribution declares. */
export type ComposerActionImplementation =
  | { kind: 'action'; Button?: Described<ComposerButton>; run?: (context: ComposerContext) => void }
  | { kind: 'menu'; Menu: Described<ComposerMenu> }
  | {
      kind: 'popover';
      Trigger?: Described<ComposerPopoverTrigger>;
      Content: ComponentType<{ open: boolean; close: () => void }>;
    }
  | { kind: 'view'; Component: ComponentType<ComposerContext> };

export interface MentionContext extends Pick<
  ComposerContext,
  'workSessionId' | 'directory' | 'workspaceId' | 'workspaceFolders'
> {
  /** Fires when a newer query makes this one useless. */
  signal: AbortSignal;
}

export interface MentionItem {
  id: string;
  label: string;
  detail?: string;
  icon?: Icon;
}

export interface ResolvedMention {
  /** Stands in the prompt in the mention's place; the label when absent. */
  text?: string;
  files?: readonly { mime: string; url: string; filename?: string }[];
}

/** At `vorn.chat/composer-mention`. */
export interface MentionSourceImplementation {
  icon?: Icon;
  /** For a thing that stands among the words, in place of `icon`. */
  iconOf?(id: string): Icon;
  search(query: string, context: MentionContext): Awaitable<readonly MentionItem[]>;
  resolve(mention: { id: string; label: string }, context: MentionContext): Awaitable<ResolvedMention>;
}

export interface ToolCall {
  toolCallId: string;
  toolName: string;
  args: unknown;
  argsText: string;
  result?: unknown;
  isError?: boolean;
  status: { type: 'running' | 'requires-action' | 'complete' | 'incomplete'; reason?: string; error?: unknown };
}

/** At `vorn.chat/tool-renderer`. */
export interface ToolRendererImplementation {
  /** `Original` draws the call as it would look without this renderer. */
  component: ComponentType<ToolCall & { Original: ComponentType }>;
  /** Whether this call is drawn outside the grouped tool activity. */
  isStandalone?(call: ToolCall): boolean;
}

/** At `vorn.chat/mcp-app`. */
export interface McpAppImplementation {
  /** The app's HTML, in place of the resource of the MCP server. */
  loadHtml?(): Promise<string>;
}

export interface MarkdownContext {
  /** Empty outside a work session. */
  workSessionId: string;
  workspaceFolders: readonly ChatFolder[];
}

/** At `vorn.chat/markdown-extension`: answers an extension of the component kit's markdown view, or none. */
export type MarkdownExtensionImplementation<Extension = unknown> = (context: MarkdownContext) => Extension | undefined;

export interface RendererPermissionRequest {
  permission: string;
  toolKey?: string;
  patterns: readonly string[];
  metadata: Readonly<Record<string, unknown>>;
  /** The arguments of the tool call that asks. */
  args: unknown;
}

/** At `vorn.chat/permission-renderer`. */
export interface PermissionRendererImplementation {
  permissionTitle?(request: RendererPermissionRequest): string | undefined;
  /** False takes "Always allow" away. */
  allowAlways?(request: RendererPermissionRequest): boolean | undefined;
  showPatterns?(request: RendererPermissionRequest): boolean | undefined;
  PermissionDetail?: ComponentType<{ request: RendererPermissionRequest }>;
  /** A warning below an option of one of the agent's questions. */
  optionWarning?(option: { label: string; description?: string }): string | undefined;
}

export interface ModelSourceState {
  /** Null while nothing is known of the local server. */
  status: string | null;
  modelIds?: readonly string[];
  /** By id, also of models that cannot be used now. */
  modelNames?: Readonly<Record<string, string>>;
  pending: boolean;
}

/** At `vorn.chat/model-source`. */
export interface ModelSourceImplementation {
  State: ComponentType<{ children: (state: ModelSourceState) => ReactNode }>;
  start(): Promise<void>;
  /** Loads the model before a prompt is sent with it. */
  prepare(modelId: string): Promise<void>;
}
