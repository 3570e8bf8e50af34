/*
 * Provides the outcome of the first run, kept in a store across starts. openStore runs first and
 * may take over the outcome of an earlier program, so the object is provided with its final
 * initial state. After that, complete and skip both pass through record, which saves, updates the
 * state, emits and counts, in this order. With VORN_SKIP_ONBOARDING set to 1 there is no store,
 * and the run begins as skipped.
 */
import {
  type DomainObjectProvider,
  hostServicesOf,
  messageOf,
  openRepairedStore,
  type PluginSdk,
  trackEvent,
} from '@vorn/kernel';
import { z } from 'zod';
import { ONBOARDING_VERSION, onboardingObject, OnboardingState } from '../../contracts';
import { readOriginOutcome } from '../legacy/readOriginOutcome';

interface StoredOnboarding {
  onboarding: OnboardingState;
  /** The outcome of the earlier program was looked for. */
  importedFromOrigin?: boolean;
}

/**
 * A null outcome also tells openStore that an earlier outcome may still be filled in.
 */
const UNDECIDED: OnboardingState = { outcome: null, version: null };

async function openStore(sdk: PluginSdk) {
  const { storage } = hostServicesOf(sdk);
  const store = openRepairedStore<StoredOnboarding>(storage, {
    namespace: 'onboarding',
    fields: { onboarding: OnboardingState, importedFromOrigin: z.boolean().optional() },
    defaults: { onboarding: UNDECIDED },
  });
  // Once marked, the earlier record is not looked at again.
  if (store.get('importedFromOrigin')) return store;
  try {
    const earlier = await readOriginOutcome(storage.dir);
    // An outcome already stored here wins over the earlier one.
    const isNews = earlier?.outcome && store.get('onboarding').outcome === null;
    // The mark is set even when there was nothing to take over. Both values go into one call, so a
    // taken-over outcome is handed to the store together with its mark.
    store.set({ importedFromOrigin: true, ...(isNews && { onboarding: earlier }) });
  } catch (error) {
    // The mark stays unset, so the next start tries again; until then the stored values are used
    // as they are.
    sdk.logger.warn(`Could not import origin's onboarding outcome; will try again next launch: ${messageOf(error)}`);
  }
  return store;
}

/** Whether the first run was finished, in which version of it. */
export async function provideOnboarding(sdk: PluginSdk): Promise<void> {
  const isSkipped = process.env.VORN_SKIP_ONBOARDING === '1';
  const store = isSkipped ? undefined : await openStore(sdk);

  const record = (outcome: 'completed' | 'skipped') => {
    const state = { outcome, version: ONBOARDING_VERSION };
    // Saving comes first: if it throws, neither the state nor the listeners learn of an outcome
    // that was not kept.
    store?.set({ onboarding: state });
    onboarding.setState(state);
    onboarding.emit(outcome, {});
    trackEvent(sdk, `onboarding-${outcome}`);
  };
  const onboarding: DomainObjectProvider<typeof onboardingObject> = sdk.domainObjects.provide(onboardingObject, () => ({
    initialState: store ? store.get('onboarding') : { outcome: 'skipped', version: ONBOARDING_VERSION },
    methods: {
      complete: () => record('completed'),
      skip: () => record('skipped'),
      // Leaves the outcome alone, so showing the first run does not end it.
      markShown() {
        onboarding.emit('shown', {});
        trackEvent(sdk, 'onboarding-shown');
      },
    },
  }));
}
