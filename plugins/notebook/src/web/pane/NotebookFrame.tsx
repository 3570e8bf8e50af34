/*
 * Embeds the notebook page in an iframe and talks to it by window messages. The page announces
 * itself as ready, and the answer hands it a newly opened port to the main process. Theme, keys
 * and pasted text travel as messages of their own, while the page's editable and problem messages
 * take the loading screen away. Two refs outlive the effect's runs and record whether the page got
 * a port and whether the pane was hidden, which decides if the page is kept or loaded again.
 */
import { embeddedHostUrl } from '@vorn/addresses';
import { pressedKey } from '@vorn/kernel/keys';
import { useDomainState, useSdk } from '@vorn/kernel/react';
import { themeObject } from '@vorn/plugin-shell/contracts';
import type { PaneProps } from '@vorn/plugin-work-sessions/contracts';
import {
  copyKey,
  LoadingBars,
  type PassKey,
  type PassPaste,
  SkeletonBlock,
  SkeletonText,
  useKeyboardOnItsWay,
} from '@vorn/ui';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import {
  NOTEBOOK_EDITABLE_MESSAGE,
  NOTEBOOK_EMBEDDED_HOST,
  NOTEBOOK_FRAME_PROTOCOL_VERSION,
  NOTEBOOK_HOST_PORT,
  NOTEBOOK_PAGE_PARAMETERS,
  NOTEBOOK_PASTE_MESSAGE,
  NOTEBOOK_PROBLEM_MESSAGE,
  NOTEBOOK_THEME_READY_MESSAGE,
  NOTEBOOK_TYPE_MESSAGE,
  type NotebookConnectMessage,
  type NotebookHostConnection,
  notebookPanePath,
  type NotebookPasteMessage,
  NotebookReadyMessage,
  type NotebookThemeMessage,
  type NotebookTypeMessage,
  OUTPUT_DOCUMENT_PATH,
  RAIL_CAPABILITY,
} from '../../contracts';
import { PAGE_ORIGIN } from './pageOrigin';
import { notebookTheme } from './notebookThemeTokens';

/**
 * `URLSearchParams` encodes each value, so an id with special characters stays one parameter:
 * `a&b` is written as `a%26b`.
 */
function notebookPageUrl(notebookId: string, mode: NotebookThemeMessage['mode']): string {
  const parameters = new URLSearchParams({
    [NOTEBOOK_PAGE_PARAMETERS.notebookId]: notebookId,
    [NOTEBOOK_PAGE_PARAMETERS.host]: 'electron',
    [NOTEBOOK_PAGE_PARAMETERS.parentOrigin]: location.origin,
    [NOTEBOOK_PAGE_PARAMETERS.mode]: mode,
  });
  return embeddedHostUrl(NOTEBOOK_EMBEDDED_HOST, `/?${parameters}`);
}

const CLIPBOARD_KEYS = ['KeyC', 'KeyV', 'KeyX'];

/**
 * Ctrl or Cmd with C, V or X gives false and posts nothing, because a posted copy of a key press
 * cannot set off the browser's own clipboard action. Other keys are posted and give true: Ctrl+V
 * is held back, a plain V goes through.
 */
const passKey: PassKey = (event, page) => {
  if ((event.ctrlKey || event.metaKey) && CLIPBOARD_KEYS.includes(pressedKey(event))) return false;
  const message: NotebookTypeMessage = { type: NOTEBOOK_TYPE_MESSAGE, ...copyKey(event) };
  page.postMessage(message, PAGE_ORIGIN);
  return true;
};

const passPaste: PassPaste = (text, page) => {
  const message: NotebookPasteMessage = { type: NOTEBOOK_PASTE_MESSAGE, text };
  // The target origin makes the browser drop the text if the frame shows a page of another origin
  // by then.
  page.postMessage(message, PAGE_ORIGIN);
};

/** Stands over the page until that has something to show. */
const NotebookLoading = () => (
  <div className="absolute inset-0 overflow-clip bg-background">
    <LoadingBars label="Opening notebook" data-qa-id="notebook-page-loading">
      <div className="flex h-9 items-center border-b border-border-subtle px-3 text-xs">
        <SkeletonText className="w-32" />
      </div>
      {[1, 2, 3].map((cell) => (
        <SkeletonBlock key={cell} className="mr-4 ml-15 h-16 max-w-241 rounded-lg" />
      ))}
    </LoadingBars>
  </div>
);

interface NotebookFrameProps extends Pick<PaneProps, 'workSessionId' | 'pane' | 'directory' | 'keyboardRef'> {
  notebookId: string;
  mode: NotebookThemeMessage['mode'];
}

/** The notebook page, which gets a port to the main process each time that it has none. */
export function NotebookFrame({ workSessionId, pane, directory, keyboardRef, notebookId, mode }: NotebookFrameProps) {
  const sdk = useSdk();
  const frame = useRef<HTMLIFrameElement>(null);
  const place = useRef<HTMLDivElement>(null);
  const takeKeyboard = useKeyboardOnItsWay(place, frame, passKey, passPaste);
  // A page keeps its address when the window changes its mode.
  const [firstMode] = useState(mode);
  // Set when a port has been handed over and not reset afterwards. It is a ref because the effect
  // and its cleanup read it, and a change needs no render.
  const hasPort = useRef(false);
  const wasHidden = useRef(false);
  const [isLoading, setLoading] = useState(true);

  // As an effect event it reads the pane and directory of the latest render, without the message
  // listener having to be attached again when they change.
  const connect = useEffectEvent((page: Window, { capabilities }: NotebookReadyMessage) => {
    const notebookPath = notebookPanePath(pane);
    const connection: NotebookHostConnection = {
      notebookId,
      workSessionId,
      title: pane.title || 'Notebook',
      ...(notebookPath && { notebookPath }),
      ...(directory && { workingDirectory: directory }),
    };
    // Spreading `false` adds no key, so a page that does not list the rail among its capabilities
    // gets no `presentation` at all.
    const message: NotebookConnectMessage = {
      type: 'nteract:electron-host-connect',
      bootstrap: {
        protocolVersion: NOTEBOOK_FRAME_PROTOCOL_VERSION,
        outputDocumentUrl: PAGE_ORIGIN + OUTPUT_DOCUMENT_PATH,
        ...(capabilities.includes(RAIL_CAPABILITY) && {
          presentation: { rail: { visible: true, side: 'right', initialCollapsed: true } },
        }),
      },
    };
    // Each ready message gets a new port, since a port that was transferred once cannot be sent
    // again to a page that has reloaded.
    const port = sdk.ports.open(NOTEBOOK_HOST_PORT, connection);
    try {
      page.postMessage(message, PAGE_ORIGIN, [port]);
      hasPort.current = true;
    } catch (error) {
      // The page did not get the port, so it is still this side's to close.
      port.close();
      throw error;
    }
  });

  const sendTheme = useEffectEvent(() =>
    frame.current?.contentWindow?.postMessage(notebookTheme(mode, frame.current.parentElement), PAGE_ORIGIN),
  );
  // Both ids are joined into one string, which compares by value. The effect below does not read
  // it; it only runs again when either id changes.
  const colors = useDomainState(themeObject, ({ themeId, accentId }) => `${themeId} ${accentId}`);
  useEffect(() => sendTheme(), [mode, colors]);

  useEffect(() => {
    const listen = ({ source, origin, data }: MessageEvent) => {
      const page = frame.current?.contentWindow;
      // Any window can post to this one. The source rules out other frames, and the origin rules
      // out a different site loaded in this frame.
      if (!page || source !== page || origin !== PAGE_ORIGIN) return;
      if (data?.type === NOTEBOOK_THEME_READY_MESSAGE) sendTheme();
      if ([NOTEBOOK_EDITABLE_MESSAGE, NOTEBOOK_PROBLEM_MESSAGE].includes(data?.type)) setLoading(false);
      // Not before there is something to write in.
      if (data?.type === NOTEBOOK_EDITABLE_MESSAGE) keyboardRef({ focus: takeKeyboard });
      // `safeParse` does not throw on other messages but leaves `data` undefined, so the types
      // handled above simply pass by here.
      const ready = NotebookReadyMessage.safeParse(data).data;
      if (ready) connect(page, ready);
    };
    window.addEventListener('message', listen);
    // A pane that is hidden for a while hears nothing of its page. One that asked in vain begins anew.
    if (hasPort.current) keyboardRef({ focus: takeKeyboard });
    else if (wasHidden.current && frame.current) frame.current.src = notebookPageUrl(notebookId, firstMode);
    // Sizes are no part of the theme.
    const looks = new MutationObserver(() => sendTheme());
    looks.observe(document.documentElement, { attributeFilter: ['style'] });
    // React runs this on unmount and also when an `Activity` hides the pane. In the latter case
    // state, refs and the iframe element stay, and the next run of the effect builds on them.
    return () => {
      window.removeEventListener('message', listen);
      looks.disconnect();
      keyboardRef(null);
      wasHidden.current = true;
      // Nobody hears now that the page has something to show.
      if (hasPort.current) setLoading(false);
    };
  }, [keyboardRef, takeKeyboard, notebookId, firstMode]);

  return (
    <div ref={place} className="relative size-full outline-none">
      {isLoading && <NotebookLoading />}
      <iframe
        ref={frame}
        data-qa-id="notebook-frame"
        title="nteract notebook"
        data-edits-text
        src={notebookPageUrl(notebookId, firstMode)}
        allow="clipboard-read; clipboard-write; fullscreen"
        className="block size-full border-0"
      />
    </div>
  );
}
