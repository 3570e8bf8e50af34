import { currentWish } from '../../keyboard/wish';

const FRAME_CHECK_MS = 50;

const paneIdAround = (element: Element) => element.closest<HTMLElement>('[data-pane-group-id]')?.dataset.paneId;

/**
 * Reports the pane whose content the person went into with the pointer or the Tab key, or in which they write. Clicks inside a frame never reach
 * the page, so while one has the focus or the pointer, the focus is looked at again and again.
 */
export function watchContentFocus(canvas: HTMLElement, report: (paneId: string) => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let hoveredFrame: Element | undefined;
  let reportedFrame: Element | undefined;

  const reportAround = (element: Element) => {
    const paneId = paneIdAround(element);
    if (paneId) report(paneId);
  };
  const focusedFrame = () => {
    const { activeElement } = document;
    return activeElement instanceof HTMLIFrameElement && canvas.contains(activeElement) ? activeElement : undefined;
  };
  const checkFrames = () => {
    if (document.hidden) return;
    const frame = focusedFrame();
    // A click can give a frame the focus a moment before its window has it. A dialog that closes gives it back to the frame
    // that had it, also when the person has just opened another pane there.
    if (document.hasFocus() && !currentWish()) {
      if (frame && frame !== reportedFrame) reportAround(frame);
      reportedFrame = frame;
    }
    if (frame || hoveredFrame) checkSoon(FRAME_CHECK_MS);
  };
  const checkSoon = (delay = 0) => {
    clearTimeout(timer);
    timer = setTimeout(checkFrames, delay);
  };
  const checkNow = () => checkSoon();
  const onPointer = ({ type, target }: PointerEvent) => {
    if (!(target instanceof HTMLIFrameElement)) return;
    hoveredFrame = type === 'pointerover' ? target : undefined;
    checkSoon();
  };
  const reportFocused = (within: Element | null) => {
    const { activeElement } = document;
    if (activeElement && within?.contains(activeElement)) reportAround(activeElement);
  };
  const onClick = ({ target }: MouseEvent) => {
    if (target instanceof Element) reportFocused(target.closest('[data-pane-slot]'));
  };
  const onKeyUp = ({ key, ctrlKey }: KeyboardEvent) => {
    // What is typed for a pane that has just opened may still be heard in the one before.
    if (ctrlKey || (key !== 'Tab' && key.length > 1) || currentWish()) return;
    reportFocused(document.activeElement?.closest('[data-pane-slot]') ?? null);
  };

  const ended = new AbortController();
  const { signal } = ended;
  canvas.addEventListener('pointerover', onPointer, { signal });
  canvas.addEventListener('pointerout', onPointer, { signal });
  // Before the pane hears of it: what the click opens comes after, and stays in front.
  canvas.addEventListener('click', onClick, { capture: true, signal });
  canvas.addEventListener('keyup', onKeyUp, { signal });
  window.addEventListener('focus', checkNow, { signal });
  window.addEventListener('blur', checkNow, { signal });
  document.addEventListener('visibilitychange', checkNow, { signal });
  return () => {
    ended.abort();
    clearTimeout(timer);
  };
}
