import { embeddedHostUrl } from '@vorn/addresses';
import { isRecord } from '@vorn/kernel';
import {
  clampFrameHeight,
  FRAME_HTML_MESSAGE,
  FRAME_READY_MESSAGE,
  HTML_PAGE_FRAME_PATH,
  MAX_FRAME_HEIGHT,
  PAGE_FRAME_HOST,
} from '@vorn/plugin-chat/contracts';
import { interfaceFontRule } from '@vorn/ui/media';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { buildHtmlPageDocument } from './buildHtmlPageDocument';
import { LEFT_MESSAGE, LINK_MESSAGE, SIZE_MESSAGE, THEME_MESSAGE } from './pageBridge';
import { usePageTheme } from './pageTheme';
import { useLinkRequests } from './useLinkRequests';

const FRAME_URL = embeddedHostUrl(PAGE_FRAME_HOST, HTML_PAGE_FRAME_PATH);
const READY_LIMIT_MS = 10_000;
const HEIGHT_AT_FIRST = 320;
const MOST_HEIGHTS = 500;

/** The pages' heights by their key: one that comes back into view has its height at once. */
const knownHeights = new Map<string, number>();

function rememberHeight(key: string, height: number): void {
  knownHeights.delete(key);
  knownHeights.set(key, height);
  const [oldest] = knownHeights.keys();
  if (knownHeights.size > MOST_HEIGHTS && oldest !== undefined) knownHeights.delete(oldest);
}

interface HtmlPageFrameProps {
  html: string;
  title: string;
  /** As high as the page, or as its container. */
  fit: 'content' | 'fill';
  maxHeight?: number | undefined;
  /** Under which the page's height is remembered. */
  heightCacheKey?: string;
}

/** A page of the agent. It runs in a frame that reaches neither the program nor the network. */
export const HtmlPageFrame = (props: HtmlPageFrameProps) => (
  // A frame takes one document and keeps it.
  <PageFrame key={props.html} {...props} />
);

function PageFrame({ html, title, fit, maxHeight = MAX_FRAME_HEIGHT, heightCacheKey }: HtmlPageFrameProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  const servedWindow = useRef<Window>(undefined);
  const theme = usePageTheme();
  const askForLink = useLinkRequests();
  const [hasFailed, setFailed] = useState(false);
  const [height, setHeight] = useState(() => knownHeights.get(heightCacheKey ?? '') ?? HEIGHT_AT_FIRST);

  const onMessage = useEffectEvent(({ source, data }: MessageEvent<unknown>) => {
    const page = frame.current?.contentWindow;
    if (!page || source !== page || !isRecord(data)) return;
    if (data['type'] === FRAME_READY_MESSAGE && servedWindow.current !== page) {
      servedWindow.current = page;
      void interfaceFontRule().then((fontFace) => {
        page.postMessage({ type: FRAME_HTML_MESSAGE, html: buildHtmlPageDocument(html, theme, { fontFace }) }, '*');
      });
    }
    const { jsonrpc, method, params } = data;
    if (jsonrpc !== '2.0' || !isRecord(params)) return;
    if (method === LEFT_MESSAGE) setFailed(true);
    if (method === LINK_MESSAGE) askForLink(params['url']);
    if (method !== SIZE_MESSAGE) return;
    const { height: reported } = params;
    if (typeof reported !== 'number' || !Number.isFinite(reported) || reported <= 0) return;
    setHeight(reported);
    if (heightCacheKey !== undefined) rememberHeight(heightCacheKey, reported);
  });
  useEffect(() => {
    const listener = (event: MessageEvent<unknown>) => onMessage(event);
    addEventListener('message', listener);
    const timer = setTimeout(() => setFailed(servedWindow.current === undefined), READY_LIMIT_MS);
    return () => {
      removeEventListener('message', listener);
      clearTimeout(timer);
    };
  }, []);

  useEffect(() => {
    const { appearance, variables } = theme;
    const params = { theme: appearance, styles: { variables } };
    frame.current?.contentWindow?.postMessage({ jsonrpc: '2.0', method: THEME_MESSAGE, params }, '*');
  }, [theme]);

  if (hasFailed) return <p className="text-sm text-muted-foreground">This page failed to load.</p>;
  return (
    <iframe
      ref={frame}
      src={FRAME_URL}
      title={title}
      sandbox="allow-scripts"
      // Who types elsewhere goes on there, whatever the page wants.
      allow="focus-without-user-activation 'none'"
      referrerPolicy="no-referrer"
      className="block w-full border-0 bg-transparent"
      style={{
        colorScheme: theme.appearance,
        height: fit === 'fill' ? '100%' : Math.min(clampFrameHeight(height), maxHeight),
      }}
    />
  );
}
