/*
 * Describes the native app menu as data: a tree of submenus, commands, roles and separators, with
 * a schema that checks it at run time. A window hands over its whole menu through setMenu, whose
 * argument is checked against that schema's shape.
 */
import { z } from 'zod';
import { defineDomainObject, defineMethod } from '../definitions/domainObjects';
import { emptyRecord, noValue } from '../definitions/schemas';

/** Menu items that the operating system or the web view carries out by itself. */
export const appMenuRoles = [
  'about',
  'services',
  'hide',
  'hideOthers',
  'unhide',
  'quit',
  'undo',
  'redo',
  'cut',
  'copy',
  'paste',
  'pasteAndMatchStyle',
  'delete',
  'selectAll',
  'resetZoom',
  'zoomIn',
  'zoomOut',
  'togglefullscreen',
  'minimize',
  'zoom',
  'front',
  'close',
] as const;
export type AppMenuRole = (typeof appMenuRoles)[number];

/**
 * Written by hand, because the type contains itself through `items` and TypeScript cannot infer it
 * from a schema that does the same. A change here must also be made in the schema below.
 */
export type AppMenuItem =
  | { type: 'submenu'; label: string; items: AppMenuItem[] }
  | { type: 'command'; command: string; label?: string; enabled?: boolean }
  | { type: 'role'; role: AppMenuRole; chord?: string }
  | { type: 'separator' };

const Text = z.string().min(1);

/**
 * The lazy wrapper lets the schema refer to itself before the constant is assigned.
 */
export const AppMenuItem: z.ZodType<AppMenuItem, AppMenuItem> = z.lazy(() =>
  z.discriminatedUnion('type', [
    z.object({ type: z.literal('submenu'), label: Text, items: z.array(AppMenuItem) }),
    z.object({
      type: z.literal('command'),
      command: Text,
      label: Text.optional(),
      enabled: z.boolean().optional(),
    }),
    z.object({ type: z.literal('role'), role: z.enum(appMenuRoles), chord: Text.optional() }),
    z.object({ type: z.literal('separator') }),
  ]),
);

/** The whole menu of a window. */
const AppMenuTemplate = z.object({ menus: z.array(AppMenuItem) });

export const kernelAppMenuObject = defineDomainObject({
  id: 'kernel/app-menu',
  home: 'main',
  description: 'The native app menu of the calling window.',
  permission: 'app-menu',
  state: emptyRecord,
  methods: { setMenu: defineMethod(AppMenuTemplate, noValue) },
});
