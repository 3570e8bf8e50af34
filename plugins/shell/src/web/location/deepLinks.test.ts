import { expect, it } from 'vitest';
import { matchDeepLink } from './deepLinks';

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

it.each(['vorn-desktop-dev://nothing/x', 'no link'])('knows no page for %s', (url) => {
  expect(matchDeepLink(url, links)).toBeUndefined();
});
