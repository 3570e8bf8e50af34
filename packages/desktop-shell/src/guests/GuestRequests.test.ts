import { expect, test, vi } from 'vitest';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import type { GuestRequest } from '../DesktopShell';
import { GuestRequests } from './GuestRequests';
import type { SignIns } from './SignIns';

test('what a new page loads at once is asked for in its name, also when that is heard of before the page', async () => {
  const decide = vi.fn((_request: GuestRequest) => 'allow' as const);
  const requests = new GuestRequests({
    rules: () => ({ asksAbout: [], decide }),
    signIns: {} as SignIns,
    mainFrameId: 'page',
    failed: () => {},
    mayRepeat: async () => true,
  });
  const listeners: Record<string, (event: object) => void> = {};
  const on = (name: string, listener: (event: object) => void) => void (listeners[name] = listener);
  const send = vi.fn(async () => ({}));
  await requests.watch({ on, send } as unknown as DevToolsSession);
  requests.arrive({ url: 'http://old.example/', securityOrigin: 'http://old.example' } as never);

  const request = (resourceType: string, url: string, answer?: object) =>
    listeners['Fetch.requestPaused']?.({ requestId: url, request: { url }, frameId: 'page', resourceType, ...answer });
  const page = 'http://new.example/index.html';
  request('Document', page);
  await vi.waitFor(() => expect(requests.isUnderWay).toBe(true));
  request('Document', page, { responseStatusCode: 200 });
  await vi.waitFor(() => expect(send).toHaveBeenLastCalledWith('Fetch.continueRequest', { requestId: page }));
  request('Stylesheet', 'http://new.example/style.css');
  requests.arrive({ url: page, securityOrigin: 'http://new.example' } as never);
  await vi.waitFor(() => expect(decide).toHaveBeenCalledTimes(2));
  expect(decide.mock.lastCall?.[0].askedBy).toBe('http://new.example/');
});
