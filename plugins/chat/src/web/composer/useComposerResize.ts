/*
 * Works out how tall the message input may be, as a ratio of the chat's height. An observer
 * compares the height of the words with the thread and decides whether resizing is offered; keys
 * and drags yield a ratio that the caller stores with setRatio, and inputStyle turns it into CSS.
 * When the words shrink below half of the chat, the chosen ratio is dropped.
 */
import { type CSSProperties, type RefObject, useEffect, useState } from 'react';

/** Parts of the height of the chat. */
const [SMALLEST, LARGEST] = [0.5, 0.7];
const [STEP, LARGE_STEP] = [0.02, 0.05];

const clamp = (ratio: number) => Math.min(LARGEST, Math.max(SMALLEST, ratio));

/** The height after a key; undefined for the usual one, and for keys that mean nothing here null. */
export function ratioAfterKey(key: string, isShifted: boolean, ratio = SMALLEST): number | undefined | null {
  const step = isShifted ? LARGE_STEP : STEP;
  // Rounding removes what floating point adds: 0.55 + 0.02 would otherwise be 0.5700000000000001.
  const moved = (by: number) => Number(clamp(ratio + by).toFixed(3));
  if (key === 'ArrowUp') return moved(step);
  if (key === 'ArrowDown') return moved(-step);
  if (key === 'End') return LARGEST;
  // The caller must tell the two apart: undefined resets the height, null means the key was not
  // for this.
  return key === 'Home' || key === 'Enter' ? undefined : null;
}

interface Heights {
  input: number;
  thread: number;
}

/**
 * Upward movement is negative and makes the input taller: 500 moved by -50 in a chat of 1000 gives
 * 0.55. A thread without height would divide by zero.
 */
export const ratioAfterDrag = ({ input, thread }: Heights, moved: number): number =>
  thread <= 0 ? SMALLEST : clamp((input - moved) / thread);

const heightOf = (ratio: number) => `calc(var(--thread-height, 16rem) * ${ratio})`;

const threadOf = (field: HTMLElement | null) => field?.closest<HTMLElement>('[data-slot="aui_thread-root"]');

/** Lets a message that has grown to half of the chat's height be made taller. */
export function useComposerResize(field: RefObject<HTMLElement | null>, isEnabled: boolean) {
  const [canResize, setCanResize] = useState(false);
  const [ratio, setRatio] = useState<number>();

  useEffect(() => {
    const input = field.current;
    const text = input?.querySelector<HTMLElement>('[contenteditable]');
    const thread = threadOf(input);
    if (!isEnabled || !input || !text || !thread) return undefined;
    const measure = () => {
      const { paddingTop, paddingBottom } = getComputedStyle(input);
      // The words are measured instead of the input, whose own height may be held by the style
      // below.
      const height = text.offsetHeight + Number.parseFloat(paddingTop) + Number.parseFloat(paddingBottom);
      // Rounding down lets a whole-pixel height reach the limit: for a thread of 801, 400 is
      // enough.
      const isTall = thread.clientHeight > 0 && height >= Math.floor(thread.clientHeight * SMALLEST);
      setCanResize(isTall);
      if (!isTall) setRatio(undefined);
    };
    const observer = new ResizeObserver(measure);
    observer.observe(text);
    observer.observe(thread);
    return () => observer.disconnect();
  }, [field, isEnabled]);

  // Without a chosen ratio the input grows with its words up to half; with one, its height is
  // fixed.
  const inputStyle: CSSProperties | undefined = !isEnabled
    ? undefined
    : ratio === undefined
      ? { maxHeight: heightOf(SMALLEST) }
      : { height: heightOf(ratio), maxHeight: heightOf(ratio) };
  return {
    canResize: isEnabled && canResize,
    ratio,
    setRatio,
    inputStyle,
    // Reads the heights at the moment of the call, so a drag can start from what is on the screen.
    measure(): Heights | undefined {
      const thread = threadOf(field.current);
      return field.current && thread ? { input: field.current.offsetHeight, thread: thread.clientHeight } : undefined;
    },
  };
}
