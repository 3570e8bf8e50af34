import type { DesktopShell, ShellWindow } from '@vorn/desktop-shell';

const TEXTS = {
  quit: { message: 'Quit Vorn Zudovuz?', button: 'Quit Anyway' },
  restart: { message: 'Restart Vorn Zudovuz?', button: 'Restart' },
  'window-close': { message: 'Close this window?', button: 'Close Anyway' },
};

/** Asks the person whether to go ahead although plugins have reasons not to. */
export async function confirmQuitOrClose(
  shell: DesktopShell,
  mainWindow: ShellWindow | undefined,
  kind: keyof typeof TEXTS,
  reasons: readonly string[],
): Promise<boolean> {
  const { message, button } = TEXTS[kind];
  const options = {
    type: 'warning',
    message,
    detail: reasons.join('\n'),
    buttons: [button, 'Cancel'],
    defaultId: 1,
    cancelId: 1,
  } as const;
  const window = shell.focusedWindow ?? mainWindow;
  // It may lie behind the window that is closed.
  await window?.show();
  return (await shell.dialogs.message(options, window)) === 0;
}
