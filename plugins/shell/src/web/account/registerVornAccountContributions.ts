import type { PluginSdk } from '@vorn/kernel';
import { lateView } from '@vorn/kernel/react';
import { accountObject, termsObject } from '@vorn/plugin-core/contracts';
import { accountPanelPoint, onboardingStepPoint } from '@vorn/plugin-shell/contracts';
import { SignInOnboardingStep } from '../onboarding/steps/SignInOnboardingStep';
import { WelcomeOnboardingStep } from '../onboarding/steps/WelcomeOnboardingStep';

const VornAccountPanel = lateView(async () => (await import('./VornAccountPanel')).VornAccountPanel);

/** Where a person meets their account. Without the part of the program that a step needs, the first run does without it. */
export function registerVornAccountContributions({ extensions, domainObjects }: PluginSdk): void {
  extensions.implement(accountPanelPoint, 'vorn', VornAccountPanel);
  if (domainObjects.get(termsObject)) {
    extensions.implement(onboardingStepPoint, 'welcome', { Step: WelcomeOnboardingStep });
  }
  if (domainObjects.get(accountObject)) {
    extensions.implement(onboardingStepPoint, 'sign-in', { Step: SignInOnboardingStep });
  }
}
