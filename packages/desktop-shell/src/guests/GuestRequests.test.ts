/*
 * Plays the browser by calling the listeners that `watch` sets, to check whose name a request
 * carries after the next page was allowed and before `arrive` tells of it.
 */
import { expect, test, vi } from 'vitest';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import type { GuestRequest } from '../DesktopShell';
import { GuestRequests } from './GuestRequests';
import type { SignIns } from './SignIns';

test.each([
  ['shows it', async () => 'http://new.example/index.html'],
  ['lets it in', () => Promise.reject(new Error('Not attached to an active page'))],
])('what a new page loads at once is asked for in its name, while the browser %s', async (_when, shownUrl) => {
  const decide = vi.fn((_request: GuestRequest) => 'allow' as const);
  const requests = new GuestRequests({
    rules: () => ({ asksAbout: [], decide }),
    signIns: {} as SignIns,
    mainFrameId: 'page',
    shownUrl,
    failed: () => {},
    mayRepeat: async () => true,
  });
  const listeners: Record<string, (event: object) => void> = {};
  const on = (name: string, listener: (event: object) => void) => void (listeners[name] = listener);
  await requests.watch({ on, send: async () => ({}) } as unknown as DevToolsSession);
  requests.arrive({ url: 'http://old.example/', securityOrigin: 'http://old.example' } as never);

  const request = (resourceType: string, url: string) =>
    listeners['Fetch.requestPaused']?.({ requestId: url, request: { url }, frameId: 'page', resourceType });
  request('Document', 'http://new.example/index.html');
  // Turns true only after the rules have answered for the document. A stylesheet before that would
  // count as one of the old page.
  await vi.waitFor(() => expect(requests.isUnderWay).toBe(true));
  request('Stylesheet', 'http://new.example/style.css');
  await vi.waitFor(() => expect(decide).toHaveBeenCalledTimes(2));
  // Where `shownUrl` rejects, the address allowed last takes its place.
  expect(decide.mock.lastCall?.[0].askedBy).toBe('http://new.example/');
});
