import type { PluginSdk } from '@vorn/kernel';
import { accountObject, termsObject, workStyleObject } from '@vorn/plugin-core/contracts';
import { onboardingStepPoint } from '@vorn/plugin-shell/contracts';
import { SignInStep } from './steps/SignInStep';
import { WelcomeStep } from './steps/WelcomeStep';
import { WorkStyleStep } from './steps/WorkStyleStep';

/** Each step needs a part of the program that may not be there. Then the first run goes on without it. */
export function registerOnboardingSteps({ extensions, domainObjects }: PluginSdk): void {
  if (domainObjects.get(termsObject)) extensions.implement(onboardingStepPoint, 'welcome', { Step: WelcomeStep });
  if (domainObjects.get(accountObject)) extensions.implement(onboardingStepPoint, 'sign-in', { Step: SignInStep });
  if (domainObjects.get(workStyleObject)) {
    extensions.implement(onboardingStepPoint, 'work-style', { Step: WorkStyleStep });
  }
}
