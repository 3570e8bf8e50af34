import { create } from 'zustand';
import type { NewPanePlace } from '../panes/openPaneIn';

interface NewTabRequest {
  title: string;
  place?: NewPanePlace;
}

/** What the picker of new tabs is asked to open in this window; nothing while it is closed. */
export const useNewTabRequest = create<{ request: NewTabRequest | undefined }>(() => ({ request: undefined }));

export const openNewTabPicker = (request: NewTabRequest): void => useNewTabRequest.setState({ request });
export const closeNewTabPicker = (): void => useNewTabRequest.setState({ request: undefined });
