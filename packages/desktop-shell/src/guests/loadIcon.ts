import { findIcon } from '#page';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import type { GuestRules } from '../DesktopShell';
import { scriptOf } from '../scripts/scriptOf';
import type { WindowFrames } from '../windows/WindowFrames';

interface IconSource {
  session: DevToolsSession;
  frames: Pick<WindowFrames, 'evaluate' | 'mainFrameId'>;
  /** Else the page says where its icon is. */
  address: string | undefined;
  pageUrl: string;
  rules: GuestRules | undefined;
}

/** An icon as an address with the content in it. */
export async function loadIcon(source: IconSource, limit: number): Promise<string | undefined> {
  const { session, frames, address, pageUrl, rules } = source;
  const find = () => frames.evaluate(scriptOf(findIcon), { awaitPromise: true, userGesture: false });
  const url = address ?? ((await find()) as string | undefined);
  if (url === undefined) return undefined;
  if (url.startsWith('data:')) return url.length <= 2 * limit ? url : undefined;
  // The browser asks no rules about what is loaded this way.
  const verdict = await rules?.decide({ url, isPage: false, askedBy: pageUrl });
  if (verdict !== undefined && verdict !== 'allow') return undefined;
  // Another site could want a sign-in, which the browser would ask for, unseen, while the page takes no input.
  const includeCredentials = new URL(url).origin === new URL(pageUrl).origin;
  const options = { disableCache: false, includeCredentials };
  const { resource } = await session.send('Network.loadNetworkResource', {
    frameId: frames.mainFrameId,
    url,
    options,
  });
  const { success, httpStatusCode = 0, stream, headers = {} } = resource;
  if (!success || !stream) return undefined;
  try {
    const type = Object.entries(headers).find(([name]) => name.toLowerCase() === 'content-type')?.[1];
    const mediaType = (type ?? '').replace(/;.*$/s, '').trim();
    if (httpStatusCode >= 400 || !mediaType.startsWith('image/')) return undefined;
    const content = await readStream(session, stream, limit);
    return content && `data:${mediaType};base64,${content.toString('base64')}`;
  } finally {
    void session.trySend('IO.close', { handle: stream });
  }
}

/** Undefined once there is more than the limit. */
async function readStream(session: DevToolsSession, handle: string, limit: number): Promise<Buffer | undefined> {
  const parts: Buffer[] = [];
  let length = 0;
  while (length <= limit) {
    const { data, base64Encoded, eof } = await session.send('IO.read', { handle, size: limit + 1 });
    const part = Buffer.from(data, base64Encoded ? 'base64' : 'utf8');
    parts.push(part);
    length += part.length;
    if (eof) return length <= limit ? Buffer.concat(parts) : undefined;
  }
  return undefined;
}
