/*
 * Builds one kit from the options, hands it to the three factories and merges what they return
 * into the global `surfaces`. The factories are arguments because the function's text is sent to
 * the page without its imports.
 */
import type { KitOptions } from '../surfaces/views';
import type { FileChooser } from './createFileChooser';
import type { Kit } from './createKit';
import type { Menus } from './createMenus';
import type { MessageBoxes } from './createMessageBox';

declare global {
  /** What the shell draws in the page. Exists only in the shell's own world. */
  var surfaces: Menus & MessageBoxes & FileChooser;
}

export function installSurfaces(
  createKit: (options: KitOptions) => Kit,
  createMenus: (kit: Kit) => Menus,
  createMessageBox: (kit: Kit) => MessageBoxes,
  createFileChooser: (kit: Kit) => FileChooser,
  options: KitOptions,
): void {
  const kit = createKit(options);
  globalThis.surfaces = { ...createMenus(kit), ...createMessageBox(kit), ...createFileChooser(kit) };
}
