import type { NotebookClient } from '@vorn/notebook-client/protocol';
import { useEffect, useRef, useState } from 'react';
import { useIsNear } from '../useCell';
import { useNotebookPage } from '../useNotebookPage';
import type { ActiveOutput } from './arrangeOutputs';
import { outputLook } from './outputLook';

/** A frame costs 30 ms, so only cells near the screen have theirs. */
const FRAME_DISTANCE = 2000;
/** Content can ask for any height. */
const MAX_HEIGHT = 20_000;

/** What the output document says. Anything could have come from the content in it. */
type FrameMessage = { type?: unknown; height?: unknown; url?: unknown } | null;

let plotScript: Promise<string | null> | undefined;

/** It has some megabytes, so it is asked for once. The package may still be installed. */
async function loadPlotScript(client: NotebookClient): Promise<string | null> {
  plotScript ??= client.request('plotScript').catch(() => null);
  const script = await plotScript;
  if (script === null) plotScript = undefined;
  return script;
}

const isSame = (one: readonly ActiveOutput[], other: readonly ActiveOutput[]) =>
  one.length === other.length &&
  one.every(({ type, text }, index) => type === other[index]!.type && text === other[index]!.text);

/** Shows content that may do anything, in a document that has no access to this one. */
export function OutputFrame({ items }: { items: readonly ActiveOutput[] }) {
  const { outputDocumentUrl, session, client } = useNotebookPage();
  const place = useRef<HTMLDivElement>(null);
  const frame = useRef<HTMLIFrameElement>(null);
  const isNear = useIsNear(place, FRAME_DISTANCE);
  const [height, setHeight] = useState(24);
  // A large plot takes a while to be sent, so that is done once, whatever else the cell puts out.
  const [content, setContent] = useState(items);
  if (!isSame(content, items)) setContent(items);

  useEffect(() => {
    const send = async () => {
      const plotScript = content.some(({ type }) => type === 'plot') ? await loadPlotScript(client) : null;
      frame.current?.contentWindow?.postMessage({ type: 'show', items: content, look: outputLook(), plotScript }, '*');
    };
    const listen = ({ source, data }: MessageEvent<FrameMessage>) => {
      if (!source || source !== frame.current?.contentWindow) return;
      if (data?.type === 'ready') void send();
      else if (data?.type === 'height' && typeof data.height === 'number' && data.height >= 0) {
        setHeight(Math.min(data.height, MAX_HEIGHT));
      } else if (data?.type === 'open' && typeof data.url === 'string') {
        // Only a click in the frame leads out of it, never a script by itself.
        const isClicked = navigator.userActivation.isActive && document.activeElement === frame.current;
        if (isClicked) session.openLink(data.url);
      }
    };
    window.addEventListener('message', listen);
    const theme = new MutationObserver(() =>
      frame.current?.contentWindow?.postMessage({ type: 'look', look: outputLook() }, '*'),
    );
    theme.observe(document.documentElement, { attributeFilter: ['style', 'data-theme'] });
    void send();
    return () => {
      window.removeEventListener('message', listen);
      theme.disconnect();
    };
  }, [content, session, client, isNear]);

  return (
    <div ref={place} style={{ height }}>
      {isNear && (
        <iframe
          ref={frame}
          title="Result"
          src={outputDocumentUrl}
          sandbox="allow-scripts"
          className="block size-full border-0"
        />
      )}
    </div>
  );
}
