import { defineExtensionPoint } from '@vorn/kernel';
import { z } from 'zod';

export const APP_MENUS = ['app', 'file', 'edit', 'view', 'window', 'help'] as const;

export const menuItemPoint = defineExtensionPoint({
  id: 'vorn.shell/menu-item',
  kind: 'additive',
  description: 'A command in the native app menu.',
  metadata: z.object({
    command: z.string().min(1),
    menu: z.enum(APP_MENUS).default('file'),
    /** Replaces the command's title. */
    label: z.string().min(1).optional(),
    /** Separators stand between the groups of a menu. */
    group: z.string().min(1).default('default'),
  }),
});
