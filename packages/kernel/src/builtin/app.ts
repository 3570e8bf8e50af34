import { z } from 'zod';
import { defineDomainObject, defineMethod } from '../definitions/domainObjects';
import { noValue } from '../definitions/schemas';
import { platforms } from '../keys/platform';

export const AppPhase = z.enum(['starting', 'started', 'ready', 'stopping', 'stopped']);
export type AppPhase = z.infer<typeof AppPhase>;

export const kernelAppObject = defineDomainObject({
  id: 'kernel/app',
  home: 'main',
  description: "The app's lifecycle phase and URLs opened in it.",
  state: z.object({
    phase: AppPhase,
    /** The app started with no plugins. */
    safeMode: z.boolean(),
    version: z.string(),
    platform: z.enum(platforms),
    /** The origins of the app's own window pages, which the plugins' local servers accept as callers. */
    rendererOrigins: z.array(z.string()),
  }),
  methods: {
    quit: defineMethod(noValue, noValue),
    relaunch: defineMethod(z.object({ safeMode: z.boolean().optional() }), noValue),
    /** What would be lost if the app ended now, a sentence each: for whoever asks the person themselves. */
    reasonsToStay: defineMethod(noValue, z.array(z.string())),
    /** The URL that the app was started with, handed out once. */
    takeLaunchUrl: defineMethod(noValue, z.string().nullable()),
  },
  events: {
    'phase-changed': z.object({ phase: AppPhase }),
    'url-opened': z.object({ url: z.string() }),
  },
});

const SystemAppearance = z.enum(['light', 'dark']);
type SystemAppearance = z.infer<typeof SystemAppearance>;

export const SystemState = z.object({
  online: z.boolean(),
  appearance: SystemAppearance,
  appFocused: z.boolean(),
  /** The machine sleeps. */
  suspended: z.boolean(),
});
export type SystemState = z.infer<typeof SystemState>;

export const kernelSystemObject = defineDomainObject({
  id: 'kernel/system',
  home: 'main',
  description: 'Operating-system state: sleep, network, appearance and app focus.',
  state: SystemState,
  events: {
    suspend: noValue,
    resume: noValue,
    online: noValue,
    offline: noValue,
    'appearance-changed': z.object({ appearance: SystemAppearance }),
    'app-focused': noValue,
    'app-blurred': noValue,
  },
});

const Chord = z.string().nullable();

export const kernelKeybindingsObject = defineDomainObject({
  id: 'kernel/keybindings',
  home: 'main',
  description: "The user's keybinding overrides by command.",
  /** A chord replaces the command's own bindings, null removes them. */
  state: z.object({ overrides: z.record(z.string(), Chord) }),
  lookup: (state, command) => state.overrides[command],
  methods: {
    setOverride: defineMethod(z.object({ command: z.string(), chord: Chord }), noValue),
    reset: defineMethod(z.object({ command: z.string() }), noValue),
    /** Applies `set`, then removes the overrides of `reset`, in one change. */
    update: defineMethod(z.object({ set: z.record(z.string(), Chord), reset: z.array(z.string()) }), noValue),
    resetAll: defineMethod(noValue, noValue),
  },
});
