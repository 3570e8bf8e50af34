/*
 * Draws an MCP app in a sandboxed iframe and talks JSON-RPC 2.0 with it. A message with an id is a
 * request: answerRequest gets its result from answer, which turns to the bridge or the link
 * prompt. One without an id can only change the height. The answer to ui/initialize is followed by
 * the call's input, and then isInitialized lets the effect send the output, again whenever it
 * changes.
 */
import { embeddedHostUrl } from '@vorn/addresses';
import { isRecord, messageOf } from '@vorn/kernel';
import { MCP_APP_FRAME_PATH, PAGE_FRAME_HOST } from '@vorn/plugin-chat/contracts';
import { useEffect, useEffectEvent, useState } from 'react';
import { LINK_MESSAGE, SIZE_MESSAGE } from '../pages/pageBridge';
import { useLinkRequests } from '../pages/useLinkRequests';
import { useServedFrame } from '../pages/useServedFrame';
import type { McpAppBridge } from './useMcpAppBridge';

const FRAME_URL = embeddedHostUrl(PAGE_FRAME_HOST, MCP_APP_FRAME_PATH);
const HEIGHT_AT_FIRST = 400;
const LOWEST = 40;
const HIGHEST = 4000;

const HOST = { name: 'Vorn Zudovuz', version: '1.0.0' };
/**
 * The same facts stand here under two sets of names, host and capabilities beside hostInfo and
 * hostCapabilities, so a change to one set belongs in the other too.
 */
const INITIALIZED = {
  protocolVersion: '0.1',
  host: HOST,
  hostInfo: HOST,
  hostContext: { displayMode: 'inline', availableDisplayModes: ['inline'] },
  capabilities: { tools: {}, resources: {}, ui: { openLink: true } },
  hostCapabilities: { openLinks: {}, serverTools: {}, serverResources: {} },
};

/** A failure that the app gets as an answer. */
class RequestError extends Error {
  /**
   * The code goes into the JSON-RPC answer as it is; answerRequest gives other errors -32603.
   */
  constructor(
    readonly code: number,
    message: string,
  ) {
    super(message);
  }
}

/**
 * What the app sends is unchecked, so a missing field or one of another type ends as -32602, the
 * code for invalid params. An empty string passes.
 */
function textIn(params: unknown, field: string, method: string): string {
  const value = isRecord(params) ? params[field] : undefined;
  if (typeof value !== 'string') throw new RequestError(-32602, `${method} requires a string '${field}'`);
  return value;
}

export interface McpAppFrameProps {
  html: string;
  serverId: string;
  bridge: Pick<McpAppBridge, 'callTool' | 'readResource'>;
  /** What the tool was called with, and what it answered as soon as it has. */
  input: unknown;
  output: unknown;
  isError: boolean;
}

/** An app in its frame. It learns of the call, and may use the tools and resources of its own server. */
export const McpAppFrame = (props: McpAppFrameProps) => <AppFrame key={props.html} {...props} />;

/**
 * Keyed by the html above, so another page starts with fresh state and not with the height of the
 * one before.
 */
function AppFrame({ html, serverId, bridge, input, output, isError }: McpAppFrameProps) {
  const [isInitialized, setInitialized] = useState(false);
  const [height, setHeight] = useState(HEIGHT_AT_FIRST);

  const askForLink = useLinkRequests();
  const { frame, hasFailed } = useServedFrame({
    documentOf() {
      // A page that is handed out anew has not introduced itself yet, so the output has to wait
      // for its ui/initialize.
      setInitialized(false);
      return html;
    },
    onMessage({ id, method, params }) {
      if (typeof method !== 'string') return;
      if (id !== undefined) {
        void answerRequest(id, method, params);
        return;
      }
      const wanted = isRecord(params) ? params.height : undefined;
      const isSize = method === SIZE_MESSAGE || method === 'notifications/size_changed';
      // NaN would come through Math.min and Math.max unchanged and end up as the height.
      if (isSize && typeof wanted === 'number' && Number.isFinite(wanted)) {
        // For example 612.6 gives 613, 5 gives 40 and 90000 gives 4000.
        setHeight(Math.min(HIGHEST, Math.max(LOWEST, Math.round(wanted))));
      }
    },
  });

  // Without allow-same-origin the frame has an opaque origin, which no address given as target
  // would match; hence the star.
  const post = (message: object) => frame.current?.contentWindow?.postMessage({ jsonrpc: '2.0', ...message }, '*');

  async function answer(method: string, params: unknown): Promise<unknown> {
    switch (method) {
      case 'ui/initialize':
        return INITIALIZED;
      case 'tools/call': {
        const name = textIn(params, 'name', method);
        const given = isRecord(params) ? params.arguments : undefined;
        // The server comes from the props and not from the message, which keeps the app to its own
        // one. Arguments that are no record are left out.
        return bridge.callTool(name, isRecord(given) ? given : undefined, serverId);
      }
      case LINK_MESSAGE:
        // Nothing waits for the person here: the empty answer says only that the request was
        // taken.
        askForLink(textIn(params, 'url', method));
        return {};
      case 'resources/read':
        return bridge.readResource(textIn(params, 'uri', method), serverId);
      default:
        throw new RequestError(-32601, `Unknown method: ${method}`);
    }
  }

  async function answerRequest(id: unknown, method: string, params: unknown): Promise<void> {
    try {
      // A result that cannot be cloned makes postMessage throw, so it too reaches the app as an
      // error.
      post({ id, result: await answer(method, params) });
    } catch (error) {
      const code = error instanceof RequestError ? error.code : -32603;
      post({ id, error: { code, message: messageOf(error) } });
      return;
    }
    if (method !== 'ui/initialize') return;
    // Has to go out before the flag is set, since the flag releases the output.
    if (input !== undefined) post({ method: 'notifications/tools/call/input', params: { input } });
    setInitialized(true);
  }

  const sendOutput = useEffectEvent(() => {
    const text = typeof output === 'string' ? output : JSON.stringify(output);
    post({ method: 'notifications/tools/call/result', params: { result: output } });
    const params = { content: [{ type: 'text', text }], ...(isError && { isError }) };
    post({ method: 'ui/notifications/tool-result', params });
  });
  useEffect(() => {
    // Undefined means that the tool has not answered yet; null counts as an answer and is sent.
    if (isInitialized && output !== undefined) sendOutput();
  }, [isInitialized, output, isError]);

  if (hasFailed) return <p className="text-sm text-muted-foreground">MCP App failed to load.</p>;
  return (
    <iframe
      ref={frame}
      src={FRAME_URL}
      title="MCP App"
      sandbox="allow-scripts"
      allow="focus-without-user-activation 'none'"
      referrerPolicy="no-referrer"
      className="block w-full overflow-hidden rounded-lg border-0"
      style={{ height }}
    />
  );
}
