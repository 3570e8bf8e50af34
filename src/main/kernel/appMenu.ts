import type { MenuItem, MenuRole } from '@vorn/desktop-shell';
import type { AppMenuItem } from '@vorn/kernel';
import type { Platform } from '@vorn/kernel/keys';
import { acceleratorText } from './accelerators';

/** What a window's menu needs to know of commands. */
export interface AppMenuCommands {
  /** Undefined for a command that nothing implements now. */
  title: (command: string) => string | undefined;
  chord: (command: string) => string | undefined;
  run: (command: string) => void;
}

/** Leaves no separator at an end or beside another one. */
export function collapseSeparators(items: readonly MenuItem[]): MenuItem[] {
  const kept: MenuItem[] = [];
  for (const item of items) {
    if (item.type !== 'separator' || (kept.length > 0 && kept.at(-1)?.type !== 'separator')) kept.push(item);
  }
  if (kept.at(-1)?.type === 'separator') kept.pop();
  return kept;
}

/** Turns a window's menu model into what the shell draws; entries that can do nothing are left out. */
export function renderAppMenu(
  model: readonly AppMenuItem[],
  commands: AppMenuCommands,
  platform: Platform,
): MenuItem[] {
  const accelerator = (chord: string | undefined) => {
    const text = chord && acceleratorText(chord, platform);
    return text ? { accelerator: text } : {};
  };

  const renderMenuItem = (item: AppMenuItem): MenuItem[] => {
    switch (item.type) {
      case 'separator':
        return [{ type: 'separator' }];
      case 'role':
        return [{ type: 'role', role: item.role, ...accelerator(item.chord) }];
      case 'command': {
        const title = commands.title(item.command);
        if (title === undefined) return [];
        const { command, label = title, enabled = true } = item;
        const run = () => commands.run(command);
        return [{ type: 'action', label, enabled, ...accelerator(commands.chord(command)), run }];
      }
      case 'submenu': {
        const items = collapseSeparators(item.items.flatMap(renderMenuItem));
        return items.length > 0 ? [{ type: 'submenu', label: item.label, items }] : [];
      }
    }
  };
  return collapseSeparators(model.flatMap(renderMenuItem));
}

const roles = (...names: (MenuRole | '|')[]): MenuItem[] =>
  names.map((name) => (name === '|' ? { type: 'separator' } : { type: 'role', role: name }));

/** The menu of a window that has set none. */
export function fallbackAppMenu(platform: Platform): MenuItem[] {
  const first =
    platform === 'mac'
      ? { label: 'App', items: roles('about', '|', 'hide', 'hideOthers', 'unhide', '|', 'quit') }
      : { label: 'File', items: roles('quit') };
  return [
    { type: 'submenu', ...first },
    { type: 'submenu', label: 'Edit', items: roles('undo', 'redo', '|', 'cut', 'copy', 'paste', 'selectAll') },
    { type: 'submenu', label: 'View', items: roles('resetZoom', 'zoomIn', 'zoomOut', '|', 'togglefullscreen') },
    { type: 'submenu', label: 'Window', items: roles('minimize', 'close') },
  ];
}

interface AppMenuControllerOptions {
  render: (windowId: string, model: readonly AppMenuItem[]) => MenuItem[];
  fallback: () => MenuItem[];
  show: (windowId: string, items: MenuItem[]) => void;
}

/** Keeps the menu of each window. The menu is drawn in the window, so each shows its own. */
export class AppMenuController {
  readonly #options: AppMenuControllerOptions;
  readonly #models = new Map<string, readonly AppMenuItem[] | undefined>();

  constructor(options: AppMenuControllerOptions) {
    this.#options = options;
  }

  open(windowId: string): void {
    this.set(windowId, undefined);
  }

  set(windowId: string, model: readonly AppMenuItem[] | undefined): void {
    this.#models.set(windowId, model);
    this.#show(windowId);
  }

  close(windowId: string): void {
    this.#models.delete(windowId);
  }

  /** Draws every menu anew: titles, commands or key bindings have changed. */
  refresh(): void {
    for (const windowId of this.#models.keys()) this.#show(windowId);
  }

  #show(windowId: string): void {
    const { render, fallback, show } = this.#options;
    const model = this.#models.get(windowId);
    show(windowId, model ? render(windowId, model) : fallback());
  }
}
