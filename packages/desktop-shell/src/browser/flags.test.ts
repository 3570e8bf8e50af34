/*
 * Runs usesWayland over combinations of the two displays and the session type: without a Wayland
 * display the answer is no, and where both displays exist the session type decides.
 */
import { expect, test } from 'vitest';
import { usesWayland } from './flags';

test.each([
  ['a Wayland desktop, where older programs find an X display', 'wayland-0', ':0', 'wayland', true],
  ['a Wayland desktop that was started from a terminal, without an X display', 'wayland-1', undefined, 'tty', true],
  ['the same with an X display for older programs', 'wayland-1', ':0', 'tty', true],
  ['an X display with a Wayland one inside', 'wayland-0', ':0', 'x11', false],
  ['an X display', undefined, ':0', 'x11', false],
])('on %s', (_name, WAYLAND_DISPLAY, DISPLAY, XDG_SESSION_TYPE, isWayland) => {
  expect(usesWayland({ WAYLAND_DISPLAY, DISPLAY, XDG_SESSION_TYPE })).toBe(isWayland);
});
