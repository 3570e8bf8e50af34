/*
 * Tests the account as a whole: `startAccount` starts an agent and a core, provides the account
 * object and hands back helpers to drive them. A test approves a sign-in by fetching its
 * verification address, makes calls fail or hang with `agent.planFaults`, and then checks the
 * object's state and events. Since changes arrive asynchronously, `until` polls for an expected
 * state where a call's promise is not enough. The last test covers `deviceCode` alone, without an
 * agent.
 */
import { kernelIdentityProviderPoint, kernelOsObject, type PluginSdk } from '@vorn/kernel';
import { expect, it, vi } from 'vitest';
import { type AccountState, accountObject, chatsObject, SIGNED_IN_CONTEXT_KEY } from '../../contracts';
import { startCore, startLonelyAgent } from '../testing/startCore';
import { provideAccount } from './provideAccount';
import { deviceCode } from './VornAccountSession';

/** The account of an agent that runs already, and what ends the turns of its chats. */
async function startAccount() {
  const agent = await startLonelyAgent();
  // Does nothing until `register` puts the real one in. The value is handed out at the end of
  // `startAccount`, so this must have happened by then.
  let endTurn = (_error: { url: string; status: number; code: string }) => {};
  const openExternal = vi.fn(() => true);
  const { core, changeServer } = await startCore({
    agent,
    prepare: ({ domainObjects }) =>
      void domainObjects.provide(kernelOsObject, () => ({ initialState: {}, methods: { openExternal } as never })),
    register(sdk: PluginSdk) {
      const chats = sdk.domainObjects.provide(chatsObject, () => ({
        initialState: { ready: true, chats: {}, declinedSignInTools: [] },
        methods: {} as never,
      }));
      endTurn = (error) =>
        chats.emit('turn-ended', { chatId: 'c', error: { name: 'APIError', message: '', ...error } });
      provideAccount(sdk);
    },
  });
  const account = core.domainObjects.get(accountObject)!;
  const events: string[] = [];
  account.on('signed-in', () => void events.push('signed-in'));
  account.on('signed-out', () => void events.push('signed-out'));
  const until = (expected: Partial<AccountState>) =>
    vi.waitFor(() => expect(account.getState()).toMatchObject(expected));
  // The promise of `signIn` settles only after the approval, so it is kept aside while the address
  // becomes known and is fetched in the person's place.
  const signIn = async () => {
    const attempt = account.methods.signIn();
    await until({ deviceSignIn: expect.objectContaining({ status: 'waiting' }) });
    await fetch(`${account.getState().deviceSignIn.verificationUrl}&approve=yes`);
    return attempt;
  };
  // Lets the first reading end, so that it cannot mix with the calls of a test.
  await until({ connection: 'connected', signedIn: false, refreshing: false });
  return { agent, core, account, methods: account.methods, events, until, signIn, changeServer, endTurn, openExternal };
}

it('signs in once for all who ask, and out again', async () => {
  const { core, account, methods, events, signIn, until } = await startAccount();
  // The helper has started the attempt before the second call is made, which therefore joins it.
  // That is also why `signed-in` appears once in the events below.
  const [first, second] = await Promise.all([signIn(), methods.signIn()]);
  expect([first, second]).toEqual([{ signedIn: true }, { signedIn: true }]);
  expect(account.getState()).toMatchObject({
    signedIn: true,
    profile: { profile: { email: 'sam@example.com' } },
    deviceSignIn: { status: 'idle' },
  });
  expect(core.context.get(SIGNED_IN_CONTEXT_KEY)).toBe(true);

  await methods.setOrganization({ organizationId: 'org_unknown' });
  await until({ organizationError: expect.objectContaining({ organizationId: 'org_unknown' }) });
  await methods.setOrganization({ organizationId: 'org_sample' });
  const [identity] = core.extensions.list(kernelIdentityProviderPoint);
  expect(identity?.implementation?.current()).toMatchObject({
    id: 'sam@example.com',
    organization: { id: 'org_sample', name: 'Sample Organization' },
  });

  await methods.signOut();
  expect(account.getState()).toMatchObject({ signedIn: false, profile: null, signOutError: null });
  expect(events).toEqual(['signed-in', 'signed-out']);
});

it('opens the page of a sign-in in the browser, once', async () => {
  const { account, methods, until, openExternal } = await startAccount();
  void methods.signIn();
  void methods.signIn();
  await until({ deviceSignIn: expect.objectContaining({ status: 'waiting' }) });
  const url = account.getState().deviceSignIn.verificationUrl;
  // The state says `waiting` before the page is opened, hence the wait. Comparing the whole list
  // of calls shows that the second `signIn` opened no page of its own.
  await vi.waitFor(() => expect(openExternal.mock.calls).toEqual([[{ url }, expect.anything()]]));
});

it('ends a sign-in at once when it is cancelled, and the next one is a new one', async () => {
  const { agent, account, methods, until, signIn } = await startAccount();
  const waiting = methods.signIn();
  await until({ deviceSignIn: expect.objectContaining({ status: 'waiting', code: 'ABCD-1234' }) });
  const { verificationUrl } = account.getState().deviceSignIn;
  await methods.cancelSignIn();
  expect(account.getState().deviceSignIn).toEqual({ status: 'idle' });
  expect(await waiting).toEqual({ signedIn: false });
  // An approval that comes after the cancel must not count, and the refresh would bring it to
  // light.
  await fetch(`${verificationUrl}&approve=yes`);
  await methods.refresh();
  expect(account.getState().signedIn).toBe(false);

  // Holds back one `authorize` answer, so the cancel comes before the attempt has an id. The next
  // attempt is not held, as the plan works once.
  agent.planFaults([{ endpoint: 'provider.oauth.authorize', held: true, times: 1 }]);
  const slow = methods.signIn();
  await until({ deviceSignIn: { status: 'initiating' } });
  await methods.cancelSignIn();
  expect(await signIn()).toEqual({ signedIn: true });
  agent.planFaults([]);
  // Nothing aborts a pending `authorize`, so the first attempt ends only when that call does, and
  // must still answer that it did not sign in.
  expect(await slow).toEqual({ signedIn: false });
});

it('ends a sign-in when the agent goes away', async () => {
  const { methods, until, changeServer } = await startAccount();
  const waiting = methods.signIn();
  await until({ deviceSignIn: expect.objectContaining({ status: 'waiting' }) });
  changeServer({ status: 'starting' });
  expect(await waiting).toEqual({ signedIn: false });
  await until({ connection: 'pending', deviceSignIn: { status: 'idle' } });
  expect(await methods.signIn()).toEqual({ signedIn: false });
});

// Covers the upper limit, a fraction in nested fields and the default when the refusal names no
// wait.
it.each([
  { body: { error: 'rate_limited', retryAfterSeconds: 5000 }, wait: 600 },
  { body: { data: { reason: 'rate_limited', retryAfterSeconds: 1.5 } }, wait: 1 },
  { body: { error: 'rate_limited' }, wait: 60 },
])('says how long to wait after too many attempts: $wait s', async ({ body, wait }) => {
  const { agent, account, methods } = await startAccount();
  agent.planFaults([{ endpoint: 'provider.oauth.authorize', status: 429, body }]);
  expect(await methods.signIn()).toEqual({ signedIn: false });
  expect(account.getState().deviceSignIn).toEqual({
    status: 'error',
    error: `Too many sign-in attempts. Try again in ${wait} seconds.`,
  });
});

// With a reason the session keeps the account at once; with an empty body it asks `authStatus`,
// which still answers since only `auth.remove` is made to fail.
it.each([
  { name: 'with a reason', body: { error: 'revocation_pending' } },
  { name: 'without one', body: {} },
])('stays signed in when the sign-out fails $name', async ({ body }) => {
  const { agent, account, methods, events, signIn } = await startAccount();
  await signIn();
  agent.planFaults([{ endpoint: 'auth.remove', status: 500, body, times: 1 }]);
  await methods.signOut();
  expect(account.getState()).toMatchObject({ signedIn: true, signOutError: 'Sign-out didn’t finish; retry' });
  expect(events).toEqual(['signed-in']);
});

it('notices that the gateway refuses the sign-in, and minds no other service', async () => {
  const { agent, account, methods, signIn, until, endTurn } = await startAccount();
  await signIn();
  const refused = { status: 401, code: 'INVALID_TOKEN' };
  // This error differs from a refusal by the gateway in its port, the next one in its code. Only
  // the address and the code together count.
  endTurn({ ...refused, url: 'http://127.0.0.1:10/v1' });
  endTurn({ ...refused, code: 'OTHER', url: 'http://127.0.0.1:9/v1' });
  expect(account.getState().signInExpired).toBe(false);
  endTurn({ ...refused, url: 'http://127.0.0.1:9/v1/chat' });
  await until({ signInExpired: true, signedIn: false, profile: null });

  await methods.refresh();
  // The agent still reports the account as authenticated, so the next reading takes the expiry
  // back.
  expect(account.getState()).toMatchObject({ signInExpired: false, signedIn: true });
  agent.planFaults([{ endpoint: 'vorn.profile', status: 401 }]);
  await methods.refresh();
  expect(account.getState()).toMatchObject({ signInExpired: true, signedIn: false });
  // Unlike a 401, this failure of the profile leaves the account signed in and only reports the
  // error.
  agent.planFaults([{ endpoint: 'vorn.profile', status: 500 }]);
  await methods.refresh();
  expect(account.getState()).toMatchObject({ signedIn: true, profileError: 'This call fails on purpose.' });
});

// The address goes before the instructions, and a text that is no address is passed over without
// an error.
it.each([
  { url: 'https://a/?code=X-1', instructions: 'code: Y', code: 'X-1' },
  { url: 'https://a/', instructions: 'Enter Code:  Y-2 there', code: 'Y-2' },
  { url: 'none', instructions: 'Open the page', code: undefined },
])('finds the code $code', ({ url, instructions, code }) => {
  expect(deviceCode(url, instructions)).toBe(code);
});
