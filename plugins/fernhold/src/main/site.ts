import { anySignal } from '@vorn/kernel';
import { PACKAGE_SITE_DOMAIN } from '@vorn/plugin-core/contracts';

/** The site in use where the configuration names none. */
export const defaultSiteDomain = PACKAGE_SITE_DOMAIN;

/** How long the site may take for an answer. */
export const ANSWER_MS = 20_000;

/** The address of a site. For the built-in one the environment may name another, to try and to test with. */
export function siteUrl(domain: string): string {
  const { VORN_PACKAGE_SITE_URL } = process.env;
  if (domain === defaultSiteDomain && VORN_PACKAGE_SITE_URL) return VORN_PACKAGE_SITE_URL.replace(/\/+$/, '');
  return `https://${domain}`;
}

/** Gives up on a site that does not answer, and when the given signal says so. */
export const withinAnswerTime = (signal?: AbortSignal): AbortSignal =>
  anySignal(AbortSignal.timeout(ANSWER_MS), signal);

/** Says in words that the site was not reached: a person reads it. */
export const reachingSite =
  (fetch: typeof globalThis.fetch): typeof globalThis.fetch =>
  async (input, init) => {
    try {
      return await fetch(input, init);
    } catch (cause) {
      const { name } = cause as Error;
      if (name === 'AbortError' || name === 'OAuthCancelledError') throw cause;
      const problem = name === 'TimeoutError' ? 'does not answer' : 'cannot be reached';
      throw new Error(`Fernhold ${problem}. Try again later.`, { cause });
    }
  };
