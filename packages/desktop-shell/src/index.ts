export type {
  Clipboard,
  ColorScheme,
  ColorSchemeSource,
  ContextMenuRequest,
  Desktop,
  DesktopShell,
  Dialogs,
  Dispose,
  EventSource,
  FileFilter,
  Guest,
  GuestEvents,
  GuestRequest,
  GuestRules,
  Guests,
  GuestState,
  GuestVerdict,
  MenuItem,
  MenuRole,
  MessageBoxOptions,
  Notifications,
  Spelling,
  OpenDialogOptions,
  RequestHandler,
  SaveDialogOptions,
  ServeOptions,
  ShellEvents,
  ShellPort,
  ShellWindow,
  ShellWindowEvents,
  WindowBounds,
  WindowOptions,
  WindowState,
} from './DesktopShell';
export { startDesktopShell } from './startDesktopShell';
export type { ShellOptions } from './ChromiumShell';
export { createKeychain } from './desktop/keychain';
export type { Keychain } from './desktop/keychain';
export { loginShellEnvironment } from './desktop/loginShellEnvironment';
export { relaunch } from './desktop/relaunch';
export type { ApplicationIdentity } from './desktop/schemeHandler';
