import { defineExtensionPoint, implementedIn, WhenClause } from '@vorn/kernel';
import type { ComponentType } from 'react';
import { z } from 'zod';
import { LayoutKind } from './layout/records';
import type { WorkSession } from './sessions';
import type {
  NewWorkSessionOptionProps,
  PaneKindImplementation,
  PermissionAutoAnswer,
  ResourceActionImplementation,
  SavedSourceImplementation,
  WorkSessionDecorationProps,
  WorkSessionFacet,
  WorkSessionGrouping,
  WorkSessionMenuImplementation,
  WorkSessionStarterProps,
  WorkSessionsViewImplementation,
  WorkspaceSourceImplementation,
} from './views';

const Title = z.object({ title: z.string() });
const Text = z.string().min(1);

export const newWorkSessionOptionPoint = defineExtensionPoint({
  id: 'vorn.work-sessions/new-work-session-option',
  kind: 'additive',
  description: 'A choice on the New Session page, beside where the session runs.',
  /** `setup` takes the place of that choice where it cannot be offered. */
  metadata: z.object({ slot: z.enum(['branch', 'setup']) }),
  implementation: implementedIn<ComponentType<NewWorkSessionOptionProps>>('renderer'),
});

export const workSessionStarterPoint = defineExtensionPoint({
  id: 'vorn.work-sessions/work-session-starter',
  kind: 'exclusive',
  description: "The New Session page's body: how a person starts a session.",
  /** `paneKind` is the kind that the starter opens in the new session. */
  metadata: z.object({ title: Text, paneKind: z.string().optional() }),
  implementation: implementedIn<ComponentType<WorkSessionStarterProps>>('renderer'),
});

/** How long a request that a plugin answers for the person is held back before the person sees it anyway. */
export const AUTO_ANSWER_REVEAL_MS = 3000;

export const permissionAutoAnswerPoint = defineExtensionPoint({
  id: 'vorn.work-sessions/permission-auto-answer',
  kind: 'additive',
  description: 'Whether a plugin answers an agent permission request for the person.',
  implementation: implementedIn<PermissionAutoAnswer>('renderer'),
});

const PaneLaunch = z.object({
  /** Offered on the New Session page. */
  newSession: z.boolean().default(false),
  inSession: z.boolean().default(true),
  /** Has a button of its own in the session's toolbar. */
  sessionHeader: z.boolean().default(false),
  /** Offered as a tab of a group; otherwise only as a new group. */
  tabGroup: z.boolean().default(true),
});

const PaneKindMetadata = Title.extend({
  description: z.string().optional(),
  /** Other words by which people look for the kind. */
  keywords: z.array(z.string()).default([]),
  launch: PaneLaunch.prefault({}),
  /** A session holds at most one pane of the kind. */
  singleton: z.boolean().default(false),
  /** Panes of the kind stay mounted while they are hidden. */
  keepAlive: z.boolean().default(false),
  layoutKind: LayoutKind.default('tool'),
  /** Kinds are listed by rising order. */
  order: z.number().default(100),
  /** While it does not hold, the kind is shown disabled with its hint. */
  availableWhen: WhenClause.optional(),
  unavailableHint: z.string().optional(),
  /** The command whose keys are shown beside the kind. */
  openCommand: z.string().optional(),
});
type PaneKindMetadata = z.infer<typeof PaneKindMetadata>;

export const paneKindPoint = defineExtensionPoint({
  id: 'vorn.work-sessions/pane-kind',
  kind: 'additive',
  description: 'A kind of pane a work session can hold.',
  metadata: PaneKindMetadata,
  implementation: implementedIn<PaneKindImplementation>('renderer', { required: false }),
});

/** In the order in which they are shown. */
export const RESOURCE_ACTION_GROUPS = ['open', 'chat', 'path', 'modify'] as const;
export type ResourceActionGroupId = (typeof RESOURCE_ACTION_GROUPS)[number];

export const resourceActionPoint = defineExtensionPoint({
  id: 'vorn.work-sessions/resource-action',
  kind: 'additive',
  description: 'An action on a file or folder, wherever it is shown.',
  metadata: Title.extend({ group: z.enum(RESOURCE_ACTION_GROUPS), order: z.number().default(0) }),
  implementation: implementedIn<ResourceActionImplementation>('renderer'),
});

export const workSessionMenuPoint = defineExtensionPoint({
  id: 'vorn.work-sessions/work-session-menu',
  kind: 'additive',
  description: "An item in a work session's menu.",
  metadata: Title.extend({ destructive: z.boolean().default(false) }),
  implementation: implementedIn<WorkSessionMenuImplementation>('renderer'),
});

export const workSessionDecorationPoint = defineExtensionPoint({
  id: 'vorn.work-sessions/work-session-decoration',
  kind: 'additive',
  description: 'A badge or hover detail shown with a work session.',
  metadata: z.object({ slot: z.enum(['row', 'hover', 'hover-branch']) }),
  implementation: implementedIn<ComponentType<WorkSessionDecorationProps>>('renderer'),
});

export const workSessionFacetPoint = defineExtensionPoint({
  id: 'vorn.work-sessions/work-session-facet',
  kind: 'additive',
  description: 'Read-only facts about work sessions the session list filters by.',
  metadata: z.object({ facet: z.enum(['pull-request']) }),
  implementation: implementedIn<WorkSessionFacet>('renderer'),
});

export const workSessionGroupingPoint = defineExtensionPoint({
  id: 'vorn.work-sessions/work-session-grouping',
  kind: 'additive',
  description: "A way to group the session list into a plugin's categories.",
  metadata: Title,
  implementation: implementedIn<WorkSessionGrouping>('renderer'),
});

export const workSessionsViewPoint = defineExtensionPoint({
  id: 'vorn.work-sessions/work-sessions-view',
  kind: 'additive',
  description: 'Another view of the work sessions, shown in place of the open work session.',
  metadata: Title.extend({
    /** The view can have a window of its own. */
    detachable: z.boolean().default(false),
    scope: z.enum(['focused-workspace', 'all-workspaces']).default('focused-workspace'),
  }),
  implementation: implementedIn<WorkSessionsViewImplementation>('renderer'),
});

export const savedSourcePoint = defineExtensionPoint({
  id: 'vorn.work-sessions/saved-source',
  kind: 'additive',
  description: 'A kind of Saved item: what saves it and how to go back to it.',
  metadata: z.object({
    label: Text,
    presentation: z.enum(['bookmark', 'quote', 'output']),
    filter: z.enum(['chats', 'text']),
  }),
  implementation: implementedIn<SavedSourceImplementation>('renderer'),
});

export const workSessionActionPoint = defineExtensionPoint({
  id: 'vorn.work-sessions/work-session-action',
  kind: 'additive',
  description: "A button in an open work session's header.",
  metadata: z.object({ placement: z.enum(['start', 'end']).default('end') }),
  implementation: implementedIn<ComponentType<{ workSession: WorkSession }>>('renderer'),
});

export const workSessionListActionPoint = defineExtensionPoint({
  id: 'vorn.work-sessions/work-session-list-action',
  kind: 'additive',
  description: "A button in the session list's header.",
  implementation: implementedIn<ComponentType>('renderer'),
});

export const workspaceSourcePoint = defineExtensionPoint({
  id: 'vorn.work-sessions/workspace-source',
  kind: 'additive',
  description: 'A way to start a workspace, offered in the New workspace dialog.',
  metadata: z.object({ title: Text, description: Text }),
  implementation: implementedIn<WorkspaceSourceImplementation>('renderer'),
});
