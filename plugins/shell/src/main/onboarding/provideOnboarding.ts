import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import {
  type DomainObjectProvider,
  type HostServices,
  hostServicesOf,
  messageOf,
  type PluginSdk,
  trackEvent,
} from '@vorn/kernel';
import { ONBOARDING_VERSION, onboardingObject, OnboardingState } from '../../contracts';

interface StoredOnboarding {
  onboarding: OnboardingState;
  /** The outcome of the earlier program was looked for. */
  importedFromOrigin?: boolean;
}

const UNDECIDED: OnboardingState = { outcome: null, version: null };

function parseLegacyOutcome(text: string | undefined): OnboardingState | undefined {
  try {
    const { outcome, version } = JSON.parse(text ?? '') as Record<string, unknown>;
    return OnboardingState.safeParse({ outcome, version: typeof version === 'number' ? version : null }).data;
  } catch {
    return undefined;
  }
}

/** What the earlier program wrote down of its first run. */
function readOriginOnboarding({ storage }: HostServices): Promise<string | undefined> {
  return readFile(join(dirname(storage.dir), 'vorn-ui', 'onboarding.json'), 'utf8').catch(
    (error: NodeJS.ErrnoException) => {
      if (error.code === 'ENOENT') return undefined;
      throw error;
    },
  );
}

async function openStore(sdk: PluginSdk) {
  const host = hostServicesOf(sdk);
  const defaults: StoredOnboarding = { onboarding: UNDECIDED };
  const store = host.storage.kv({ namespace: 'onboarding', defaults });
  if (store.get('importedFromOrigin')) return store;
  try {
    const earlier = parseLegacyOutcome(await readOriginOnboarding(host));
    const isNews = earlier?.outcome && store.get('onboarding').outcome === null;
    store.set({ importedFromOrigin: true, ...(isNews && { onboarding: earlier }) });
  } catch (error) {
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
    store?.set({ onboarding: state });
    onboarding.setState(state);
    onboarding.emit(outcome, {});
    trackEvent(sdk, `onboarding-${outcome}`);
  };
  const onboarding: DomainObjectProvider<typeof onboardingObject> = sdk.domainObjects.provide(onboardingObject, () => ({
    initialState: store
      ? (OnboardingState.safeParse(store.get('onboarding')).data ?? UNDECIDED)
      : { outcome: 'skipped', version: ONBOARDING_VERSION },
    methods: {
      complete: () => record('completed'),
      skip: () => record('skipped'),
      markShown() {
        onboarding.emit('shown', {});
        trackEvent(sdk, 'onboarding-shown');
      },
    },
  }));
}
