import type { ITerminalAddon } from '@xterm/xterm';

const BLINK_MS = 500;

/**
 * Blinks the cursor by a timer. For the emulator's own animation the browser draws sixty frames a second, and each echo
 * waits for the next of them. `page.css` halts it, and shows its second half while the cursor is away.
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
