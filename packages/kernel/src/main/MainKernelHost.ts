import type { SystemState } from '../builtin/app';
import type { FlagValue } from '../builtin/flags';
import type { WindowRole } from '../builtin/windows';
import type { KeybindingOverrides } from '../keys/resolveKeybindings';
import type { Platform } from '../keys/platform';

export interface OpenWindowRequest {
  /** The contribution to `kernel/window-view` that the window shows. */
  view: string;
  title: string;
  params: Record<string, string>;
  width?: number;
  height?: number;
}

export interface WindowHost {
  /** Answers the new window's id. */
  open(request: OpenWindowRequest): Promise<string>;
  focus(windowId: string): void;
  close(windowId: string): void;
  setHidden(windowId: string, hidden: boolean): void;
  focusMain(): void;
}

/** What the main kernel needs of the program around it. */
export interface MainKernelHost {
  platform: Platform;
  version: string;
  /** Whether this is the desktop application; true unless said otherwise. */
  zudovuz?: boolean;
  /** The origins of the app's own window pages. */
  rendererOrigins?: readonly string[];
  /** Start without any plugin. */
  safeMode?: boolean;
  /** Values that win over the flag source and the defaults. */
  flagOverrides?: Readonly<Record<string, FlagValue>>;
  initialSystem?: Partial<SystemState>;
  /** Asks the user, for the given reasons; true means go ahead. */
  confirm(kind: 'quit' | 'restart' | 'window-close', reasons: readonly string[]): Promise<boolean>;
  quit(): void;
  relaunch(options: { safeMode: boolean }): void;
  /** Kills the child processes, with their groups, that still run. Called when the plugins could not all be stopped. */
  killChildProcesses?(): void;
  windows?: WindowHost;
  keybindings?: {
    /** What a file holds, so anything. */
    load(): unknown;
    save(overrides: KeybindingOverrides): void;
  };
  plugins?: {
    loadDisabled(): readonly string[];
    saveDisabled(pluginIds: readonly string[]): void;
  };
}

export interface WindowEvents {
  opened(windowId: string, window: { role: WindowRole; view?: string }): void;
  focused(windowId: string): void;
  blurred(windowId: string): void;
  /** The window's page has gone: it loads anew, or it crashed. */
  unloaded(windowId: string): void;
  closed(windowId: string): void;
}
