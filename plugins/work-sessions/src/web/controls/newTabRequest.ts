import { createValue } from '@vorn/kernel';
import type { NewPanePlace } from '../panes/openPaneIn';

interface NewTabRequest {
  title: string;
  place?: NewPanePlace;
}

/** What the picker of new tabs is asked to open in this window; nothing while it is closed. */
export const newTabRequest = createValue<NewTabRequest | undefined>(undefined);
