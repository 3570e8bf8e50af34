import { createContext } from 'react';

/** What is known of the page that is shown. */
export interface SectionInformation {
  title: string;
  description?: string | undefined;
}

/** Where the frame shows the parts of a page's heading. Each is missing until the frame has drawn it. */
export interface HeadingSlots {
  title: HTMLElement | null;
  description: HTMLElement | null;
  actions: HTMLElement | null;
}

/** The setting that a search led to. */
export interface SettingTargetState {
  target?: string | undefined;
  /** To be called by the setting once it is in view. */
  onReached: () => void;
}

export const SectionInformationContext = createContext<SectionInformation | undefined>(undefined);
export const HeadingSlotsContext = createContext<HeadingSlots | undefined>(undefined);
export const SettingTargetContext = createContext<SettingTargetState>({ onReached: () => {} });
