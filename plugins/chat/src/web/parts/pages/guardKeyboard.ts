/** For as long as this after a click in it, a page may take the keyboard by itself. */
const ACTIVATION_MS = 5000;

/** Who leaves a page to write elsewhere keeps the keyboard there, also when they had just clicked in the page. */
export function guardKeyboard(frame: HTMLIFrameElement): () => void {
  let wasInside = false;
  /** Where the person writes since they left the page. */
  let place: HTMLElement | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isTabbing = false;
  const letGo = () => {
    clearTimeout(timer);
    place = undefined;
  };
  /** While the keyboard changes hands it cannot be taken back, so it may need more than one try. */
  const takeBack = () => {
    if (!place || document.activeElement !== frame) return;
    place.focus({ preventScroll: true });
    requestAnimationFrame(takeBack);
  };
  const onBlur = () => {
    if (document.activeElement !== frame) return;
    wasInside = place === undefined;
    requestAnimationFrame(takeBack);
  };
  const onFocusIn = ({ target }: FocusEvent) => {
    if (target === frame || !(target instanceof HTMLElement) || !(wasInside || place)) return;
    if (wasInside) {
      clearTimeout(timer);
      timer = setTimeout(letGo, ACTIVATION_MS);
    }
    wasInside = false;
    place = target;
  };
  const onKey = ({ type, key }: KeyboardEvent) => void (isTabbing = type === 'keydown' && key === 'Tab');
  // The next place by key may be the page: whoever goes there wants to.
  const onFocusOut = ({ relatedTarget }: FocusEvent) => {
    if (isTabbing && relatedTarget === null) letGo();
  };
  const stop = new AbortController();
  const { signal } = stop;
  addEventListener('blur', onBlur, { signal });
  document.addEventListener('focusin', onFocusIn, { signal });
  document.addEventListener('focusout', onFocusOut, { signal });
  for (const type of ['keydown', 'keyup'] as const) document.addEventListener(type, onKey, { signal, capture: true });
  // Whoever points at it again may want to click there.
  frame.addEventListener('pointerover', letGo, { signal });
  return () => {
    stop.abort();
    letGo();
  };
}
