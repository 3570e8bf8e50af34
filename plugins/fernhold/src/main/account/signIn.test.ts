/*
 * Runs whole sign-ins through FernholdAccountService against a local site that is started once and
 * shared by the tests. The service opens a page through openExternal, a browse function plays the
 * person and calls the redirect address, and the resulting key lands in a variable of
 * createService. Tests steer the site by planning faults for single paths, and the plan is emptied
 * after each of them. The environment variable has to name the local site before a service makes
 * its first request.
 */
import { startWebServices } from '@vorn/stand-in-web';
import { signFor } from '@vorn/stand-in-web/accounts';
import { silentLogger } from '@vorn/kernel';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { defaultSiteDomain } from '../site';
import { FernholdAccountService } from './FernholdAccountService';
import { startOAuthCallbackServer } from './OAuthCallbackServer';

let site: Awaited<ReturnType<typeof startWebServices>>;
beforeAll(async () => {
  site = await startWebServices();
  vi.stubEnv('VORN_PACKAGE_SITE_URL', site.url);
});
// The promise is handed back so that the runner waits for the empty plan; otherwise a fault of one
// test could still hold in the next.
afterEach(() => plan([]));
afterAll(() => {
  site.close();
  vi.unstubAllEnvs();
});

/**
 * Each call posts a whole list of faults, and an empty list ends them.
 */
const plan = (faults: object[]) =>
  fetch(`${site.url}/debug/faults`, { method: 'POST', body: JSON.stringify({ faults }) });

/** Answers the page of a sign-in as a person would. */
async function approve(signInPage: string) {
  // The page is never loaded: its query already holds the redirect address, the state and the
  // challenge that an answer needs.
  const query = new URL(signInPage).searchParams;
  const back = new URL(query.get('redirect_uri')!);
  back.searchParams.set('state', query.get('state')!);
  // The code is made from the challenge of this very page, so it belongs to the one sign-in that
  // holds the matching verifier.
  back.searchParams.set('code', signFor('code', 'sample', query.get('code_challenge')!));
  const wrong = new URL(back);
  wrong.searchParams.set('state', 'wrong');
  // Both answers go out together. The one with a wrong state has to get a 404 without ending the
  // wait for the right one, which gets a 302; following that redirect would hide its status.
  const statuses = [wrong, back].map(async (url) => (await fetch(url, { redirect: 'manual' })).status);
  expect(await Promise.all(statuses)).toEqual([404, 302]);
}

function createService(browse: (url: string) => Promise<void> = approve) {
  // The key lives in this closure, and the test gets a function to read it, since a plain property
  // would stay at the null of this moment.
  let key: string | null = null;
  const opened: string[] = [];
  const info = vi.fn();
  const openExternal = async (url: string) => {
    opened.push(url);
    // Not awaited, so the service hears that the page was opened before the person has answered
    // it.
    void browse(url);
    return true;
  };
  const settings = { domain: defaultSiteDomain, clientId: 'id', userAgent: 'test' };
  const service = new FernholdAccountService({
    credentials: {
      getApiKey: async () => key,
      saveApiKey: async (saved) => void (key = saved),
      deleteApiKey: async () => void (key = null),
      getOAuthSettings: async () => settings,
    },
    fetch,
    logger: { info, error() {} },
    // Port 0 lets the system pick a free port, so sign-ins of different tests cannot collide.
    createAuthorizeServer: (domain) =>
      startOAuthCallbackServer({ domain, openExternal, logger: silentLogger, port: 0 }),
  });
  const heard = vi.fn();
  service.onChanged(heard);
  return { service, heard, opened, info, key: () => key };
}

const sample = { status: 'authenticated', user: { userId: 'sample', username: 'sample', email: expect.any(String) } };

it('signs in with the browser, also where the site has moved its keys, and out again', async () => {
  // The 404 at the first of the two key paths forces the exchange to go on to the second.
  await plan([{ path: '/api/auth/api-keys', status: 404 }]);
  const { service, heard, key } = createService();
  expect(await service.login()).toEqual(sample);
  expect(key()).not.toBeNull();
  // Checked before the sign-out, so this one entry is the change that the sign-in itself
  // announced.
  expect(heard.mock.calls).toEqual([[sample]]);
  expect(await service.logout()).toEqual({ status: 'anonymous' });
  expect(key()).toBeNull();
});

it('a second call joins the sign-in under way, and opens its page again', async () => {
  const pages: string[] = [];
  const { service, opened } = createService(async (url) => {
    pages.push(url);
    // The first opening is left unanswered. Only a second one gets approved, so the test would
    // hang if the joining call did not open the page again.
    if (pages.length === 2) await approve(url);
  });
  const first = service.login();
  // The second login must come while the first waits for the browser, not before its page exists.
  await vi.waitFor(() => expect(opened).toHaveLength(1));
  expect(await Promise.all([first, service.login()])).toEqual([sample, sample]);
  // One distinct address means that both openings share a state and a challenge, so a single
  // answer settles both calls.
  expect(new Set(opened).size).toBe(1);
});

it('a cancel counts as long as no key is saved', async () => {
  // The long delay holds the exchange open, which puts the cancel after the browser's answer but
  // before a key is saved.
  await plan([{ path: '/api/auth/api-keys', delay: 60_000 }]);
  const { service, heard, info, key } = createService();
  const login = service.login();
  // The log message is the sign that the browser part is over and the exchange has begun.
  await vi.waitFor(() => expect(info).toHaveBeenCalledWith(expect.stringContaining('exchanging for API key')));
  expect(service.cancelLogin()).toBe(true);
  expect(await login).toEqual({ status: 'anonymous' });
  expect([key(), heard.mock.calls]).toEqual([null, []]);
  // With no sign-in under way there is nothing to cancel, hence false.
  expect(service.cancelLogin()).toBe(false);
});

it('an answer about a key that was deleted meanwhile changes nothing', async () => {
  const { service } = createService();
  await service.login();
  // The delayed answer still names the user, but it arrives after the sign-out has deleted the key
  // it speaks of.
  await plan([{ path: '/api/auth/sessions/whoami', delay: 200 }]);
  const late = service.refresh();
  await service.logout();
  expect(await late).toEqual({ status: 'anonymous' });
  expect(await service.getSession()).toEqual({ status: 'anonymous' });
});

it('says in words that the site cannot be reached, and keeps who was signed in', async () => {
  const { service, key } = createService();
  await service.login();
  // The service already exists here, so this takes effect only because the address is read again
  // for later requests.
  vi.stubEnv('VORN_PACKAGE_SITE_URL', 'http://127.0.0.1:9');
  const unreachable = { status: 'error', reason: 'Fernhold cannot be reached. Try again later.' };
  expect(await service.login()).toEqual(unreachable);
  expect(await service.refresh()).toEqual(unreachable);
  // A failed sign-in must leave the earlier key alone; the refresh at the end shows that it still
  // works.
  expect(key()).not.toBeNull();
  vi.stubEnv('VORN_PACKAGE_SITE_URL', site.url);
  expect(await service.refresh()).toEqual(sample);
});

it('says that the sign-in was denied', async () => {
  const { service } = createService(async (url) => {
    const query = new URL(url).searchParams;
    // The refusal carries the right state, as a real one would, and has an error in place of a
    // code.
    await fetch(`${query.get('redirect_uri')}?error=access_denied&state=${query.get('state')}`, { redirect: 'manual' });
  });
  expect(await service.login()).toEqual({ status: 'error', reason: 'The sign-in was denied in the browser.' });
});

it('says so when the port of the sign-in is taken', async () => {
  const options = { openExternal: async () => true, logger: silentLogger };
  // This server holds its port until it is closed, so the second one, given the same number, is
  // bound to find it taken.
  const first = await startOAuthCallbackServer({ ...options, port: 0 });
  const port = Number(new URL(first.redirectUrl).port);
  const message = `OAuth callback port ${port} is in use. Close whatever is using it and try again.`;
  await expect(startOAuthCallbackServer({ ...options, port })).rejects.toThrow(message);
  first.close();
});
