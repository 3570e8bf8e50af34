import { type ContributionOf, kernelAppObject, logFailure, type PluginSdk } from '@vorn/kernel';
import { deepLinkPoint } from '@vorn/plugin-shell/contracts';
import type { NavigateTo } from '../frame/createShellRouter';

type DeepLink = Pick<ContributionOf<typeof deepLinkPoint>, 'metadata'>;

interface DeepLinkMatch {
  path: string;
  search: Record<string, string>;
}

/** Undefined for escapes that stand for no text. */
function decodeSegment(segment: string): string | undefined {
  try {
    return decodeURIComponent(segment);
  } catch {
    return undefined;
  }
}

/** The page that a link of the program's own scheme leads to. */
export function matchDeepLink(text: string, links: readonly DeepLink[]): DeepLinkMatch | undefined {
  if (!URL.canParse(text)) return undefined;
  const url = new URL(text);
  const segments = url.pathname.split('/').filter((segment) => segment !== '');
  // A link can also be written without the two slashes.
  const host = url.hostname || segments.shift();
  const link = links.find(({ metadata }) => metadata.host === host)?.metadata;
  if (!link) return undefined;
  const search: Record<string, string> = {};
  for (const name of link.query) {
    const value = url.searchParams.get(name);
    if (value !== null) search[name] = value;
  }
  const [segment] = segments;
  if (link.pathParam && segment !== undefined) {
    const value = decodeSegment(segment);
    if (value === undefined) return undefined;
    search[link.pathParam] = value;
  }
  return { path: link.path, search };
}

/** Opens the pages that links lead to, also the link with which the program was started. */
export function routeDeepLinks(sdk: PluginSdk, navigate: NavigateTo): void {
  const { domainObjects, extensions, logger } = sdk;
  const app = domainObjects.get(kernelAppObject);
  if (!app) return;
  const open = (url: string) => {
    const match = matchDeepLink(url, extensions.list(deepLinkPoint));
    if (match) void navigate(match.path, match.search);
    else logger.warn(`No deep link handles "${url}".`);
  };
  // A link that comes while the one before is still asked for is opened after it.
  let openQueue: Promise<unknown> = Promise.resolve();
  const openLaunchUrl = () => {
    const taken = app.methods.takeLaunchUrl();
    openQueue = Promise.all([taken, openQueue])
      .then(([url]) => url !== null && open(url))
      .catch(logFailure(sdk, 'Could not open the link'));
  };
  openLaunchUrl();
  // A link that came while the window was still hidden waited in the main process.
  sdk.onDispose(
    app.on('phase-changed', ({ phase }) => {
      if (phase === 'started') openLaunchUrl();
    }),
  );
  sdk.onDispose(
    app.on(
      'url-opened',
      ({ url }) => (openQueue = openQueue.then(() => open(url)).catch(logFailure(sdk, 'Could not open the link'))),
    ),
  );
}
