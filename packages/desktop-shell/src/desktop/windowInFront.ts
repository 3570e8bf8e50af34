import { runTool } from './runTool';

/** Tells the window that has the keyboard from those of all programs; undefined where the system doesn't say. */
export const windowInFront = (): Promise<string | undefined> =>
  runTool('xprop', ['-root', '_NET_ACTIVE_WINDOW']).catch(() => undefined);
