/*
 * Provides the terms object, through which the current terms are accepted, and ties an acceptance
 * to the signed-in account. Notes of earlier programs are adopted first, because the initial state
 * is read from the store. An acceptance is stored, then published as state and as a context key,
 * then announced and tracked. Linking needs both an acceptance and an account email, which can
 * come in either order, so it is tried after each of the two.
 */
import { createHash } from 'node:crypto';
import { dirname, join } from 'node:path';
import {
  hostServicesOf,
  KernelError,
  type KvStore,
  messageOf,
  type PluginSdk,
  trackEvent,
  openRepairedStore,
} from '@vorn/kernel';
import { type AccountState, CURRENT_TERMS_VERSION, TERMS_URL, type TermsState, termsObject } from '../../contracts';
import type { ProvidedAccount } from '../account/provideAccount';
import { readTextFile } from '../agent/config-file/agentConfigFile';
import { NOT_ACCEPTED, TermsAcceptanceStore, TermsRecord } from './TermsAcceptanceStore';

/** Below the folder that holds the storage of all plugins. */
const LEGACY_FILES = ['vorn.account/terms.json', 'vorn-ui/terms-acceptance.json'];

/** Links an acceptance to an account without keeping its address. */
export const termsAccountHash = (email: string): string =>
  createHash('sha256').update(`vorn-terms:${email.toLowerCase()}`).digest('hex');

/** For runs that skip the first run: accepted, and nothing written. */
function acceptedInMemory(): Pick<KvStore<TermsRecord>, 'snapshot' | 'set'> {
  // Any acceptedAt other than null counts as accepted. As the version is set too, adoption does
  // not read the earlier files in such a run.
  let record: TermsRecord = { ...NOT_ACCEPTED, version: CURRENT_TERMS_VERSION, acceptedAt: 1 };
  return { snapshot: () => record, set: (change) => (record = { ...record, ...change }) };
}

/** The terms of service: the agent runs only once they are accepted. */
export async function provideTerms(sdk: PluginSdk, account: Pick<ProvidedAccount, 'subscribe'>): Promise<void> {
  const { domainObjects, context, logger } = sdk;
  const { storage } = hostServicesOf(sdk);
  const isSkipped = process.env.VORN_SKIP_ONBOARDING === '1';
  const store = isSkipped
    ? acceptedInMemory()
    : openRepairedStore(storage, { namespace: 'terms', fields: TermsRecord.shape, defaults: NOT_ACCEPTED });
  const acceptance = new TermsAcceptanceStore(store, Date.now);
  // Each reader opens its file only when called, so a later file is left alone once an earlier one
  // gave a usable note.
  const readers = LEGACY_FILES.map((file) => () => readTextFile(join(dirname(storage.dir), file)));
  // Adoption is marked as done only after the reading, so a failure leaves the mark unset and the
  // next launch tries again. Startup goes on without the old notes.
  await acceptance.adoptPredecessors(readers).catch((error: unknown) => {
    const reason = messageOf(error) || 'unknown error';
    logger.warn(`Could not adopt the earlier terms acceptance; will try again next launch: ${reason}`);
  });

  const version = CURRENT_TERMS_VERSION;
  const stateNow = (): TermsState => {
    const acceptedAt = acceptance.acceptedAt(version);
    return { version, accepted: acceptedAt !== null, acceptedAt };
  };
  const track = (event: string) => {
    const { acceptedAt } = stateNow();
    // Without an acceptance this is false, and spreading false adds no field.
    const known = acceptedAt !== null && { terms_accepted_at: new Date(acceptedAt).toISOString() };
    const data = { termsVersion: version, termsUrl: TERMS_URL, $set_once: { terms_version: version, ...known } };
    trackEvent(sdk, event, data);
  };

  let accountState: AccountState | undefined;
  const linkAccount = () => {
    const email = accountState?.signedIn ? accountState.profile?.profile.email : undefined;
    // link comes last because it writes: it must not run without an email or before the
    // acceptance. It answers false for an account already linked, which prevents a second event.
    if (!email || !stateNow().accepted || !acceptance.link(termsAccountHash(email))) return;
    terms.emit('linked', { version });
    track('terms-linked');
  };

  const terms = domainObjects.provide(termsObject, () => ({
    initialState: stateNow(),
    methods: {
      accept(input) {
        if (input.version !== version) {
          throw new KernelError('VALIDATION', `Only the current terms (${version}) can be accepted.`);
        }
        // Accepting again keeps the first time and answers false, so the state is published once
        // more but nothing is announced or tracked.
        const isNew = acceptance.accept(version);
        terms.setState(stateNow());
        context.set('termsAccepted', true);
        if (isNew) {
          terms.emit('accepted', { version });
          track('terms-accepted');
        }
        // The account may have signed in before the acceptance, when linking was turned down. A
        // new acceptance also starts with an empty list of linked accounts.
        linkAccount();
        return stateNow();
      },
    },
  }));
  context.set('termsAccepted', stateNow().accepted);
  // Subscribed last, since a listener called at once would reach linkAccount, which uses terms.
  account.subscribe((state) => {
    accountState = state;
    linkAccount();
  });
}
