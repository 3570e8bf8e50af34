export const platforms = ['mac', 'windows', 'linux'] as const;
export type Platform = (typeof platforms)[number];

interface PageNavigator {
  platform?: string;
  userAgentData?: { platform?: string };
}

/** The platform as the web view tells it, for pages that no bridge informs. */
export function detectPlatform(): Platform {
  const { navigator } = globalThis as { navigator?: PageNavigator };
  const name = navigator?.userAgentData?.platform ?? navigator?.platform ?? '';
  if (/mac|iphone|ipad/i.test(name)) return 'mac';
  return /win/i.test(name) ? 'windows' : 'linux';
}
