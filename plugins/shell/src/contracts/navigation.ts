import { defineDomainObject, defineMethod, noValue } from '@vorn/kernel';
import { z } from 'zod';

const Search = z.record(z.string(), z.string());

export const WindowLocation = z.object({
  /** The router's path: `/` for the home page. */
  path: z.string(),
  search: Search,
});
export type WindowLocation = z.infer<typeof WindowLocation>;

/** Without a window id the request goes to the calling window, or to the main one when that is a secondary window. */
export const TargetWindow = z.object({ windowId: z.string().min(1).optional() });
export type TargetWindow = z.infer<typeof TargetWindow>;

const Key = z.string().min(1);
const Input = z.unknown().optional();
const RequestedWindow = z.object({ windowId: z.string() });

export const navigationObject = defineDomainObject({
  id: 'vorn.shell/navigation',
  home: 'main',
  description: 'Where each window is, and requests to move one.',
  state: z.object({ windows: z.record(z.string(), WindowLocation) }),
  lookup: (state, windowId) => state.windows[windowId],
  methods: {
    navigate: defineMethod(TargetWindow.extend({ path: z.string(), search: Search.optional() }), noValue),
    /** `section` names a settings section by its id or its key. */
    openSettings: defineMethod(
      TargetWindow.extend({ section: z.string().optional(), setting: z.string().optional() }),
      noValue,
    ),
    goHome: defineMethod(TargetWindow, noValue),
    /** `dialog` is the key of a contribution to `vorn.shell/dialog`. */
    openDialog: defineMethod(TargetWindow.extend({ dialog: Key, input: Input }), noValue),
    /** `takeover` is the key of a contribution to `vorn.shell/takeover`. */
    openTakeover: defineMethod(TargetWindow.extend({ takeover: Key, input: Input }), noValue),
    closeTakeover: defineMethod(TargetWindow, noValue),
    reportLocation: defineMethod(WindowLocation, noValue),
  },
  events: {
    'navigate-requested': RequestedWindow.extend({ path: z.string(), search: Search }),
    'dialog-requested': RequestedWindow.extend({ dialog: z.string(), input: Input }),
    'takeover-requested': RequestedWindow.extend({ takeover: z.string(), input: Input }),
    'takeover-close-requested': RequestedWindow,
  },
});
