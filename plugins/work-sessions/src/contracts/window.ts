import { defineDomainObject, defineMethod, noValue } from '@vorn/kernel';
import { z } from 'zod';
import { PanePlacement } from './panes';

export const HAS_WORKSPACES_CONTEXT_KEY = 'vorn.work-sessions/hasWorkspaces';
export const WORK_SESSION_ACTIVE_CONTEXT_KEY = 'vorn.work-sessions/workSessionActive';
export const WORK_SESSIONS_VIEW_SHOWN_CONTEXT_KEY = 'vorn.work-sessions/workSessionsViewShown';
export const PANE_TARGET_ACTIVE_CONTEXT_KEY = 'vorn.work-sessions/paneTargetActive';

/** The focus on the sessions outside every workspace. */
export const UNSCOPED_FOCUS = 'unscoped';

const WindowPaneInput = z.object({
  kind: z.string().min(1),
  /** One that the session has. Else its last pane of the kind comes to the front. */
  paneId: z.string().optional(),
  /** A group takes all panes of the kind: the first gets one of its own. */
  placement: PanePlacement.optional(),
  /** Opens one more where the session has such a pane already. */
  another: z.boolean().optional(),
});
export type WindowPaneInput = z.infer<typeof WindowPaneInput>;

export const sessionsWindowObject = defineDomainObject({
  id: 'vorn.work-sessions/window',
  home: 'renderer',
  description:
    "This window's view of the work sessions: focused workspace, open work session or work sessions view, and opening panes.",
  state: z.object({
    /** A workspace id, `UNSCOPED_FOCUS`, or null for all workspaces. */
    focus: z.string().nullable(),
    activeWorkSessionId: z.string().nullable(),
    /** The key of the view shown in place of the open session. */
    view: z.string().nullable(),
    /** The views that have windows of their own. */
    detachedViews: z.array(z.string()),
  }),
  methods: {
    setFocus: defineMethod(z.object({ focus: z.string().nullable() }), noValue),
    /**
     * Moves the focus to the session's workspace when the present one leaves it out. `staysOnPage`: what lies over the
     * sessions, such as the settings, stays. `isPassing`: the person goes from session to session, and what they have
     * closed stays so, also when it asks something.
     */
    openWorkSession: defineMethod(
      z.object({ workSessionId: z.string(), staysOnPage: z.boolean().optional(), isPassing: z.boolean().optional() }),
      noValue,
    ),
    closeWorkSession: defineMethod(noValue, noValue),
    showView: defineMethod(z.object({ view: z.string().nullable() }), noValue),
    /** Without an open session it starts a new one with the pane. What is typed meanwhile is typed there. */
    openPane: defineMethod(WindowPaneInput, noValue),
  },
});
