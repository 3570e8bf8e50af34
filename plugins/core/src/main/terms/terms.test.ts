/*
 * Tests the acceptance of the terms through a started core, with real files for the notes of
 * earlier programs and a hand-driven account. The helper starts it, collects the events and
 * returns a way to sign somebody in. The last test uses the store class alone, because it needs a
 * reader that fails.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, it, vi } from 'vitest';
import {
  type AccountState,
  CURRENT_TERMS_VERSION,
  initialAccountState,
  TERMS_ACCEPTED_CONTEXT_KEY,
  termsObject,
} from '../../contracts';
import { startCore, temporaryFolder } from '../testing/startCore';
import { memoryStorage } from '@vorn/kernel/testing';
import { provideTerms, termsAccountHash } from './provideTerms';
import { NOT_ACCEPTED, TermsAcceptanceStore, type TermsRecord } from './TermsAcceptanceStore';

const version = CURRENT_TERMS_VERSION;

beforeEach(() => {
  // An empty value keeps a setting of the surrounding environment from skipping the terms. The
  // function returned below runs as clean-up after each test.
  vi.stubEnv('VORN_SKIP_ONBOARDING', '');
  return () => vi.unstubAllEnvs();
});

async function startTerms(earlier: Record<string, string> = {}) {
  const pluginsFolder = temporaryFolder();
  for (const [file, text] of Object.entries(earlier)) {
    // The '..' takes the file name off again, which leaves the folder to create.
    mkdirSync(join(pluginsFolder, file, '..'), { recursive: true });
    writeFileSync(join(pluginsFolder, file), text);
  }
  // Replaced as soon as provideTerms subscribes; from then on the test plays the account.
  let tellAccount = (_state: AccountState) => {};
  const { core } = await startCore({
    pluginsFolder,
    register: (sdk) => provideTerms(sdk, { subscribe: (listener) => void (tellAccount = listener) }),
  });
  const terms = core.domainObjects.get(termsObject)!;
  const events: string[] = [];
  for (const event of ['accepted', 'linked'] as const) terms.on(event, () => void events.push(event));
  const signIn = (email: string) =>
    tellAccount({
      ...initialAccountState,
      signedIn: true,
      profile: { profile: { email }, balance: null, vornPass: null, currentOrgId: null },
    });
  return { core, terms, events, signIn, isAccepted: () => core.context.get(TERMS_ACCEPTED_CONTEXT_KEY) };
}

it('are accepted once, and linked once to each account', async () => {
  const { terms, events, signIn, isAccepted } = await startTerms();
  // Signed in before accepting, so nothing may be linked yet; the link has to follow from the
  // acceptance.
  signIn('Ada@Example.com');
  expect(isAccepted()).toBe(false);
  await expect(terms.methods.accept({ version: '2020-01-01' })).rejects.toMatchObject({
    code: 'VALIDATION',
    message: 'Only the current terms (2026-09-29) can be accepted.',
  });
  expect(terms.getState()).toEqual({ version, accepted: false, acceptedAt: null });

  const accepted = await terms.methods.accept({ version });
  expect(accepted).toEqual({ version, accepted: true, acceptedAt: expect.any(Number) });
  // The same result includes the same time, so a second acceptance does not move the first.
  expect(await terms.methods.accept({ version })).toEqual(accepted);
  expect(isAccepted()).toBe(true);
  for (const email of ['ada@example.com', 'bob@example.com', 'ADA@example.com']) signIn(email);
  // Accepting links Ada, who is already signed in. Signing her in again adds nothing, Bob gives
  // the second link, and Ada in capitals has the same hash as before.
  expect(events).toEqual(['accepted', 'linked', 'linked']);
});

it('are linked by a hash that earlier versions made the same way', () => {
  // A fixed digest guards the prefix and the lower-casing. If either changed, stored hashes would
  // no longer match and accounts would be linked anew.
  expect(termsAccountHash('Ada@Example.com')).toBe('f169d043a97f93a09483a6da5cbcdb3dea4ab9073aa00ade329ab75332ea74f4');
});

it.each([
  { name: 'the first usable note', account: '{"version":1}', ui: { version, acceptedAt: 5 }, acceptedAt: 5 },
  { name: 'no note of other terms', account: '', ui: { version: '2020-01-01', acceptedAt: 5 }, acceptedAt: null },
  { name: 'no damaged note', account: '{', ui: { version, acceptedAt: 'now' }, acceptedAt: null },
])('take over $name of earlier programs', async ({ account, ui, acceptedAt }) => {
  // The account note is read first. In the first case its version is a number, so it is passed
  // over and the second file counts.
  const { terms } = await startTerms({
    'vorn.account/terms.json': account,
    'vorn-ui/terms-acceptance.json': JSON.stringify(ui),
  });
  // A well-formed note of other terms is adopted too, but its version differs, so the current
  // terms stay unaccepted.
  expect(terms.getState()).toEqual({ version, accepted: acceptedAt !== null, acceptedAt });
});

it('look for earlier notes again when these could not be read', async () => {
  const store = memoryStorage().kv<TermsRecord>({ defaults: NOT_ACCEPTED });
  // The clock says 7 and the note below says 3, so the result shows which of them the time came
  // from.
  const acceptance = new TermsAcceptanceStore(store, () => 7);
  // The failed read must reach the caller and leave adoption unmarked; otherwise the second
  // attempt would return early.
  await expect(acceptance.adoptPredecessors([() => Promise.reject(new Error('Busy.'))])).rejects.toThrow('Busy.');
  await acceptance.adoptPredecessors([async () => JSON.stringify({ version, acceptedAt: 3 })]);
  expect(acceptance.acceptedAt(version)).toBe(3);
});
