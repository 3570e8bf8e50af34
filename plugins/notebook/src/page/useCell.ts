import type { YCodeCell } from '@jupyter/ydoc';
import { type RefObject, startTransition, useCallback, useEffect, useState, useSyncExternalStore } from 'react';
import type { NotebookCell } from './cells/NotebookEditor';

/** A plain value of a cell, as it stands now. */
export function useCellValue<Value extends string | number | null>(
  cell: NotebookCell,
  read: (cell: NotebookCell) => Value,
): Value {
  const subscribe = useCallback(
    (listener: () => void) => {
      cell.changed.connect(listener);
      return () => void cell.changed.disconnect(listener);
    },
    [cell],
  );
  return useSyncExternalStore(subscribe, () => read(cell));
}

export type CellOutput = ReturnType<YCodeCell['getOutputs']>[number];

/** A cell's results. Output that comes without an end is drawn once a frame, and never before what the person does. */
export function useCellOutputs(cell: YCodeCell): CellOutput[] {
  const [outputs, setOutputs] = useState(() => cell.getOutputs());
  useEffect(() => {
    let frame = 0;
    const read = () => {
      frame = 0;
      startTransition(() => setOutputs(cell.getOutputs()));
    };
    // The cell itself does not tell when a result is changed in its place, as by a progress bar.
    const onChange = () => (frame ||= requestAnimationFrame(read));
    cell.youtputs.observeDeep(onChange);
    read();
    return () => {
      cancelAnimationFrame(frame);
      cell.youtputs.unobserveDeep(onChange);
    };
  }, [cell]);
  return outputs;
}

const watchers = new Map<
  string,
  { observer: IntersectionObserver; listeners: Map<Element, (near: boolean) => void> }
>();

function watch(element: Element, margin: string, listener: (isNear: boolean) => void): () => void {
  let watcher = watchers.get(margin);
  if (!watcher) {
    const listeners = new Map<Element, (near: boolean) => void>();
    const observer = new IntersectionObserver(
      (entries) => {
        for (const { target, isIntersecting } of entries) listeners.get(target)?.(isIntersecting);
      },
      { rootMargin: margin },
    );
    watchers.set(margin, (watcher = { observer, listeners }));
  }
  const { observer, listeners } = watcher;
  listeners.set(element, listener);
  observer.observe(element);
  return () => {
    observer.unobserve(element);
    listeners.delete(element);
  };
}

/** Whether the element is on the screen, or no further from it than so many pixels. */
export function useIsNear(element: RefObject<Element | null>, pixels: number): boolean {
  const [isNear, setNear] = useState(false);
  useEffect(
    () => watch(element.current!, `${pixels}px 0px`, (near) => startTransition(() => setNear(near))),
    [element, pixels],
  );
  return isNear;
}
