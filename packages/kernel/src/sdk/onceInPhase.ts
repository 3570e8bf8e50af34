import { kernelAppObject } from '../builtin/app';
import type { PluginSdk } from './types';

/** Runs `work` once the app has `started`, or is `ready`: then its window shows, and nothing that people wait for is delayed. */
export function onceInPhase({ domainObjects }: PluginSdk, phase: 'started' | 'ready', work: () => void): void {
  const app = domainObjects.get(kernelAppObject);
  if (!app) return;
  const hasCome = (now: string) => now === phase || now === 'ready';
  if (hasCome(app.getState().phase)) return work();
  const stop = app.on('phase-changed', ({ phase: now }) => {
    if (!hasCome(now)) return;
    void stop();
    work();
  });
}
