import type { MenuRole } from '../DesktopShell';

/** What the shell itself can do for a menu item. */
export interface MenuActions {
  about(): void;
  quit(): void;
  edit(command: string): void;
  zoom(step: -1 | 0 | 1): void;
  toggleFullscreen(): void;
  minimize(): void;
  toggleMaximized(): void;
  close(): void;
}

interface RoleDefinition {
  label: string;
  accelerator?: string;
  /** Keys that run the role when neither a chord of the program nor the page uses them. */
  chords?: readonly string[];
  run(actions: MenuActions): void;
}

const edit = (label: string, command: string, accelerator?: string): RoleDefinition => ({
  label,
  accelerator,
  run: (actions) => actions.edit(command),
});

/** The roles that this system knows. The others belong to systems with one menu bar for all programs. */
export const menuRoles: Partial<Record<MenuRole, RoleDefinition>> = {
  about: { label: 'About', run: (actions) => actions.about() },
  quit: { label: 'Quit', accelerator: 'Ctrl+Q', chords: ['Ctrl+KeyQ'], run: (actions) => actions.quit() },
  undo: edit('Undo', 'Undo', 'Ctrl+Z'),
  redo: edit('Redo', 'Redo', 'Ctrl+Shift+Z'),
  cut: edit('Cut', 'Cut', 'Ctrl+X'),
  copy: edit('Copy', 'Copy', 'Ctrl+C'),
  paste: edit('Paste', 'Paste', 'Ctrl+V'),
  pasteAndMatchStyle: edit('Paste and Match Style', 'PasteAndMatchStyle', 'Ctrl+Shift+V'),
  delete: edit('Delete', 'Delete'),
  selectAll: edit('Select All', 'SelectAll', 'Ctrl+A'),
  resetZoom: {
    label: 'Actual size',
    accelerator: 'Ctrl+0',
    chords: ['Ctrl+Digit0', 'Ctrl+Numpad0'],
    run: (actions) => actions.zoom(0),
  },
  zoomIn: {
    label: 'Zoom in',
    accelerator: 'Ctrl++',
    chords: ['Ctrl+Equal', 'Ctrl+Shift+Equal', 'Ctrl+NumpadAdd'],
    run: (actions) => actions.zoom(1),
  },
  zoomOut: {
    label: 'Zoom out',
    accelerator: 'Ctrl+-',
    chords: ['Ctrl+Minus', 'Ctrl+NumpadSubtract'],
    run: (actions) => actions.zoom(-1),
  },
  togglefullscreen: {
    label: 'Full screen',
    accelerator: 'F11',
    chords: ['F11'],
    run: (actions) => actions.toggleFullscreen(),
  },
  minimize: { label: 'Minimize', accelerator: 'Ctrl+M', chords: ['Ctrl+KeyM'], run: (actions) => actions.minimize() },
  zoom: { label: 'Maximize', run: (actions) => actions.toggleMaximized() },
  close: { label: 'Close', accelerator: 'Ctrl+W', chords: ['Ctrl+KeyW'], run: (actions) => actions.close() },
};
