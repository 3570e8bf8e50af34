/*
 * Declares and registers a small plugin for trying out sessions. The manifest names the pane
 * kinds, the decoration, the view and the command, and the register function attaches behaviour to
 * them under the same ids, so an id changed in one place must change in the other. The kinds in
 * the loop share one component, and the command drives the real session, pane and window objects
 * in turn.
 */
import { definePlugin, kernelCommandPoint, type PluginManifestInput } from '@vorn/kernel';
import {
  type PaneProps,
  paneKindPoint,
  panesObject,
  sessionsWindowObject,
  type WorkSessionDecorationProps,
  workSessionDecorationPoint,
  workSessionsObject,
  type WorkSessionsViewProps,
  workSessionsViewPoint,
} from '@vorn/plugin-work-sessions/contracts';
import { NotebookPen } from 'lucide-react';

/** A plugin to try out sessions with: kinds of pane with a frame and a field, and a command that opens a session. */
export const trialManifest: PluginManifestInput = {
  manifestVersion: 1,
  id: 'vorn.trial',
  displayName: 'Trial',
  version: '1.0.0',
  contextKeys: [{ id: 'ready', scope: 'window' }],
  contributes: {
    extensions: {
      'vorn.work-sessions/pane-kind': [
        { id: 'notes', title: 'Notes', layoutKind: 'tool', order: 1, launch: { newSession: true } },
        { id: 'agent', title: 'Agent', layoutKind: 'agent', order: 2, launch: { sessionHeader: true } },
        { id: 'player', title: 'Player', keepAlive: true, order: 3, launch: { tabGroup: false } },
        {
          id: 'later',
          title: 'Later',
          order: 4,
          availableWhen: { all: ['vorn.trial/ready'] },
          unavailableHint: 'Wait for it.',
        },
        { id: 'foreign', title: 'Foreign', order: 5 },
      ],
      'vorn.work-sessions/opener': [{ id: 'chat', match: { type: 'vorn.core/chat' }, pane: 'vorn.trial/agent' }],
      'vorn.work-sessions/work-session-decoration': [{ id: 'drawn', slot: 'row' }],
      'vorn.work-sessions/work-sessions-view': [{ id: 'board', title: 'Board', detachable: true }],
      'kernel/command': [{ id: 'open-session', title: 'Open a session to try out' }],
    },
  },
};

/** Each frame writes the time at which it loaded, so that a frame that loads again can be told. */
const FRAME = `<body style="margin:8px;font:12px sans-serif;color:gray"><script>document.write(performance.timeOrigin + Math.random())</script>`;

/**
 * The typed text, the edited draft, the loaded frame and the scroll position live in the DOM, so
 * they show whether a pane was kept or built anew. The block of 3000px makes the body long enough
 * to scroll.
 */
const TrialPane = ({ pane, visible, keyboardRef }: PaneProps) => (
  <div
    data-testid={`body-${pane.id}`}
    data-visible={visible}
    className="flex min-h-0 flex-1 flex-col gap-2 overflow-auto p-3"
  >
    <input ref={keyboardRef} aria-label={`Text of ${pane.title}`} className="rounded-md border px-2 py-1" />
    <div contentEditable suppressContentEditableWarning aria-label={`Draft of ${pane.title}`} className="min-h-8">
      A draft of {pane.title}
    </div>
    <iframe title={`Frame of ${pane.title}`} srcDoc={FRAME} className="h-16 flex-none rounded-md border" />
    <div className="h-[3000px] flex-none bg-linear-to-b from-transparent to-muted-foreground/20">Long</div>
  </div>
);

/**
 * The label shows the props it got: without a focus and detached it reads "A board of all,
 * detached". A click asks for the session with the fixed id 'a', so a test that clicks needs one.
 */
const TrialBoard = ({ focus, detached, openWorkSession }: WorkSessionsViewProps) => (
  <button type="button" onClick={() => openWorkSession('a')}>
    {`A board of ${focus ?? 'all'}${detached ? ', detached' : ''}`}
  </button>
);

/** How often each session's row was drawn. The first session has a badge. */
export const drawnRows = new Map<string, number>();

/**
 * Counting happens during the render itself, so each call adds one, whatever caused it. For a row
 * drawn twice the map goes from no entry to 1 and then to 2. The counts are shared by the whole
 * module and last until somebody clears the map.
 */
const CountDrawing = ({ workSession: { id } }: WorkSessionDecorationProps) => {
  drawnRows.set(id, (drawnRows.get(id) ?? 0) + 1);
  return id === 's0' ? '#418' : null;
};

/** A pane of this id holds unsaved changes. */
const UNSAVED: ReadonlySet<string> = new Set(['draft']);

export const trialPlugin = definePlugin({
  register({ extensions, domainObjects }) {
    // 'foreign' is declared in the manifest but left out of this loop, so it gets no component
    // from here.
    for (const kind of ['notes', 'agent', 'player', 'later']) {
      extensions.implement(paneKindPoint, kind, {
        component: TrialPane,
        icon: NotebookPen,
        // Only the presence of `locked` counts: a pane with `locked: false` can't be closed
        // either.
        canClose: ({ pane }) => pane.metadata.locked === undefined,
        unsaved: { get: () => UNSAVED, subscribe: () => () => {} },
        sharedDocument: ({ metadata }) => metadata.document,
        // The others take their time.
        describeLoss: ({ pane }) => (pane.id === 'notes' ? 'The notes will end.' : new Promise(() => {})),
      });
    }
    extensions.implement(workSessionDecorationPoint, 'drawn', CountDrawing);
    extensions.implement(workSessionsViewPoint, 'board', { component: TrialBoard, preferredWidth: () => 900 });
    extensions.implement(kernelCommandPoint, 'open-session', async () => {
      // Without the sessions object the chain gives undefined, and the command ends before it
      // opens anything.
      const session = await domainObjects.get(workSessionsObject)?.methods.create({ title: 'A session to try out' });
      if (!session) return;
      // Each pane is awaited before the next, so the agent is opened before the notes, and the
      // window turns to the session only when both calls are done.
      for (const kind of ['vorn.trial/agent', 'vorn.trial/notes']) {
        await domainObjects.get(panesObject)?.methods.open({ workSessionId: session.id, kind });
      }
      await domainObjects.get(sessionsWindowObject)?.methods.openWorkSession({ workSessionId: session.id });
    });
  },
});
