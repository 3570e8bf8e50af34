import type { Disposer, PluginSdk } from '@vorn/kernel';
import { TERMINAL_PROTOCOL_VERSION, type TerminalPaneMessage } from '../contracts';

export const TERMINAL_FRAME_ID = 'terminal-frame';

/** The frame of the terminal that has the keyboard. */
function focusedTerminalFrame(): HTMLIFrameElement | undefined {
  const { activeElement } = document;
  return activeElement instanceof HTMLIFrameElement && activeElement.id === TERMINAL_FRAME_ID
    ? activeElement
    : undefined;
}

/** Keeps the context key by which commands know that a terminal has the keyboard. */
export function trackTerminalFocus(sdk: PluginSdk): Disposer {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const check = () => {
    clearTimeout(timer);
    // The browser moves the focus into a frame after it has told of it.
    timer = setTimeout(() => sdk.context.set('terminalFocused', focusedTerminalFrame() !== undefined));
  };
  const events = ['focusin', 'focusout'] as const;
  for (const event of events) document.addEventListener(event, check);
  window.addEventListener('blur', check);
  window.addEventListener('focus', check);
  return () => {
    clearTimeout(timer);
    for (const event of events) document.removeEventListener(event, check);
    window.removeEventListener('blur', check);
    window.removeEventListener('focus', check);
  };
}

export function clearFocusedTerminal(): void {
  const frame = focusedTerminalFrame();
  const message: TerminalPaneMessage = { type: 'terminal:clear', protocolVersion: TERMINAL_PROTOCOL_VERSION };
  frame?.contentWindow?.postMessage(message, new URL(frame.src).origin);
}
