import type { ShellWindow } from '@vorn/desktop-shell';
import type { TransportOrigin } from '@vorn/kernel';
import type { MainKernelTransport } from './MainKernelTransport';

interface SyncMessage {
  bindings?: unknown;
  recording?: unknown;
}

/** Which chords a window wants, each with whether holding the keys repeats its command. */
function readBindings(payload: unknown): { chord: string; repeatable: boolean }[] | undefined {
  const { bindings } = (payload ?? {}) as SyncMessage;
  if (!Array.isArray(bindings)) return undefined;
  return bindings.flatMap((binding: { chord?: unknown; repeatable?: unknown } | null) =>
    typeof binding?.chord === 'string' ? { chord: binding.chord, repeatable: binding.repeatable === true } : [],
  );
}

/**
 * Keeps the chords of each window's commands from its pages. The shell matches the keys, in every frame, before the page
 * sees them, and forgets a window's chords when its page loads anew. The page runs its own at once; of those that are
 * pressed in a frame inside it, it is told from here.
 */
export class ShortcutRouter {
  readonly #transport: MainKernelTransport;

  constructor(transport: MainKernelTransport) {
    this.#transport = transport;
  }

  /** Answers how to stop. */
  install(): () => void {
    return this.#transport.on('kernel:keyboard-sync', (payload, origin) => this.#sync(payload, origin));
  }

  attachWindow(window: ShellWindow): void {
    window.on('chord', (chord) => window.send('shortcuts:triggered', { commandId: chord, chord }));
  }

  #sync(payload: unknown, origin: TransportOrigin): void {
    const window = origin.process === 'renderer' ? this.#transport.windowOf(origin.windowId) : undefined;
    const bindings = readBindings(payload);
    if (!window || !bindings) return;
    const chordsOf = (wanted: typeof bindings) => wanted.map(({ chord }) => chord);
    window.setChords(chordsOf(bindings), {
      repeatable: chordsOf(bindings.filter(({ repeatable }) => repeatable)),
      menuRests: (payload as SyncMessage).recording === true,
    });
  }
}
