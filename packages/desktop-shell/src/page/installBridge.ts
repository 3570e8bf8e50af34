/*
 * Connects the page to the main process over web sockets and offers that as `window.desktopShell`.
 * Requests and messages share one socket: `ask` gives each request an id, and the answer with that
 * id settles its promise. Each port gets a socket of its own. Drops and file choices are held back
 * in the capture phase, their paths are asked for over the shared socket, and equal events are
 * then dispatched for the page. What is sent while a socket is still connecting waits in a queue.
 */
import type { Codec } from '../bridge/createCodec';
import type { PageMessage, ShellMessage } from '../bridge/messages';
import type { BridgePageOptions } from '../scripts/reports';
import type { PageBridge } from './PageBridge';

/** Gives the page in a window's main frame its `desktopShell`, before any script of its own runs. */
export function installBridge(createCodec: () => Codec, options: BridgePageOptions): void {
  if (window.top !== window || location.origin !== options.origin) return;
  const codec = createCodec();
  const addressOf = (path: string) => `ws://${location.host}${path}?token=${options.token}`;

  // --- requests and messages, in order -------------------------------------------------------------------------------

  const waiting = new Map<number, { resolve: (value: unknown) => void; reject: (error: Error) => void }>();
  const listeners = new Set<(channel: string, payload: unknown) => void>();
  // Messages that arrive before the first listener are kept here; the first `onMessage` replays
  // them to its listener and ends the keeping, so later listeners get only what is new.
  let early: [channel: string, payload: unknown][] | undefined = [];
  let lastId = 0;

  const socket = new WebSocket(addressOf(options.bridgePath));
  const unsent: ReturnType<Codec['encode']>[] = [];
  socket.binaryType = 'arraybuffer';
  socket.onopen = () => unsent.splice(0).forEach((message) => socket.send(message));
  socket.onclose = () => {
    for (const { reject } of waiting.values()) reject(new Error('The main process has ended.'));
    waiting.clear();
    // The browser ends with the main process. A page that is still there has only lost its connection, and begins anew.
    setTimeout(() => location.reload(), 1000);
  };
  socket.onmessage = ({ data }) => {
    const [kind, first, second] = codec.decode(data as string | ArrayBuffer) as ShellMessage;
    if (kind === 'message') {
      if (early) early.push([first, second]);
      else for (const listener of Array.from(listeners)) listener(first, second);
      return;
    }
    const caller = waiting.get(first);
    waiting.delete(first);
    if (kind === 'answer') caller?.resolve(second);
    else caller?.reject(new Error(second));
  };

  const say = (message: PageMessage) => {
    const encoded = codec.encode(message);
    // `send` throws while the socket is connecting, so `onopen` sends these in their order.
    if (socket.readyState === WebSocket.CONNECTING) unsent.push(encoded);
    else socket.send(encoded);
  };
  const ask = (messageOf: (id: number) => PageMessage) =>
    new Promise<unknown>((resolve, reject) => {
      // After the close event nothing would settle a new entry in `waiting`, so the request fails
      // at once.
      if (socket.readyState > WebSocket.OPEN) return reject(new Error('The main process has ended.'));
      const id = ++lastId;
      // If encoding throws, the promise rejects and no entry is left in `waiting`. The answer
      // cannot come before the entry is set, as socket events run only after this code.
      say(messageOf(id));
      waiting.set(id, { resolve, reject });
    });

  // --- ports: a socket for each --------------------------------------------------------------------------------------

  const openPort: PageBridge['openPort'] = (channel, payload, port) => {
    const portSocket = new WebSocket(addressOf(options.portPath));
    // The channel and payload go first, ahead of whatever the port posts while the socket
    // connects.
    const unsentMessages = [codec.encode([channel, payload])];
    let isPortClosed = false;
    portSocket.binaryType = 'arraybuffer';
    portSocket.onopen = () => {
      unsentMessages.splice(0).forEach((message) => portSocket.send(message));
      // The port closed while the socket was connecting; now that its messages are handed over,
      // the close can follow.
      if (isPortClosed) portSocket.close();
    };
    portSocket.onmessage = ({ data }) => {
      const buffers: ArrayBuffer[] = [];
      port.postMessage(codec.decode(data as string | ArrayBuffer, buffers), buffers);
    };
    portSocket.onclose = () => port.close();
    port.addEventListener('message', (event) => {
      const message = codec.encode((event as MessageEvent).data);
      if (portSocket.readyState === WebSocket.CONNECTING) unsentMessages.push(message);
      else portSocket.send(message);
    });
    port.addEventListener('close', () => {
      isPortClosed = true;
      // Closing earlier would lose what was posted before.
      if (portSocket.readyState !== WebSocket.CONNECTING) portSocket.close();
    });
    // Listeners added with `addEventListener` get no messages until the port is started.
    port.start();
  };

  // --- files: the page gets a drop or a choice once the paths are known ----------------------------------------------

  const paths = new WeakMap<File, string>();
  const entries = new WeakMap<File, FileSystemEntry>();
  // Events dispatched by `release` pass the same capture listeners again; being in this set lets
  // them through instead of being held once more.
  const released = new WeakSet<Event>();
  const release = (target: EventTarget, event: Event) => {
    released.add(event);
    target.dispatchEvent(event);
  };
  const learnPaths = async (files: readonly File[]) => {
    // Paths are matched to files by position. If the request fails the list is empty, the event is
    // still released, and `pathOfFile` answers null.
    const found = (await ask((id) => ['file-paths', id]).catch(() => [])) as string[];
    files.forEach((file, index) => {
      const path = found[index];
      if (path) paths.set(file, path);
    });
  };
  const holdDrop = async (event: DragEvent) => {
    const given = event.dataTransfer;
    if (released.has(event) || !given || given.files.length === 0) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    // The event's own transfer is empty as soon as its listeners have run.
    const transfer = new DataTransfer();
    for (const item of Array.from(given.items)) {
      const [file, entry] = [item.getAsFile(), item.webkitGetAsEntry()];
      if (!file) continue;
      transfer.items.add(file);
      if (entry) entries.set(file, entry);
    }
    for (const type of given.types) if (type !== 'Files') transfer.setData(type, given.getData(type));
    // The target is read before the wait: `composedPath` is empty once dispatch has ended.
    const target = event.composedPath()[0] ?? document;
    const { clientX, clientY, screenX, screenY, ctrlKey, altKey, shiftKey, metaKey } = event;
    const place = { clientX, clientY, screenX, screenY, ctrlKey, altKey, shiftKey, metaKey };
    await learnPaths(Array.from(transfer.files));
    const behaviour = { bubbles: true, cancelable: true, composed: true };
    release(target, new DragEvent('drop', { ...place, ...behaviour, dataTransfer: transfer }));
  };
  const holdChoice = async (event: Event) => {
    const input = event.composedPath()[0];
    if (released.has(event) || !(input instanceof HTMLInputElement) || input.type !== 'file') return;
    event.stopImmediatePropagation();
    // `input` comes first, `change` right after it.
    if (event.type === 'input') return;
    await learnPaths(Array.from(input.files ?? []));
    // The input keeps its files meanwhile, so both events can be made anew, in the browser's
    // order.
    for (const type of ['input', 'change']) release(input, new Event(type, { bubbles: true, composed: true }));
  };
  // In a transfer that a script has made, a folder looks like a file.
  const entryOf = Object.getOwnPropertyDescriptor(DataTransferItem.prototype, 'webkitGetAsEntry')?.value as () => null;
  // Answers the entry remembered from the real drop, and asks the browser's own method for any
  // other item.
  DataTransferItem.prototype.webkitGetAsEntry = function (this: DataTransferItem) {
    const file = this.getAsFile();
    return (file && entries.get(file)) ?? entryOf.call(this);
  };
  // In the capture phase on the window these run before listeners on the page's elements.
  addEventListener('drop', (event) => void holdDrop(event), true);
  addEventListener('input', (event) => void holdChoice(event), true);
  addEventListener('change', (event) => void holdChoice(event), true);

  const bridge: PageBridge = {
    arguments: options.arguments,
    operatingSystem: options.operatingSystem,
    keepsFirstKeys: options.keepsFirstKeys,
    request: (channel, payload) => ask((id) => ['request', id, channel, payload]),
    send: (channel, payload) => say(['send', channel, payload]),
    onMessage(listener) {
      listeners.add(listener);
      const missed = early ?? [];
      early = undefined;
      for (const message of missed) listener(...message);
      return () => listeners.delete(listener);
    },
    onChord(listener) {
      const onPress = (event: Event) => {
        event.preventDefault();
        listener((event as CustomEvent<string>).detail);
      };
      addEventListener('desktopshellchord', onPress);
      return () => removeEventListener('desktopshellchord', onPress);
    },
    openPort,
    pathOfFile: (file) => paths.get(file) ?? null,
  };
  // Neither writable nor configurable, so page scripts cannot replace or delete it.
  Object.defineProperty(window, 'desktopShell', { value: Object.freeze(bridge), enumerable: true });
  // For the page that was there before its bridge.
  dispatchEvent(new Event('desktopshell'));
}
