import { embeddedHostUrl } from '@vorn/addresses';
import { isRecord } from '@vorn/kernel';
import { clampFrameHeight, HTML_PAGE_FRAME_PATH, MAX_FRAME_HEIGHT, PAGE_FRAME_HOST } from '@vorn/plugin-chat/contracts';
import { interfaceFontRule } from '@vorn/ui/media';
import { useEffect, useState } from 'react';
import { buildHtmlPageDocument } from './buildHtmlPageDocument';
import { LEFT_MESSAGE, LINK_MESSAGE, PLACE_MESSAGE, SIZE_MESSAGE, THEME_MESSAGE } from './pageBridge';
import { readPageTheme, usePageTheme } from './pageTheme';
import { useLinkRequests } from './useLinkRequests';
import { useServedFrame } from './useServedFrame';

const FRAME_URL = embeddedHostUrl(PAGE_FRAME_HOST, HTML_PAGE_FRAME_PATH);
const HEIGHT_AT_FIRST = 320;
const MOST_HEIGHTS = 500;
/** Left above the place to which a link leads. */
const PLACE_MARGIN = 24;

/** The pages' heights by their key: one that comes back into view has its height at once. */
const knownHeights = new Map<string, number>();

function rememberHeight(key: string, height: number): void {
  knownHeights.delete(key);
  knownHeights.set(key, height);
  const [oldest] = knownHeights.keys();
  if (knownHeights.size > MOST_HEIGHTS && oldest !== undefined) knownHeights.delete(oldest);
}

/** A page that is as high as its content can't scroll: the chat does, for a link that somebody has just clicked. */
function showPlace(frame: HTMLIFrameElement | null, top: unknown): void {
  const viewport = frame?.closest('[data-slot=aui_thread-viewport]');
  if (!frame || !viewport || typeof top !== 'number' || !Number.isFinite(top)) return;
  if (!navigator.userActivation.isActive) return;
  const place = Math.max(0, Math.min(top, frame.offsetHeight));
  const distance = frame.getBoundingClientRect().top + place - viewport.getBoundingClientRect().top;
  viewport.scrollBy({ top: distance - PLACE_MARGIN, behavior: 'instant' });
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
  const theme = usePageTheme();
  const askForLink = useLinkRequests();
  const [height, setHeight] = useState(() => knownHeights.get(heightCacheKey ?? '') ?? HEIGHT_AT_FIRST);

  /** A frame of another scheme than its document is white, and the document that waits for the page has none. */
  const [isWaiting, setWaiting] = useState(true);

  const { frame, hasFailed, setFailed } = useServedFrame({
    async documentOf() {
      const fontFace = await interfaceFontRule();
      // The theme may have changed since.
      return buildHtmlPageDocument(html, readPageTheme(), { fontFace });
    },
    onMessage({ method, params }) {
      if (!isRecord(params)) return;
      if (method === LEFT_MESSAGE) setFailed(true);
      if (method === LINK_MESSAGE) askForLink(params['url']);
      if (method === PLACE_MESSAGE && fit === 'content') showPlace(frame.current, params['top']);
      if (method !== SIZE_MESSAGE) return;
      setWaiting(false);
      const { height: reported } = params;
      if (typeof reported !== 'number' || !Number.isFinite(reported) || reported <= 0) return;
      setHeight(reported);
      if (heightCacheKey !== undefined) rememberHeight(heightCacheKey, reported);
    },
  });

  useEffect(() => {
    const { appearance, variables } = theme;
    const params = { theme: appearance, styles: { variables } };
    frame.current?.contentWindow?.postMessage({ jsonrpc: '2.0', method: THEME_MESSAGE, params }, '*');
  }, [frame, theme]);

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
        colorScheme: isWaiting ? 'normal' : theme.appearance,
        height: fit === 'fill' ? '100%' : Math.min(clampFrameHeight(height), maxHeight),
      }}
    />
  );
}
