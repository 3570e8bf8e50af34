/*
 * Checks first how a link is matched to a page, with plain data, then how links are followed, with
 * a main side started for the test and a `kernelAppObject` provided by hand. The second test plays
 * both ways in which a link can come: waiting to be taken, or with an event.
 */
import { kernelAppObject } from '@vorn/kernel';
import { expect, it, vi } from 'vitest';
import { guestManifest, startMainSide } from '../../testing/startMainSide';
import { matchDeepLink, routeDeepLinks } from './deepLinks';

const links = [
  {
    metadata: {
      host: 'models',
      path: '/settings/local-model-server',
      query: ['model', 'file', 'source'],
      pathParam: 'modelAction',
    },
  },
];

// Only names listed in `query` are taken, so `x` is dropped, and so is `modelAction=other`: that
// entry comes from the first path segment, `a`, while `b` is ignored. An empty value such as
// `file=` is kept.
it.each([
  {
    url: 'vorn-desktop-dev://models/install?model=org%2Fname&file=a.gguf&x=1',
    search: { model: 'org/name', file: 'a.gguf', modelAction: 'install' },
  },
  { url: 'vorn-desktop-dev:models/install?model=m', search: { model: 'm', modelAction: 'install' } },
  { url: 'vorn-desktop-dev://models/a/b?modelAction=other', search: { modelAction: 'a' } },
  { url: 'vorn-desktop-dev://models?file=', search: { file: '' } },
])('leads $url to its page', ({ url, search }) => {
  expect(matchDeepLink(url, links)).toEqual({ path: '/settings/local-model-server', search });
});

// `nothing` is no declared host, `%zz` cannot be decoded, and `no link` is not a URL at all.
it.each(['vorn-desktop-dev://nothing/x', 'vorn-desktop-dev://models/%zz', 'no link'])('knows no page for %s', (url) => {
  expect(matchDeepLink(url, links)).toBeUndefined();
});

it('follows a link that came while the window was still hidden', async () => {
  const { main, lines } = await startMainSide({
    register: () => {},
    guest: {
      ...guestManifest,
      contributes: { extensions: { 'vorn.shell/deep-link': [{ id: 'a', host: 'a', path: '/a', query: ['name'] }] } },
    },
  });
  let waiting: string | null = null;
  const app = main.kernelSdk.domainObjects.provide(kernelAppObject, () => ({
    initialState: { phase: 'starting', safeMode: false, version: '1', platform: 'linux', rendererOrigins: [] },
    methods: { takeLaunchUrl: () => waiting } as never,
  }));
  const navigate = vi.fn(async () => {});
  routeDeepLinks(main.sdkFor('vorn.shell'), navigate);
  // Lets the call that `routeDeepLinks` makes at once find nothing waiting before a link is put
  // there.
  await main.flush();
  waiting = 'vorn-desktop-dev://a';
  app.emit('phase-changed', { phase: 'started' });
  await vi.waitFor(() => expect(navigate).toHaveBeenCalledWith('/a', {}));
  app.emit('url-opened', { url: 'vorn-desktop-dev://nothing/x' });
  await vi.waitFor(() => expect(lines).toContain('No deep link handles "vorn-desktop-dev://nothing/x".'));
  expect(navigate).toHaveBeenCalledOnce();

  // Of two that come right after each other the last one stays.
  waiting = 'vorn-desktop-dev://a/?name=first';
  app.emit('phase-changed', { phase: 'started' });
  app.emit('url-opened', { url: 'vorn-desktop-dev://a/?name=last' });
  // One call from before and two now. The first link has to be asked for and the second is already
  // in its event, yet the queue keeps their order.
  await vi.waitFor(() => expect(navigate).toHaveBeenCalledTimes(3));
  expect(navigate).toHaveBeenLastCalledWith('/a', { name: 'last' });
});
