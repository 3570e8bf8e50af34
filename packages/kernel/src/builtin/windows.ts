import { z } from 'zod';
import { defineDomainObject, defineMethod, defineObjectType } from '../definitions/domainObjects';
import { defineDecision, defineExtensionPoint, implementedIn } from '../definitions/extensionPoints';
import { emptyRecord, noValue } from '../definitions/schemas';

/** How long a contribution may take to answer whether the app may quit or a window close. */
export const DECISION_TIMEOUT_MS = 2000;

export const WindowRole = z.enum(['main', 'secondary']);
export type WindowRole = z.infer<typeof WindowRole>;

const TextMap = z.record(z.string(), z.string());
const Pixels = z.int().positive();
const WindowId = z.object({ windowId: z.string() });

export const WindowRecord = z.object({
  role: WindowRole,
  /** The contribution to `kernel/window-view` that a secondary window shows. */
  view: z.string().optional(),
  params: TextMap,
  /** The key under which it was opened: the same view and key never open a second window. */
  key: z.string().optional(),
  focused: z.boolean(),
  hidden: z.boolean(),
});
export type WindowRecord = z.infer<typeof WindowRecord>;

export const kernelWindowType = defineObjectType({ id: 'kernel/window', description: "One of the app's windows." });

export const kernelWindowsObject = defineDomainObject({
  id: 'kernel/windows',
  home: 'main',
  description: "The app's windows: open, focus, close and their events.",
  permission: 'windows',
  objectType: kernelWindowType,
  state: z.object({ windows: z.record(z.string(), WindowRecord) }),
  lookup: (state, windowId) => state.windows[windowId],
  methods: {
    /** `opened` is false when an open window of the view has the key already; that one is shown and focused. */
    open: defineMethod(
      z.object({
        view: z.string(),
        params: TextMap.optional(),
        key: z.string().min(1).optional(),
        title: z.string().min(1).optional(),
        width: Pixels.optional(),
        height: Pixels.optional(),
      }),
      WindowId.extend({ opened: z.boolean() }),
    ),
    focus: defineMethod(WindowId, noValue),
    close: defineMethod(WindowId, noValue),
    setHidden: defineMethod(WindowId.extend({ hidden: z.boolean() }), noValue),
    focusMain: defineMethod(noValue, noValue),
    /** For windows that lack what the command works on: the main window comes to the front and runs it. */
    runInMain: defineMethod(z.object({ command: z.string() }), noValue),
  },
  events: { opened: WindowId, focused: WindowId, blurred: WindowId, closed: WindowId },
});

export const kernelRootPoint = defineExtensionPoint({
  id: 'kernel/root',
  kind: 'exclusive',
  description: 'The interface rendered in the main window.',
  implementation: implementedIn('renderer'),
});

export const kernelWindowViewPoint = defineExtensionPoint({
  id: 'kernel/window-view',
  kind: 'additive',
  description: 'A view that can be shown in a secondary window.',
  metadata: z.object({ title: z.string(), width: Pixels.optional(), height: Pixels.optional() }),
  implementation: implementedIn('renderer'),
});

export const kernelQuitDecision = defineDecision({
  id: 'kernel/quit',
  process: 'main',
  description: 'Proceed, ask or reject before the app quits.',
  input: emptyRecord,
  failMode: 'open',
  timeoutMs: DECISION_TIMEOUT_MS,
});

export const kernelWindowCloseDecision = defineDecision({
  id: 'kernel/window-close',
  process: 'main',
  description: 'Proceed, ask or reject before a window closes.',
  input: WindowId,
  failMode: 'open',
  timeoutMs: DECISION_TIMEOUT_MS,
});
