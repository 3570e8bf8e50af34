import { createContext, useContext, useSyncExternalStore } from 'react';

/** A dialog or take-over that somebody asked for, by the key of its contribution. */
interface OpenOverlay {
  key: string;
  input?: unknown;
}

export interface OpenDialog extends OpenOverlay {
  /** Higher lies above. A dialog that comes up from below gets a new one. */
  layer: number;
}

interface ShellUiState {
  readonly isPaletteOpen: boolean;
  readonly areShortcutsOpen: boolean;
  /** The last one lies on top. */
  readonly dialogs: readonly OpenDialog[];
  /** Covers the whole window. */
  readonly takeover: OpenOverlay | undefined;
  readonly rightSidebar: { readonly isOpen: boolean; readonly panel?: string };
  readonly isStatusBarShown: boolean;
}

/** What the main window's frame shows beside its page. It goes with the window. */
export class ShellUi {
  #state: ShellUiState = {
    isPaletteOpen: false,
    areShortcutsOpen: false,
    dialogs: [],
    takeover: undefined,
    rightSidebar: { isOpen: false },
    isStatusBarShown: false,
  };
  #toggleSidebar?: (() => void) | undefined;
  readonly #listeners = new Set<() => void>();

  readonly state = (): ShellUiState => this.#state;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  setPaletteOpen(isPaletteOpen: boolean): void {
    if (isPaletteOpen !== this.#state.isPaletteOpen) this.#change({ isPaletteOpen });
  }

  setShortcutsOpen(areShortcutsOpen: boolean): void {
    if (areShortcutsOpen !== this.#state.areShortcutsOpen) this.#change({ areShortcutsOpen });
  }

  /** An open dialog comes to the top with the new input. */
  openDialog(key: string, input?: unknown): void {
    const top = this.#state.dialogs.at(-1);
    const layer = top?.key === key ? top.layer : (top?.layer ?? 0) + 1;
    this.#change({ dialogs: [...this.#dialogsWithout(key), { key, input, layer }] });
  }

  closeDialog(key: string): void {
    const dialogs = this.#dialogsWithout(key);
    if (dialogs.length < this.#state.dialogs.length) this.#change({ dialogs });
  }

  openTakeover(key: string, input?: unknown): void {
    this.#change({ takeover: { key, input } });
  }

  closeTakeover(): void {
    if (this.#state.takeover) this.#change({ takeover: undefined });
  }

  /** What is not given stays as it is. */
  setRightSidebar(fields: Partial<ShellUiState['rightSidebar']>): void {
    this.#change({ rightSidebar: { ...this.#state.rightSidebar, ...fields } });
  }

  /** The bar says it: it shows itself only while one of its items has something to say. */
  setStatusBarShown(isStatusBarShown: boolean): void {
    if (isStatusBarShown !== this.#state.isStatusBarShown) this.#change({ isStatusBarShown });
  }

  /** The frame says how its left sidebar is toggled; answers what takes that back. */
  registerSidebarToggle(toggle: () => void): () => void {
    this.#toggleSidebar = toggle;
    return () => {
      if (this.#toggleSidebar === toggle) this.#toggleSidebar = undefined;
    };
  }

  toggleSidebar(): void {
    this.#toggleSidebar?.();
  }

  #dialogsWithout(key: string): OpenDialog[] {
    return this.#state.dialogs.filter((dialog) => dialog.key !== key);
  }

  #change(fields: Partial<ShellUiState>): void {
    this.#state = { ...this.#state, ...fields };
    for (const listener of this.#listeners) listener();
  }
}

export const ShellUiContext = createContext<ShellUi | undefined>(undefined);

export function useShellUi(): ShellUi {
  const ui = useContext(ShellUiContext);
  if (!ui) throw new Error('useShellUi must be used inside the shell frame.');
  return ui;
}

export function useShellState<Value>(select: (state: ShellUiState) => Value): Value {
  const ui = useShellUi();
  return useSyncExternalStore(ui.subscribe, () => select(ui.state()));
}
