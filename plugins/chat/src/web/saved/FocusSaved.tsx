import { useFocusContainer, useFocusToastSlot } from '@vorn/ui/reading';
import type { ReadingService } from '@vorn/ui/reading/service';
import type { ReactNode } from 'react';
import { SavedPassagesLayer } from './passages/SavedPassagesLayer';

/** What was saved from a chat, while it is read in Focus. */
export const FocusSaved = ({ reading, children }: { reading: ReadingService; children: ReactNode }) => (
  <SavedPassagesLayer root={useFocusContainer(reading)} surface="focus" toastSlot={useFocusToastSlot(reading)} canView>
    {children}
  </SavedPassagesLayer>
);
