// What the main process asks the shell's drawing in a page to show.
import type { MenuPosition } from '../DesktopShell';

export type MenuView =
  | { kind: 'separator' }
  | { kind: 'item'; id: number; label: string; enabled: boolean; accelerator: string }
  | { kind: 'submenu'; label: string; items: MenuView[] };

/** `button` is the page's element with the attribute `data-application-menu`. By key the first item has the focus. */
export type MenuAnchor = MenuPosition | 'button' | 'button-by-key';

export type IconName = 'warning' | 'info' | 'error' | 'question' | 'folder' | 'file' | 'home' | 'up' | 'right' | 'down';

export interface MessageBoxView {
  icon: IconName | undefined;
  message: string;
  detail: string;
  buttons: readonly string[];
  defaultId: number;
  cancelId: number;
  isUnexpected: boolean;
  /** What stands in the field for text; without it there is none. */
  text: string | undefined;
}

export interface MessageBoxAnswer {
  button: number;
  text: string;
}

export interface FolderView {
  title: string;
  /** Of the button that ends the choice. */
  action: string;
  picks: 'files' | 'folders' | 'name';
  multiple: boolean;
  path: string;
  entries: readonly FolderEntry[];
  filters: readonly string[];
  filter: number;
  /** What stands in the field for a name. */
  name: string;
  /** Why the last attempt led nowhere. */
  problem: string;
  isUnexpected: boolean;
}

export interface FolderEntry {
  name: string;
  isFolder: boolean;
  /** When it was changed, ready to be shown. */
  changed: string;
}

export type FolderAction =
  /** Another folder is to be shown, by its path from this one. */
  { kind: 'go'; path: string } | { kind: 'filter'; filter: number } | { kind: 'choose'; names: string[] };

export interface KitOptions {
  styles: string;
  icons: Record<IconName, readonly string[]>;
  /** Open only for tests, which could not find a button in a closed one. */
  shadowMode: ShadowRootMode;
}

type ShadowRootMode = 'open' | 'closed';
