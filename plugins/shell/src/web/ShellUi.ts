import { createValue } from '@vorn/kernel';
import { createContext, useContext, useSyncExternalStore } from 'react';

/** A dialog or take-over that somebody asked for, by the key of its contribution. */
interface OpenOverlay {
  key: string;
  input?: unknown;
}

interface OpenDialog extends OpenOverlay {
  /** Higher lies above. A dialog that comes up from below gets a new one. */
  layer: number;
}

interface ShellUiState {
  readonly paletteOpen: boolean;
  readonly shortcutsOpen: boolean;
  /** The last one lies on top. */
  readonly openDialogs: readonly OpenDialog[];
  /** Covers the whole window. */
  readonly takeover: OpenOverlay | undefined;
  /** `selected` is the key of a panel. */
  readonly rightSidebar: { readonly open: boolean; readonly selected?: string };
  readonly statusBarShown: boolean;
  /** Covers everything: what is opened meanwhile shows afterwards. */
  readonly firstRunShown: boolean;
}

/** Keeps what the main window's frame shows beside its page. It goes with the window. */
export function createShellUi() {
  const state = createValue<ShellUiState>({
    paletteOpen: false,
    shortcutsOpen: false,
    openDialogs: [],
    takeover: undefined,
    rightSidebar: { open: false },
    statusBarShown: false,
    firstRunShown: false,
  });
  let sidebarToggle: (() => void) | undefined;

  const change = (fields: Partial<ShellUiState>) => state.set((before) => ({ ...before, ...fields }));
  const dialogsWithout = (key: string) => state.get().openDialogs.filter((dialog) => dialog.key !== key);

  return {
    isPaletteOpen: () => state.get().paletteOpen,
    setPaletteOpen(paletteOpen: boolean): void {
      if (paletteOpen !== state.get().paletteOpen) change({ paletteOpen });
    },

    isShortcutsOpen: () => state.get().shortcutsOpen,
    setShortcutsOpen(shortcutsOpen: boolean): void {
      if (shortcutsOpen !== state.get().shortcutsOpen) change({ shortcutsOpen });
    },

    openDialogs: () => state.get().openDialogs,
    /** An open dialog comes to the top with the new input. */
    openDialog(key: string, input?: unknown): void {
      const top = state.get().openDialogs.at(-1);
      const layer = top?.key === key ? top.layer : (top?.layer ?? 0) + 1;
      change({ openDialogs: [...dialogsWithout(key), { key, input, layer }] });
    },
    closeDialog(key: string): void {
      const openDialogs = dialogsWithout(key);
      if (openDialogs.length < state.get().openDialogs.length) change({ openDialogs });
    },

    takeover: () => state.get().takeover,
    openTakeover(key: string, input?: unknown): void {
      change({ takeover: { key, input } });
    },
    closeTakeover(): void {
      if (state.get().takeover) change({ takeover: undefined });
    },

    rightSidebar: () => state.get().rightSidebar,
    /** What is not given stays as it is. */
    setRightSidebar(fields: Partial<ShellUiState['rightSidebar']>): void {
      change({ rightSidebar: { ...state.get().rightSidebar, ...fields } });
    },

    isStatusBarShown: () => state.get().statusBarShown,
    /** The bar says it: it shows itself only while one of its items has something to say. */
    setStatusBarShown(statusBarShown: boolean): void {
      if (statusBarShown !== state.get().statusBarShown) change({ statusBarShown });
    },

    isFirstRunShown: () => state.get().firstRunShown,
    setFirstRunShown(firstRunShown: boolean): void {
      if (firstRunShown !== state.get().firstRunShown) change({ firstRunShown });
    },

    /** The frame says how its left sidebar is toggled; answers what takes that back. */
    registerSidebarToggle(toggle: () => void): () => void {
      sidebarToggle = toggle;
      return () => {
        if (sidebarToggle === toggle) sidebarToggle = undefined;
      };
    },
    toggleSidebar(): void {
      sidebarToggle?.();
    },

    subscribe: state.subscribe,
  };
}

export type ShellUi = ReturnType<typeof createShellUi>;

export const ShellUiContext = createContext<ShellUi | undefined>(undefined);

export function useShellUi(): ShellUi {
  const ui = useContext(ShellUiContext);
  if (!ui) throw new Error('useShellUi must be used inside the shell frame.');
  return ui;
}

function useShellValue<Value>(read: (ui: ShellUi) => Value): Value {
  const ui = useShellUi();
  return useSyncExternalStore(ui.subscribe, () => read(ui));
}

type OpenState = readonly [open: boolean, setOpen: (open: boolean) => void];

export const usePaletteOpen = (): OpenState => [useShellValue((ui) => ui.isPaletteOpen()), useShellUi().setPaletteOpen];

export const useShortcutsDialog = (): OpenState => [
  useShellValue((ui) => ui.isShortcutsOpen()),
  useShellUi().setShortcutsOpen,
];

export const useOpenDialogs = () => useShellValue((ui) => ui.openDialogs());
export const useTakeover = () => useShellValue((ui) => ui.takeover());
export const useRightSidebar = () => useShellValue((ui) => ui.rightSidebar());
export const useStatusBarShown = () => useShellValue((ui) => ui.isStatusBarShown());
export const useFirstRunShown = () => useShellValue((ui) => ui.isFirstRunShown());
