export type ThemeMode = 'light' | 'dark';

/** What a built variant is made of: CSS colours; the ones marked hex are measured or mixed and so must be `#rrggbb`. */
export interface ThemePalette {
  /** Hex. */
  background: string;
  /** Hex. */
  foreground: string;
  /** Cards, and popovers unless `popover` is given. Hex in dark palettes. */
  surface: string;
  /** Hover and secondary fills. */
  hover: string;
  muted: string;
  border: string;
  primary: string;
  primaryForeground: string;
  ansi: AnsiColors;
  sidebar?: string;
  mutedFill?: string;
  /** Background of a composer that holds a draft. */
  draftComposer?: string;
  /** Hex in dark palettes. */
  popover?: string;
  ring?: string;
  /** What hover and selection tint with, in place of the foreground. */
  stateTint?: string;
  /** Token name → value, laid over the primary roles. */
  roles?: Readonly<Record<string, string>>;
}

/** Black, red, green, yellow, blue, magenta, cyan, white. */
export type EightColors = readonly [string, string, string, string, string, string, string, string];

/** The eight normal ANSI colours, then the eight bright ones. */
export type AnsiColors = readonly [...EightColors, ...EightColors];

export type TerminalColorName =
  | 'black'
  | 'red'
  | 'green'
  | 'yellow'
  | 'blue'
  | 'magenta'
  | 'cyan'
  | 'white'
  | 'brightBlack'
  | 'brightRed'
  | 'brightGreen'
  | 'brightYellow'
  | 'brightBlue'
  | 'brightMagenta'
  | 'brightCyan'
  | 'brightWhite'
  | 'background'
  | 'foreground'
  | 'cursor'
  | 'cursorAccent'
  | 'selectionBackground'
  | 'selectionForeground';

export type TerminalColors = Record<TerminalColorName, string>;

/** Plain colours that a native window accepts. */
export interface WindowChrome {
  background: string;
  foreground: string;
}

export type ChromePair = Record<ThemeMode, WindowChrome>;

/** Token name → CSS colour, in the order in which the stylesheet lists them. */
export type ThemeTokens = Readonly<Record<string, string>>;

export interface ThemeVariant {
  tokens: ThemeTokens;
  /** Given where the background token is an expression that a native window cannot take. */
  chrome?: WindowChrome;
  terminal: TerminalColors;
  /** Id of the code-highlight theme. */
  codeTheme: string;
}

export interface AppTheme {
  id: string;
  name: string;
  variants: Record<ThemeMode, ThemeVariant>;
}
