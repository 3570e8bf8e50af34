// What a window part implements at the shell's extension points.
// Only types: nothing of the view framework reaches the main process.

import type { Platform } from '@vorn/kernel';
import type { ComponentType, ReactNode } from 'react';

/** At `vorn.shell/main`. */
export interface MainImplementation {
  component: ComponentType;
  /** What covered the view is gone. It takes the keyboard, unless the person uses it elsewhere. */
  takeKeyboard?(): void;
}

/** The component at `vorn.shell/dialog` and `vorn.shell/takeover` gets these. */
export interface OverlayProps {
  close(): void;
  /** What the opener gave. */
  input?: unknown;
}

/** At `vorn.shell/right-sidebar-panel`. */
export interface RightSidebarPanelImplementation {
  component: ComponentType;
  icon?: ComponentType<{ className?: string }>;
}

export interface StatusBarTriggerProps {
  icon?: ComponentType<{ className?: string }>;
  label?: string;
  hidden?: boolean;
  tone?: 'default' | 'warning' | 'error';
  ariaLabel?: string;
  tooltip?: string;
}

/** Reads what it needs and hands the button's look to `children`. */
export type StatusBarTrigger = ComponentType<{ children: (props: StatusBarTriggerProps) => ReactNode }>;

/** At `vorn.shell/status-bar-item`: its kind must be the one that the contribution declares. */
export type StatusBarItemImplementation =
  | { kind: 'view'; Component: ComponentType }
  | { kind: 'action'; run?: () => void; Trigger?: StatusBarTrigger }
  | { kind: 'popover'; Content: ComponentType<{ close: () => void }>; Trigger?: StatusBarTrigger };

/** At `vorn.shell/settings-section`. */
export interface SettingsSectionImplementation {
  component: ComponentType;
  icon?: ComponentType<{ className?: string }>;
}

/** One row that stands for several commands, such as "Go to tab 1 to 9". */
export interface ShortcutsPanelRow {
  title: string;
  labels: readonly string[];
  commands: readonly string[];
  searchText?: string;
}

/** At `vorn.shell/shortcuts-panel`. */
export interface ShortcutsPanelImplementation {
  component: ComponentType;
  /** `overrides` are the user's own chords by command; null turns a command's keys off. */
  listRows?(context: {
    platform: Platform;
    overrides: Readonly<Record<string, string | null>>;
  }): readonly ShortcutsPanelRow[];
}

export interface OnboardingStepView {
  title?: string;
  subtitle?: string;
  body: ReactNode;
  /** A second column on wide windows, hidden from assistive technology. */
  aside?: ReactNode;
  centered?: boolean;
  skippable?: boolean;
  /** Keeps the user on the step while something runs. */
  busy?: boolean;
  /** Absent: the host's own "Continue"; null: no primary button. */
  primary?: { label: string; disabled?: boolean; onClick: () => void } | null;
}

/** At `vorn.shell/onboarding-step`. */
export interface OnboardingStepImplementation {
  Step: ComponentType<{ next: () => void; children: (view: OnboardingStepView) => ReactNode }>;
}
