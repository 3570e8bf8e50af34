/** The colours that the notebook page takes over; each is a style variable of the window, without its `--`. */
export const NOTEBOOK_THEME_TOKENS = [
  'background',
  'foreground',
  'card',
  'card-foreground',
  'popover',
  'popover-foreground',
  'primary',
  'primary-foreground',
  'secondary',
  'secondary-foreground',
  'muted',
  'muted-foreground',
  'accent',
  'accent-foreground',
  'destructive',
  'destructive-foreground',
  'border',
  'input',
  'ring',
  'sidebar',
  'sidebar-foreground',
  'sidebar-primary',
  'sidebar-primary-foreground',
  'sidebar-accent',
  'sidebar-accent-foreground',
  'sidebar-border',
  'sidebar-ring',
  'info',
  'info-foreground',
  'update',
  'update-surface',
  'update-surface-hover',
  'app-scrollbar-thumb',
  'app-scrollbar-thumb-hover',
  'chat-ambient-glow',
] as const;
export type NotebookThemeToken = (typeof NOTEBOOK_THEME_TOKENS)[number];

/** Sizes of text and tints, which the page takes over as they are written. */
export const NOTEBOOK_LOOK_VARIABLES = ['app-ui-text-size', 'app-chat-text-size', 'state-tint'] as const;

export const NOTEBOOK_THEME_MESSAGE = 'vorn:notebook-theme';

/** With a message of this type the page asks for its theme. */
export const NOTEBOOK_THEME_READY_MESSAGE = 'vorn:notebook-theme-ready';

export interface NotebookThemeMessage {
  type: typeof NOTEBOOK_THEME_MESSAGE;
  mode: 'light' | 'dark';
  /** Without the tokens that the window does not define. */
  tokens: Partial<Record<NotebookThemeToken, string>>;
  look: Partial<Record<(typeof NOTEBOOK_LOOK_VARIABLES)[number], string>>;
}
