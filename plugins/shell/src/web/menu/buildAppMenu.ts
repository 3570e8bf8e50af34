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

const SEPARATOR: AppMenuItem = { type: 'separator' };

const role = (name: AppMenuRole, chord?: string): AppMenuItem => ({
  type: 'role',
  role: name,
  ...(chord && { chord }),
});

/** Groups of items with a line between each two. */
const grouped = (...groups: readonly (readonly AppMenuItem[])[]): AppMenuItem[] =>
  groups.flatMap((group, index) => (index === 0 ? group : [SEPARATOR, ...group]));

/** The whole menu of a window: what plugins contribute among what every program has. The host tidies the lines. */
export function buildAppMenu(
  items: readonly MenuItem[],
  isEnabled: (command: string) => boolean,
  isMac: boolean,
): AppMenuItem[] {
  const itemsOf = (name: MenuName): AppMenuItem[] => {
    const groups = groupBy(
      items.filter(({ menu }) => menu === name),
      ({ group }) => group,
    );
    return grouped(
      ...[...groups.values()].map((members) =>
        members.map(({ command, label }): AppMenuItem => ({
          type: 'command',
          command,
          ...(label && { label }),
          enabled: isEnabled(command),
        })),
      ),
    );
  };
  const clipboard = ['cut', 'copy', 'paste', ...(isMac ? ['pasteAndMatchStyle'] : []), 'delete', 'selectAll'];
  const menus: [label: string, items: AppMenuItem[]][] = [
    ...(isMac
      ? ([
          [
            'App',
            grouped(
              [role('about')],
              itemsOf('app'),
              [role('services')],
              [role('hide'), role('hideOthers'), role('unhide')],
              [role('quit')],
            ),
          ],
        ] as [string, AppMenuItem[]][])
      : []),
    [
      'File',
      isMac
        ? grouped(itemsOf('file'), [role('close', 'Shift+Meta+KeyW')])
        : grouped(itemsOf('file'), itemsOf('app'), [role('quit')]),
    ],
    [
      'Edit',
      grouped(
        [role('undo'), role('redo')],
        clipboard.map((name) => role(name as AppMenuRole)),
        itemsOf('edit'),
      ),
    ],
    [
      'View',
      grouped(itemsOf('view'), [role('resetZoom'), role('zoomIn'), role('zoomOut')], [role('togglefullscreen')]),
    ],
    [
      'Window',
      isMac
        ? grouped([role('minimize'), role('zoom')], itemsOf('window'), [role('front')])
        : grouped([role('minimize'), role('close', 'Alt+F4')], itemsOf('window')),
    ],
    ['Help', itemsOf('help')],
  ];
  return menus.map(([label, entries]) => ({ type: 'submenu', label, items: entries }));
}
