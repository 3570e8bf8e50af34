import { defineDomainObject, defineMethod, defineObjectType, isQualifiedId, noValue } from '@vorn/kernel';
import { z } from 'zod';

const Id = z.string().min(1);

export const fileType = defineObjectType({
  id: 'vorn.work-sessions/file',
  description: 'A file or folder, keyed by its absolute path.',
});

export const urlType = defineObjectType({
  id: 'vorn.work-sessions/url',
  description: 'A web page, keyed by its URL.',
});

export const paneType = defineObjectType({
  id: 'vorn.work-sessions/pane',
  description: 'A pane open in a work session, keyed <workSessionId>/<paneId>.',
});

const PaneObject = z.object({
  type: z.string().refine(isQualifiedId, 'Expected a qualified object type: <owner>/<name>'),
  id: Id,
});

/** What a pane asks of the user. */
export const PaneStatus = z.enum(['busy', 'attention', 'unread']);
export type PaneStatus = z.infer<typeof PaneStatus>;

/** Columns share the width of the canvas, or keep their own on a track that scrolls. */
export const Arrangement = z.enum(['tiles', 'carousel']);
export type Arrangement = z.infer<typeof Arrangement>;

const PaneMetadata = z.record(z.string(), z.string());

export const Pane = z.object({
  id: Id,
  /** The key of a contribution to `vorn.work-sessions/pane-kind`. */
  kind: Id,
  title: z.string(),
  iconKey: z.string().optional(),
  /** What the pane shows. */
  object: PaneObject.optional(),
  /** Belongs to the kind. */
  metadata: PaneMetadata,
  /** The number among the session's panes of the kind. */
  ordinal: z.int().min(1),
  status: PaneStatus.optional(),
});
export type Pane = z.infer<typeof Pane>;

export const SessionPanes = z.object({
  /** In the order in which they opened. */
  panes: z.array(Pane),
  activePaneId: z.string().nullable(),
  /** A `Layout` as text. */
  layout: z.string().nullable(),
  arrangement: Arrangement,
});
export type SessionPanes = z.infer<typeof SessionPanes>;

/** What a session without an entry has. */
export const EMPTY_SESSION_PANES: SessionPanes = {
  panes: [],
  activePaneId: null,
  layout: null,
  arrangement: 'tiles',
};

export const PaneAddress = z.object({ workSessionId: Id, paneId: Id });
export type PaneAddress = z.infer<typeof PaneAddress>;

/** Where a new pane goes: beside the active tab of a group, or into a group of its own. */
export const PanePlacement = z.enum(['tab', 'group']);
export type PanePlacement = z.infer<typeof PanePlacement>;

export const PaneOpenInput = z.object({
  workSessionId: Id,
  kind: Id,
  title: z.string().optional(),
  iconKey: z.string().optional(),
  object: PaneObject.optional(),
  metadata: PaneMetadata.optional(),
  /** Names the pane to reuse, or the new one. */
  paneId: Id.optional(),
  activate: z.boolean().optional(),
  placement: PanePlacement.optional(),
  /** With the placement `tab`: the group that takes the pane, or a pane in it, in place of the active one. */
  groupId: Id.optional(),
});
export type PaneOpenInput = z.infer<typeof PaneOpenInput>;

/** Null clears a field, an absent one stays. `metadata` replaces the whole map. */
export const PaneUpdateInput = PaneAddress.extend({
  title: z.string().optional(),
  iconKey: z.string().optional(),
  object: PaneObject.nullable().optional(),
  metadata: PaneMetadata.optional(),
  status: PaneStatus.nullable().optional(),
});
export type PaneUpdateInput = z.infer<typeof PaneUpdateInput>;

const MAX_LAYOUT_LENGTH = 200_000;
const PanePayload = z.object({ workSessionId: z.string(), pane: Pane });

export const panesObject = defineDomainObject({
  id: 'vorn.work-sessions/panes',
  home: 'main',
  description: 'The panes open in every work session, their layout and arrangement.',
  objectType: paneType,
  state: z.object({ byWorkSession: z.record(z.string(), SessionPanes) }),
  /** A pane id may itself hold slashes. */
  lookup: (state, key) => {
    const slash = key.indexOf('/');
    if (slash < 1) return undefined;
    const { panes = [] } = state.byWorkSession[key.slice(0, slash)] ?? {};
    return panes.find((pane) => pane.id === key.slice(slash + 1));
  },
  methods: {
    open: defineMethod(PaneOpenInput, Pane),
    /** Opens the object in the pane kind that its opener names; null when there is none. */
    openObject: defineMethod(
      z.object({ workSessionId: Id, ref: PaneObject, activate: z.boolean().optional() }),
      Pane.nullable(),
    ),
    activate: defineMethod(PaneAddress, noValue),
    update: defineMethod(PaneUpdateInput, Pane),
    close: defineMethod(PaneAddress, z.object({ closed: z.boolean() })),
    setLayout: defineMethod(
      z.object({
        workSessionId: Id,
        layout: z.string().max(MAX_LAYOUT_LENGTH),
        activePaneId: z.string().nullable().optional(),
      }),
      noValue,
    ),
    setArrangement: defineMethod(z.object({ workSessionId: Id, arrangement: Arrangement }), noValue),
  },
  events: {
    /** Not sent when a pane was reused. */
    opened: PanePayload,
    closed: PanePayload,
    /** The person goes from another window to this pane in the main one, which is to come to the front. */
    awaited: PaneAddress,
  },
});
