import {
  defineDomainObject,
  defineExtensionPoint,
  defineMethod,
  emptyRecord,
  implementedIn,
  noValue,
  WhenClause,
} from '@vorn/kernel';
import { z } from 'zod';
import type { OnboardingStepImplementation } from './views';

/** The onboarding that this program shows; one finished in an earlier version is shown again. */
export const ONBOARDING_VERSION = 2;

export const OnboardingState = z.object({
  /** Null until onboarding was finished. */
  outcome: z.enum(['completed', 'skipped']).nullable(),
  version: z.number().nullable(),
});
export type OnboardingState = z.infer<typeof OnboardingState>;

/** Whether onboarding was finished in its current version. A record without a version comes from the first one. */
export function isOnboardingFinished({ outcome, version }: OnboardingState): boolean {
  return outcome !== null && (version ?? 1) >= ONBOARDING_VERSION;
}

export const onboardingObject = defineDomainObject({
  id: 'vorn.shell/onboarding',
  home: 'main',
  description: 'Whether onboarding was finished or skipped.',
  state: OnboardingState,
  methods: {
    complete: defineMethod(noValue, noValue),
    skip: defineMethod(noValue, noValue),
    markShown: defineMethod(noValue, noValue),
  },
  events: {
    shown: emptyRecord,
    completed: emptyRecord,
    skipped: emptyRecord,
  },
});

export const onboardingStepPoint = defineExtensionPoint({
  id: 'vorn.shell/onboarding-step',
  kind: 'additive',
  description: 'A first-run onboarding step.',
  metadata: z.object({
    label: z.string(),
    /** `splash` fills the window and draws its own controls. */
    layout: z.enum(['card', 'splash']).default('card'),
    /** While it holds, the step is shown by itself and cannot be left, also after onboarding was finished. */
    required: WhenClause.optional(),
    /** Decides, when the flow starts, whether the step takes part. */
    showWhen: WhenClause.optional(),
  }),
  implementation: implementedIn<OnboardingStepImplementation>('renderer'),
});
