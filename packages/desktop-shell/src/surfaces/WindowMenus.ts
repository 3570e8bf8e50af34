/*
 * Turns menu items into plain views that can be sent to the page, and keeps their functions here.
 * The page answers with the number of the chosen item, which is the index of its function. The
 * same application menu also supplies the chords that run roles without opening it.
 */
import type { MenuItem } from '../DesktopShell';
import { menuRoles, type MenuActions } from './menuRoles';
import type { Surfaces } from './Surfaces';
import type { MenuAnchor, MenuView } from './views';

type RoleItem = Extract<MenuItem, { type: 'role' }>;

/**
 * An accelerator of the item's own switches off the role's chords: `quit` without one gives
 * `Ctrl+KeyQ`, with one nothing.
 */
const chordsOf = ({ role, accelerator }: RoleItem): readonly string[] =>
  (accelerator === undefined && menuRoles[role]?.chords) || [];

/** The application menu and the context menus of one window. */
export class WindowMenus {
  #applicationMenu: readonly MenuItem[] = [];

  constructor(
    private readonly surfaces: Surfaces,
    private readonly actions: MenuActions,
    private readonly setMenuChords: (chords: readonly string[]) => void,
    private readonly giveKeyboardBack: () => Promise<void>,
  ) {}

  setApplicationMenu(items: readonly MenuItem[]) {
    this.#applicationMenu = items;
    this.setMenuChords(this.#roleItems().flatMap(chordsOf));
  }

  async openApplicationMenu(byKey: boolean): Promise<void> {
    if (this.#applicationMenu.length > 0) await this.show(this.#applicationMenu, byKey ? 'button-by-key' : 'button');
  }

  runChord(chord: string) {
    // The first enabled item with this chord wins.
    const item = this.#roleItems().find((candidate) => chordsOf(candidate).includes(chord));
    if (item) menuRoles[item.role]?.run(this.actions);
  }

  /** Runs the chosen item once the menu has gone and the focus is back where it was. */
  async show(items: readonly MenuItem[], anchor: MenuAnchor): Promise<void> {
    // Filled by `#draw` and made anew for each menu, so numbers are valid only for the menu being
    // shown.
    const runs: (() => void)[] = [];
    const views = items.flatMap((item) => this.#draw(item, runs));
    // Items whose roles are unknown here leave no view, so a list with items may still draw
    // nothing.
    if (views.length === 0) return;
    const chosen = await this.surfaces.showMenu(views, anchor);
    await this.giveKeyboardBack();
    // Compared with undefined because 0 is the first item.
    if (chosen !== undefined) runs[chosen]?.();
  }

  #draw(item: MenuItem, runs: (() => void)[]): MenuView[] {
    if (item.type === 'separator') return [{ kind: 'separator' }];
    if (item.type === 'submenu') {
      return [{ kind: 'submenu', label: item.label, items: item.items.flatMap((inner) => this.#draw(inner, runs)) }];
    }
    const { enabled = true } = item;
    if (item.type === 'action') {
      // `push` returns the new length, so the first function gets 0. Separators and submenus take
      // no number: an action, a separator and a submenu of two actions give 0, 1 and 2.
      const id = runs.push(item.run) - 1;
      return [{ kind: 'item', id, label: item.label, enabled, accelerator: item.accelerator ?? '' }];
    }
    const role = menuRoles[item.role];
    if (!role) return [];
    const id = runs.push(() => role.run(this.actions)) - 1;
    const accelerator = item.accelerator ?? role.accelerator ?? '';
    return [{ kind: 'item', id, label: role.label, enabled, accelerator }];
  }

  #roleItems() {
    const collect = (items: readonly MenuItem[]): RoleItem[] =>
      items.flatMap((item) => (item.type === 'submenu' ? collect(item.items) : item.type === 'role' ? [item] : []));
    // Leaves out disabled items, so their chords are neither announced nor run.
    return collect(this.#applicationMenu).filter(({ enabled }) => enabled !== false);
  }
}
