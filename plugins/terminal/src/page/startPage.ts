// The page inside a Terminal pane. The pane hands it a port, over which it speaks with the shell in the main process.
import { copyKey, keepKeysInOrder } from '@vorn/ui/frame-keys';
import { TERMINAL_PROTOCOL_VERSION, TerminalPaneMessage, type TerminalPageMessage } from '../contracts';
import { isForBrowser } from '../shared/isForBrowser';
import { TerminalView } from './TerminalView';

const parentOrigin = new URLSearchParams(location.search).get('parentOrigin') ?? '';
const tellPane = (message: TerminalPageMessage) => window.parent.postMessage(message, parentOrigin);
const ready = () => tellPane({ type: 'terminal:ready', protocolVersion: TERMINAL_PROTOCOL_VERSION });
const openFile = (address: string) =>
  tellPane({ type: 'terminal:open-file', protocolVersion: TERMINAL_PROTOCOL_VERSION, address });

let view: TerminalView | undefined;

window.addEventListener('message', ({ source, origin, data, ports }: MessageEvent<unknown>) => {
  if (source !== window.parent || origin !== parentOrigin) return;
  const message = TerminalPaneMessage.safeParse(data).data;
  if (message?.type === 'terminal:ping') ready();
  else if (message?.type === 'terminal:clear') view?.clear();
  else if (message?.type === 'terminal:type') view?.press(message.pressed);
  else if (message?.type === 'terminal:paste') view?.paste(message.text);
  else if (message?.type === 'terminal:connect' && ports[0]) {
    view?.dispose();
    view = new TerminalView(ports[0], message.theme, openFile);
  }
});
const mayWait = (event: KeyboardEvent) => !isForBrowser(event);
const press = (event: KeyboardEvent) => view?.press(copyKey(event));
keepKeysInOrder(parentOrigin, '#terminal', mayWait, press, (text) => view?.paste(text));
// Who gives the frame the keyboard means the terminal in it.
window.addEventListener('focus', () => view?.focus());
