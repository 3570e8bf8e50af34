import { embeddedHostOrigin, embeddedHostUrl } from '@vorn/addresses';
import { messageOf } from '@vorn/kernel';
import { useDomainObject, useDomainState, useSdk } from '@vorn/kernel/react';
import { themeObject } from '@vorn/plugin-shell/contracts';
import type { PaneProps } from '@vorn/plugin-work-sessions/contracts';
import {
  copyKey,
  Empty,
  EmptyDescription,
  EmptyHeader,
  EmptyIcon,
  EmptyTitle,
  isTyped,
  type PassKey,
  type PassPaste,
  placeOf,
  useKeyboardOnItsWay,
} from '@vorn/ui';
import { CircleAlert, SquareTerminal } from 'lucide-react';
import { type ComponentType, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import {
  TERMINAL_EMBEDDED_HOST,
  TERMINAL_PROTOCOL_VERSION,
  TERMINAL_SESSION_PORT,
  type TerminalConnectArgs,
  TerminalPageMessage,
  type TerminalPaneMessage,
  terminalSessionId,
  terminalsObject,
} from '../contracts';
import { openFileLink } from './openFileLink';
import { TERMINAL_FRAME_ID } from './terminalFocus';
import { isForBrowser } from '../shared/isForBrowser';
import { terminalThemeTokens } from './terminalThemeTokens';

const PAGE_ORIGIN = embeddedHostOrigin(TERMINAL_EMBEDDED_HOST);
const pageUrl = () =>
  embeddedHostUrl(TERMINAL_EMBEDDED_HOST, `/index.html?parentOrigin=${encodeURIComponent(location.origin)}`);

/** Shows the terminal page in a frame and hands it the port to its shell. */
export function TerminalPane(props: PaneProps) {
  const terminals = useDomainObject(terminalsObject);
  const [error, setError] = useState<string>();
  if (!terminals) {
    return (
      <TerminalStateNotice
        icon={SquareTerminal}
        title="Terminals aren't available here"
        description="Terminals run in the desktop app."
      />
    );
  }
  if (error) {
    return (
      <TerminalStateNotice icon={CircleAlert} title="Could not connect to the terminal" description={error} isError />
    );
  }
  return <TerminalFrame {...props} onError={setError} />;
}

interface TerminalFrameProps extends PaneProps {
  onError(message: string): void;
}

function TerminalFrame({ workSessionId, pane, workspaceId, directory, keyboardRef, onError }: TerminalFrameProps) {
  const sdk = useSdk();
  const theme = useDomainState(themeObject, (state) => state) ?? documentTheme();
  const sessionId = terminalSessionId(pane, workSessionId);
  const area = useRef<HTMLDivElement>(null);
  const frame = useRef<HTMLIFrameElement>(null);
  const takeKeyboard = useKeyboardOnItsWay(area, frame, passKey, passPaste);
  // A page takes its colours once, so another theme gets a new one.
  const frameKey = JSON.stringify([sessionId, pane.id, theme.mode, theme.terminal]);
  /** How often the frame of this key has loaded, and the terminal that was shown before. */
  const loads = useRef({ frameKey: '', count: 0 });
  const shown = useRef<string>(undefined);

  const connect = useCallback(
    (page: Window) => {
      const terminal = JSON.stringify([sessionId, pane.id]);
      const isOnlyNewTheme = shown.current === terminal && loads.current.count === 1;
      const args: TerminalConnectArgs = {
        protocolVersion: TERMINAL_PROTOCOL_VERSION,
        sessionId,
        terminalId: pane.id,
        // Named again, the folder could restart the shell.
        ...(workspaceId !== null && directory && !isOnlyNewTheme && { cwd: directory }),
        cols: 120,
        rows: 30,
        initialLabel: `Terminal ${pane.ordinal}`,
      };
      let port: MessagePort | undefined;
      try {
        port = sdk.ports.open(TERMINAL_SESSION_PORT, args);
        const message: TerminalPaneMessage = {
          type: 'terminal:connect',
          protocolVersion: TERMINAL_PROTOCOL_VERSION,
          theme: terminalThemeTokens(theme, area.current),
        };
        page.postMessage(message, PAGE_ORIGIN, [port]);
        shown.current = terminal;
        // Not before the page can take what is typed.
        if (frame.current) frame.current.inert = false;
        keyboardRef({ focus: takeKeyboard });
      } catch (error) {
        port?.close();
        onError(messageOf(error, 'Could not open the terminal.'));
      }
    },
    [sdk, sessionId, pane.id, pane.ordinal, workspaceId, directory, theme, keyboardRef, takeKeyboard, onError],
  );

  const connectLatest = useRef(connect);
  useLayoutEffect(() => {
    connectLatest.current = connect;
  }, [connect]);

  /** The loaded document that still has no port. */
  const unconnected = useRef(false);
  const greetPage = () => {
    const ping: TerminalPaneMessage = { type: 'terminal:ping', protocolVersion: TERMINAL_PROTOCOL_VERSION };
    frame.current?.contentWindow?.postMessage(ping, PAGE_ORIGIN);
  };
  const onLoad = () => {
    const isSameFrame = loads.current.frameKey === frameKey;
    loads.current = { frameKey, count: isSameFrame ? loads.current.count + 1 : 1 };
    unconnected.current = true;
    greetPage();
  };

  useEffect(() => {
    // A terminal that was hidden for a while still has its page.
    if (loads.current.frameKey === frameKey && !unconnected.current) keyboardRef({ focus: takeKeyboard });
    return () => keyboardRef(null);
  }, [keyboardRef, takeKeyboard, frameKey]);

  useEffect(() => {
    const listen = ({ source, origin, data }: MessageEvent<unknown>) => {
      const page = frame.current?.contentWindow;
      if (!page || source !== page || origin !== PAGE_ORIGIN) return;
      const message = TerminalPageMessage.safeParse(data).data;
      if (message?.type === 'terminal:open-file') void openFileLink(sdk, workSessionId, message.address);
      if (message?.type !== 'terminal:ready' || !unconnected.current) return;
      unconnected.current = false;
      connectLatest.current(page);
    };
    window.addEventListener('message', listen);
    // Nobody heard the answer of a page that loaded while its pane was hidden.
    if (unconnected.current) greetPage();
    return () => window.removeEventListener('message', listen);
  }, [sdk, workSessionId]);

  useEffect(() => {
    // F10 and others would open the application menu, or run what stands there, while the window passes the keys on.
    const keepFromMenu = (event: KeyboardEvent) => {
      if (!area.current?.contains(placeOf(event) as Node) || isTyped(event) || isForBrowser(event)) return;
      event.preventDefault();
    };
    const stop = new AbortController();
    // Not at the pane: while the keyboard goes over to the frame, only the body hears them.
    const early = { capture: true, signal: stop.signal };
    document.addEventListener('keydown', keepFromMenu, early);
    return () => stop.abort();
  }, []);

  return (
    <div ref={area} id="terminal-view" className="size-full bg-background outline-none">
      <iframe
        key={frameKey}
        ref={frame}
        id={TERMINAL_FRAME_ID}
        title="Terminal"
        data-edits-text
        // Until it is connected. A click before that goes to the pane, which keeps what is typed then.
        inert
        src={pageUrl()}
        allow="clipboard-read; clipboard-write"
        // The pane shines through until the page has its colours. Two different schemes would make that white.
        className="block size-full border-0 scheme-normal"
        onLoad={onLoad}
      />
    </div>
  );
}

const passKey: PassKey = (event, page) => {
  if (isForBrowser(event)) return false;
  const message = { type: 'terminal:type', protocolVersion: TERMINAL_PROTOCOL_VERSION } as const;
  page.postMessage({ ...message, pressed: copyKey(event) } satisfies TerminalPaneMessage, PAGE_ORIGIN);
  return true;
};

const passPaste: PassPaste = (text, page) => {
  const message = { type: 'terminal:paste', protocolVersion: TERMINAL_PROTOCOL_VERSION, text } as const;
  page.postMessage(message satisfies TerminalPaneMessage, PAGE_ORIGIN);
};

const documentTheme = () => ({
  mode: document.documentElement.dataset.theme === 'dark' ? ('dark' as const) : ('light' as const),
  terminal: undefined,
});

interface TerminalStateNoticeProps {
  icon: ComponentType;
  title: string;
  description: string;
  isError?: boolean;
}

function TerminalStateNotice({ icon: Icon, title, description, isError }: TerminalStateNoticeProps) {
  return (
    <Empty role={isError ? 'alert' : undefined}>
      <EmptyHeader>
        <EmptyIcon>
          <Icon />
        </EmptyIcon>
        <EmptyTitle>{title}</EmptyTitle>
        <EmptyDescription>{description}</EmptyDescription>
      </EmptyHeader>
    </Empty>
  );
}
