import type { PluginSdk } from '@vorn/kernel';
import { accountObject, termsObject } from '@vorn/plugin-core/contracts';
import { onboardingStepPoint, settingsSectionPoint } from '@vorn/plugin-shell/contracts';
import { CircleUser } from 'lucide-react';
import { SignInOnboardingStep } from '../onboarding/steps/SignInOnboardingStep';
import { WelcomeOnboardingStep } from '../onboarding/steps/WelcomeOnboardingStep';
import { AccountSettings } from '../settings/AccountSettings';

/** Where a person meets their account. Without the part of the program that a step needs, the first run does without it. */
export function registerVornAccountContributions({ extensions, domainObjects }: PluginSdk): void {
  extensions.implement(settingsSectionPoint, 'account', { component: AccountSettings, icon: CircleUser });
  if (domainObjects.get(termsObject)) {
    extensions.implement(onboardingStepPoint, 'welcome', { Step: WelcomeOnboardingStep });
  }
  if (domainObjects.get(accountObject)) {
    extensions.implement(onboardingStepPoint, 'sign-in', { Step: SignInOnboardingStep });
  }
}
