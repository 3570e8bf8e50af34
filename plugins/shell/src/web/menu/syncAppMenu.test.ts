/*
 * Runs `syncAppMenu` with a guest plugin whose one command depends on the context key `on`, and
 * notes at each `setMenu` call whether that command was enabled.
 */
import { kernelAppMenuObject, kernelCommandPoint, type AppMenuItem } from '@vorn/kernel';
import { expect, it, vi } from 'vitest';
import { guestManifest, startMainSide } from '../../testing/startMainSide';
import { syncAppMenu } from './syncAppMenu';

it('sends the menu only when it has changed, and again after it was refused', async () => {
  const side = await startMainSide({
    register: () => {},
    guest: {
      ...guestManifest,
      contextKeys: [{ id: 'on' }, { id: 'other' }],
      contributes: {
        extensions: {
          'kernel/command': [{ id: 'go', title: 'Go', when: { all: ['vorn.guest/on'] } }],
          'vorn.shell/menu-item': [{ id: 'go', command: 'vorn.guest/go', menu: 'edit' }],
        },
      },
    },
  });
  const guest = side.main.sdkFor('vorn.guest');
  guest.extensions.implement(kernelCommandPoint, 'go', () => {});
  const enabled: unknown[] = [];
  let isRefused = true;
  syncAppMenu(side.main.sdkFor('vorn.shell'));
  side.main.kernelSdk.domainObjects.provide(kernelAppMenuObject, () => ({
    initialState: {},
    methods: {
      setMenu({ menus }: { menus: AppMenuItem[] }) {
        const edit = menus.find((menu) => menu.type === 'submenu' && menu.label === 'Edit');
        // Contributed Edit items come after the fixed roles, so the guest's command is the last
        // entry.
        const last = edit?.type === 'submenu' ? edit.items.at(-1) : undefined;
        enabled.push(last?.type === 'command' && last.enabled);
        // Thrown after the entry is noted, so the refused call counts as the first `false`.
        if (isRefused) throw new Error('Not now.');
      },
    },
  }));
  await vi.waitFor(() => expect(side.lines).toContain('Could not set the app menu'));
  isRefused = false;
  // `other` does not alter the menu but has it built anew. The first change sends it again,
  // because the refusal cleared what was remembered; the second finds the same text and sends
  // nothing.
  guest.context.set('other', true);
  await side.main.flush();
  guest.context.set('other', false);
  await side.main.flush();
  guest.context.set('on', true);
  await side.main.flush();
  expect(enabled).toEqual([false, false, true]);
});
