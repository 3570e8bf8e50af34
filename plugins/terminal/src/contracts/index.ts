export {
  type PressedKey,
  TERMINAL_EMBEDDED_HOST,
  TerminalTheme,
  TerminalPaneMessage,
  TerminalPageMessage,
} from './frameProtocol';
export { terminalPlugin } from './manifest';
export { TERMINAL_PROTOCOL_VERSION } from './protocolVersion';
export { TERMINAL_SESSION_PORT, TerminalConnectArgs, TerminalRequest, TerminalUpdate } from './sessionProtocol';
export {
  TERMINAL_PANE_KIND,
  TERMINAL_READ_MAX_LINES,
  TerminalId,
  TerminalStatus,
  TerminalAddress,
  TerminalReadResult,
  terminalsObject,
  terminalSessionId,
} from './terminals';
