/*
 * Builds the menu of a window as plain data from contributed commands and fixed roles, with one
 * layout for the Mac and one for other systems. Contributed items are picked by menu, gathered by
 * group and joined with separators; `submenu` then joins these blocks with the roles in the same
 * way. Nothing is kept between calls.
 */
import type { AppMenuItem, AppMenuRole } from '@vorn/kernel';
import type { APP_MENUS } from '@vorn/plugin-shell/contracts';
import { groupBy } from '../groupBy';

type MenuName = (typeof APP_MENUS)[number];

export interface MenuItem {
  command: string;
  menu: MenuName;
  label?: string | undefined;
  group: string;
}

/**
 * Spreading `undefined` adds nothing, so a role without a chord has no `chord` key at all.
 */
const role = (name: AppMenuRole, chord?: string): AppMenuItem => ({
  type: 'role',
  role: name,
  ...(chord && { chord }),
});

const roles = (...names: AppMenuRole[]) => names.map((name) => role(name));

/** Groups of items with a line between each two. */
const grouped = (groups: readonly (readonly AppMenuItem[])[]): AppMenuItem[] =>
  groups.flatMap((group, index) => (index === 0 ? group : [{ type: 'separator' as const }, ...group]));

const submenu = (label: string, ...groups: AppMenuItem[][]): AppMenuItem => ({
  type: 'submenu',
  label,
  items: grouped(groups),
});

/** The whole menu of a window: what plugins contribute among what every program has. The host tidies the lines. */
export function buildAppMenu(
  items: readonly MenuItem[],
  isEnabled: (command: string) => boolean,
  isMac: boolean,
): AppMenuItem[] {
  // A command that is not available stays in the menu, only disabled.
  const toEntry = ({ command, label }: MenuItem): AppMenuItem => ({
    type: 'command',
    command,
    ...(label && { label }),
    enabled: isEnabled(command),
  });
  // Groups come in the order of their first item: `new` (session), `tab` (tab) and `again`
  // (session) give new, again, a separator, tab. A menu that nobody contributes to gives an empty
  // list.
  const itemsOf = (name: MenuName): AppMenuItem[] => {
    const members = items.filter(({ menu }) => menu === name);
    return grouped([...groupBy(members, ({ group }) => group).values()].map((group) => group.map(toEntry)));
  };

  const view = submenu('View', itemsOf('view'), roles('resetZoom', 'zoomIn', 'zoomOut'), roles('togglefullscreen'));
  const help = submenu('Help', itemsOf('help'));
  if (isMac) {
    return [
      submenu(
        'App',
        roles('about'),
        itemsOf('app'),
        roles('services'),
        roles('hide', 'hideOthers', 'unhide'),
        roles('quit'),
      ),
      submenu('File', itemsOf('file'), [role('close', 'Shift+Meta+KeyW')]),
      submenu(
        'Edit',
        roles('undo', 'redo'),
        roles('cut', 'copy', 'paste', 'pasteAndMatchStyle', 'delete', 'selectAll'),
        itemsOf('edit'),
      ),
      view,
      submenu('Window', roles('minimize', 'zoom'), itemsOf('window'), roles('front')),
      help,
    ];
  }
  // There is no App menu in this layout, so its items go into File, just before quit.
  return [
    submenu('File', itemsOf('file'), itemsOf('app'), roles('quit')),
    submenu('Edit', roles('undo', 'redo'), roles('cut', 'copy', 'paste', 'delete', 'selectAll'), itemsOf('edit')),
    view,
    submenu('Window', [role('minimize'), role('close', 'Alt+F4')], itemsOf('window')),
    help,
  ];
}
