export type {
  ContextMenuRequest,
  DesktopShell,
  EventSource,
  Guest,
  GuestEvents,
  GuestRequest,
  GuestRules,
  Guests,
  GuestState,
  GuestVerdict,
  MenuItem,
  MenuRole,
  Spelling,
  RequestHandler,
  ShellPort,
  ShellWindow,
  WindowOptions,
} from './DesktopShell';
export { startDesktopShell } from './startDesktopShell';
export { createKeychain } from './desktop/keychain';
export type { Keychain } from './desktop/keychain';
export { loginShellEnvironment } from './desktop/loginShellEnvironment';
export { relaunch } from './desktop/relaunch';
