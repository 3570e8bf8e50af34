import { isRecord } from '@vorn/kernel';
import { FRAME_HTML_MESSAGE, FRAME_READY_MESSAGE } from '@vorn/plugin-chat/contracts';
import { useCallback, useEffect, useEffectEvent, useReducer, useRef, useState } from 'react';
import { guardKeyboard } from './guardKeyboard';

const READY_LIMIT_MS = 10_000;

interface ServedFrame {
  /** Makes the document for a frame that is ready for it. */
  documentOf: () => string | Promise<string>;
  /** Hears what the document says in the form of JSON-RPC 2.0. */
  onMessage: (message: Record<string, unknown>) => void;
}

/** Gives a frame its document, and hears it. Without a sign of the frame it has failed. */
export function useServedFrame({ documentOf, onMessage }: ServedFrame) {
  const frame = useRef<HTMLIFrameElement>(null);
  const servedWindow = useRef<Window>(undefined);
  const [hasFailed, setFailed] = useState(false);
  const [crashes, countCrash] = useReducer((count: number) => count + 1, 0);

  const serve = async (page: Window) => {
    page.postMessage({ type: FRAME_HTML_MESSAGE, html: await documentOf() }, '*');
  };
  const hear = useEffectEvent(({ source, data }: MessageEvent<unknown>) => {
    const page = frame.current?.contentWindow;
    if (!page || source !== page || !isRecord(data)) return;
    if (data.type === FRAME_READY_MESSAGE && servedWindow.current !== page) {
      servedWindow.current = page;
      void serve(page);
    }
    if (data.jsonrpc === '2.0') onMessage(data);
  });
  useEffect(() => {
    const listener = (event: MessageEvent<unknown>) => hear(event);
    addEventListener('message', listener);
    const timer = setTimeout(() => setFailed(servedWindow.current === undefined), READY_LIMIT_MS);
    return () => {
      removeEventListener('message', listener);
      clearTimeout(timer);
    };
  }, [crashes]);

  // The frame's process has ended. The shell says so once the frame shows, and then mostly loads it anew.
  const beginAnew = useCallback(() => {
    servedWindow.current = undefined;
    countCrash();
  }, []);
  // Never taken back: a view that was hidden shows before its effects run again.
  useEffect(() => frame.current?.addEventListener('crash', beginAnew), [beginAnew]);

  useEffect(() => (frame.current ? guardKeyboard(frame.current) : undefined), []);

  return { frame, hasFailed, setFailed };
}
