/*
 * Holds the choices for each cue and the stored value that settings page and notifier share.
 */
import { storedValue } from '@vorn/kernel/react';
import { z } from 'zod';

export const cueModes = { off: 'Never', smart: "When I'm not looking", always: 'Always' } as const;
export type CueMode = keyof typeof cueModes;

export type Cue = 'done' | 'needsYou';

/**
 * An unknown mode falls back to smart for its cue alone; the outer catch covers a value that is no
 * object.
 */
const Mode = z.enum(Object.keys(cueModes) as CueMode[]).catch('smart');
const CueModes = z.object({ done: Mode, needsYou: Mode }).catch({ done: 'smart', needsYou: 'smart' });

/** When the window makes itself heard. */
export const notificationSettings = storedValue('vorn.workbench.notifications:v1', CueModes, () => {
  const earlier = storedValue('vorn-ui:chat-notifications:v2', z.object({ state: CueModes }), undefined);
  return earlier.get()?.state ?? CueModes.parse({});
});
