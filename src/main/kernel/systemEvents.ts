import { networkInterfaces } from 'node:os';
import type { DesktopShell, ShellWindow } from '@vorn/desktop-shell';
import type { MainKernel } from '@vorn/kernel/main';

const NETWORK_POLL_MS = 30_000;

/** Timers stand still while the machine sleeps and the clock does not, so a jump of the clock means that it slept. */
const CLOCK_CHECK_MS = 2000;
const SLEEP_MS = 10_000;

/** Whether any network but the computer's own is up. */
export const isOnline = (): boolean =>
  Object.values(networkInterfaces()).some((addresses) => addresses?.some(({ internal }) => !internal));

/** Tells the kernel of the network, the colour scheme, sleep and the focus of the program. Answers how to stop. */
export function forwardSystemEvents(
  { systemEvents }: Pick<MainKernel, 'systemEvents'>,
  shell: DesktopShell,
): () => void {
  const stopFollowingColors = shell.colorScheme.on('changed', () =>
    systemEvents.update({ appearance: shell.colorScheme.isSystemDark ? 'dark' : 'light' }),
  );

  let last = Date.now();
  const clock = setInterval(() => {
    const slept = Date.now() - last > CLOCK_CHECK_MS + SLEEP_MS;
    last = Date.now();
    if (!slept) return;
    systemEvents.update({ suspended: true });
    systemEvents.update({ suspended: false, online: isOnline() });
  }, CLOCK_CHECK_MS).unref();
  const network = setInterval(() => systemEvents.update({ online: isOnline() }), NETWORK_POLL_MS).unref();

  return () => {
    stopFollowingColors();
    clearInterval(clock);
    clearInterval(network);
  };
}

/** When the focus moves from one window to the next, the first hears of it before the second. */
const FOCUS_MOVES_MS = 100;

/** Tells the kernel when the person turns to the program and away from it. */
export function followFocus(
  window: ShellWindow,
  { systemEvents }: Pick<MainKernel, 'systemEvents'>,
  shell: Pick<DesktopShell, 'focusedWindow'>,
): void {
  window.on('focus', () => systemEvents.update({ appFocused: true }));
  window.on('blur', () => {
    setTimeout(() => {
      if (!shell.focusedWindow) systemEvents.update({ appFocused: false });
    }, FOCUS_MOVES_MS).unref();
  });
}
