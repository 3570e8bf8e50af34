import { createContext, use, useEffect, useMemo, useSyncExternalStore } from 'react';
import type { FocusController, FocusLayer, ReadingService } from './service';

export interface ReadingPlace {
  reading: ReadingService;
  workSessionId: string;
  paneId: string;
  chatId: string | null;
}

/** Stands around the views of a pane whose text can be read in the whole window. */
export const ReadingContext = createContext<ReadingPlace | null>(null);
export const useReadingContext = (): ReadingPlace | null => use(ReadingContext);

/** The same place until it changes, for the context. */
export const useReadingPlace = (
  reading: ReadingService,
  { workSessionId, paneId, chatId }: Omit<ReadingPlace, 'reading'>,
): ReadingPlace =>
  useMemo(() => ({ reading, workSessionId, paneId, chatId }), [reading, workSessionId, paneId, chatId]);

const noSubscription = () => () => {};

export function useFocusValue<Value>(
  reading: ReadingService | undefined,
  read: (focus: FocusController) => Value,
): Value | null {
  return useSyncExternalStore(reading?.focus.subscribe ?? noSubscription, () => (reading ? read(reading.focus) : null));
}

/** The open visit. */
export const useFocusSession = (reading: ReadingService | undefined) =>
  useFocusValue(reading, (focus) => focus.session);
/** Where a pane draws what is read of it. */
export const useFocusContainer = (reading: ReadingService | undefined) =>
  useFocusValue(reading, (focus) => focus.container);
/** Where toasts show while the reader is open. */
export const useFocusToastSlot = (reading: ReadingService | undefined) =>
  useFocusValue(reading, (focus) => focus.toastSlot);

/** Given by the reader to what it shows, also where a pane draws that. */
export const FocusLayerContext = createContext<FocusLayer | null>(null);

/** Popups inside the reader go there; null outside it. */
export const useFocusPortalContainer = (): HTMLElement | null => use(FocusLayerContext)?.portalContainer ?? null;

/** While something is open above the text of the reader, it gets the keys. */
export function useFocusLayer(isOpen: boolean): void {
  const openLayer = use(FocusLayerContext)?.openLayer;
  useEffect(() => (isOpen ? openLayer?.() : undefined), [isOpen, openLayer]);
}
