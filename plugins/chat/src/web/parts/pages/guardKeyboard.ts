/** For as long as this after a click in it, a page may take the keyboard by itself. */
const ACTIVATION_MS = 5000;
/** For so many frames the keyboard has to stay where it was taken back to. */
const STEADY_FRAMES = 10;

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
  /** While the keyboard changes hands it cannot be taken back, or goes once more: only a while later it stays. */
  const takeBack = (framesLeft = STEADY_FRAMES) => {
    if (!place || framesLeft === 0) return;
    const isGone = document.activeElement === frame;
    if (isGone) place.focus({ preventScroll: true });
    requestAnimationFrame(() => takeBack(isGone ? STEADY_FRAMES : framesLeft - 1));
  };
  const onBlur = () => {
    if (document.activeElement !== frame) return;
    wasInside = place === undefined;
    requestAnimationFrame(() => takeBack());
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
