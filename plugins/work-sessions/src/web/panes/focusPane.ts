/** Long enough for a busy machine: whoever does something else meanwhile ends the waiting. */
const PATIENCE_MS = 10_000;

/**
 * Takes the keyboard into a pane that the person has just opened or gone to, to its first text field. A pane may need a
 * moment until it has one; whoever goes on working meanwhile keeps the keyboard.
 */
export function focusPane(paneId: string): void {
  const done = new AbortController();
  const signal = AbortSignal.any([done.signal, AbortSignal.timeout(PATIENCE_MS)]);
  for (const type of ['pointerdown', 'keydown']) {
    window.addEventListener(type, () => done.abort(), { capture: true, signal });
  }
  const slot = `[data-pane-slot="${CSS.escape(paneId)}"]`;
  const look = () => {
    if (signal.aborted) return;
    const field = document.querySelector<HTMLElement>(`${slot} :is(input, textarea, [contenteditable=true])`);
    // A menu or dialog that closes gives the keyboard back to where it was; this comes after.
    const isFree = !document.querySelector('[data-slot="dialog-content"], [data-slot="dropdown-menu-content"]');
    if (field?.checkVisibility() && isFree) {
      field.focus({ preventScroll: true });
      done.abort();
    } else {
      requestAnimationFrame(look);
    }
  };
  look();
}
