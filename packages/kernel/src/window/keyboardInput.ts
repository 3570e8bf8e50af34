import type { Disposer } from '../disposables';
import { eventToChord, formatChord } from '../keys/chords';
import type { KernelBridge } from '../transport/bridgeTransport';
import type { RendererKernel } from './RendererKernel';

const KEYBOARD_CHANNEL = 'kernel:keyboard-sync';

const OPEN_DIALOG = '[data-slot="dialog-content"][data-open], [data-slot="alert-dialog-content"][data-open]';

type Kernel = Pick<RendererKernel, 'keyboard' | 'kernelSdk'>;

/**
 * Runs a chord's command, unless a dialog wants the person's attention. A dialog that a command opens and closes names it
 * as `data-closed-by`: the same chord then closes it.
 */
export function dispatchUnlessModal({ keyboard, kernelSdk }: Kernel, chord: string): void {
  const [dialog, ...others] = document.querySelectorAll<HTMLElement>(OPEN_DIALOG);
  if (dialog && (others.length > 0 || dialog.dataset.closedBy !== keyboard.commandOf(chord))) return;
  keyboard.dispatch(chord).catch((error: unknown) => kernelSdk.logger.error(`The command of "${chord}" failed`, error));
}

/** Keeps the main process informed of the chords that it is to take from the page, and runs what it hands back. */
export function syncKeyboardToMain(kernel: Kernel, bridge: Pick<KernelBridge, 'send' | 'onShortcut'>): Disposer {
  const { keyboard } = kernel;
  let sent = '';
  let isPlanned = false;
  const sync = () => {
    isPlanned = false;
    const payload = { bindings: keyboard.bindings(), recording: keyboard.isRecording() };
    const text = JSON.stringify(payload);
    if (text === sent) return;
    sent = text;
    bridge.send(KEYBOARD_CHANNEL, payload);
  };
  // Moving the focus changes several context keys in one turn.
  const planSync = () => {
    if (isPlanned) return;
    isPlanned = true;
    queueMicrotask(sync);
  };
  sync();
  const unsubscribe = keyboard.subscribe(planSync);
  const ignoreShortcuts = bridge.onShortcut((chord) => dispatchUnlessModal(kernel, chord));
  return () => {
    void unsubscribe();
    void ignoreShortcuts();
  };
}

/** What edits a text names itself `data-edits-text`, also the frame of a page that does. */
export function followTexts({ keyboard }: Pick<Kernel, 'keyboard'>): Disposer {
  const stop = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const look = () => {
    clearTimeout(timer);
    // The browser moves the focus into a frame after it has told of it.
    timer = setTimeout(() => keyboard.setInText(Boolean(document.activeElement?.closest('[data-edits-text]'))));
  };
  for (const event of ['focusin', 'focusout', 'focus', 'blur']) {
    window.addEventListener(event, look, { signal: stop.signal });
  }
  return () => {
    clearTimeout(timer);
    stop.abort();
  };
}

/** Matches the keys in the page itself, where no main process does. */
export function listenPageKeyboard(kernel: Kernel): Disposer {
  const onKeyDown = (event: KeyboardEvent) => {
    const chord = eventToChord(event);
    const text = chord && formatChord(chord);
    const binding = kernel.keyboard.bindings().find((candidate) => candidate.chord === text);
    if (!binding) return;
    event.preventDefault();
    if (!event.repeat || binding.repeatable) dispatchUnlessModal(kernel, binding.chord);
  };
  window.addEventListener('keydown', onKeyDown, true);
  return () => window.removeEventListener('keydown', onKeyDown, true);
}
