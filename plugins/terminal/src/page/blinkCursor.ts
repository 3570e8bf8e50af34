import type { ITerminalAddon } from '@xterm/xterm';

const BLINK_MS = 500;

/**
 * Blinks the cursor by a timer. The emulator's own animation has the browser draw sixty frames a second for it, and an
 * echo always comes just after one of them. `page.css` halts it, and shows its second half while the cursor is away.
 */
export function blinkCursor(): ITerminalAddon {
  const stop = new AbortController();
  let timer: ReturnType<typeof setInterval> | undefined;
  return {
    activate({ element, textarea, onCursorMove }) {
      const rest = () => {
        clearInterval(timer);
        element?.classList.remove('cursor-away');
      };
      // Whoever types sees the cursor all the while.
      const begin = () => {
        rest();
        if (textarea?.matches(':focus')) timer = setInterval(() => element?.classList.toggle('cursor-away'), BLINK_MS);
      };
      textarea?.addEventListener('focus', begin, stop);
      textarea?.addEventListener('blur', rest, stop);
      onCursorMove(begin);
      begin();
    },
    dispose() {
      stop.abort();
      clearInterval(timer);
    },
  };
}
