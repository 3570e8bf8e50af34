import type { ShellWindow } from '@vorn/desktop-shell';
import type { TransportOrigin } from '@vorn/kernel';
import type { MainKernelTransport } from './MainKernelTransport';

interface SyncMessage {
  bindings?: unknown;
  recording?: unknown;
}

/** Which chords a window wants, each with whether holding the keys repeats its command. */
function readBindings(payload: unknown): Map<string, boolean> | undefined {
  const { bindings } = (payload ?? {}) as SyncMessage;
  if (!Array.isArray(bindings)) return undefined;
  return new Map(
    bindings.flatMap((binding: { chord?: unknown; repeatable?: unknown } | null) =>
      typeof binding?.chord === 'string' ? [[binding.chord, binding.repeatable === true] as const] : [],
    ),
  );
}

/**
 * Keeps the chords of each window's commands from its pages and tells the window when one was pressed. The shell matches
 * the keys, in every frame, before the page sees them, and forgets a window's chords when its page loads anew.
 */
export class ShortcutRouter {
  readonly #transport: MainKernelTransport;
  readonly #bindings = new WeakMap<ShellWindow, Map<string, boolean>>();

  constructor(transport: MainKernelTransport) {
    this.#transport = transport;
  }

  /** Answers how to stop. */
  install(): () => void {
    return this.#transport.on('kernel:keyboard-sync', (payload, origin) => this.#sync(payload, origin));
  }

  attachWindow(window: ShellWindow): void {
    window.on('chord', ({ chord, repeat }) => {
      const isRepeatable = this.#bindings.get(window)?.get(chord);
      if (isRepeatable === undefined || (repeat && !isRepeatable)) return;
      window.send('shortcuts:triggered', { commandId: chord, chord });
    });
  }

  #sync(payload: unknown, origin: TransportOrigin): void {
    const window = origin.process === 'renderer' ? this.#transport.windowOf(origin.windowId) : undefined;
    const bindings = readBindings(payload);
    if (!window || !bindings) return;
    this.#bindings.set(window, bindings);
    window.setChords([...bindings.keys()], { menuRests: (payload as SyncMessage).recording === true });
  }
}
