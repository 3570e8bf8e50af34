/*
 * Plugs the account views into the shell: two panels in every case, and two onboarding steps that
 * depend on domain objects. The panels come through dynamic imports, while the steps are imported
 * directly.
 */
import type { PluginSdk } from '@vorn/kernel';
import { accountObject, termsObject } from '@vorn/plugin-core/contracts';
import { lateView } from '@vorn/ui';
import { SignInOnboardingStep } from './onboarding/steps/SignInOnboardingStep';
import { WelcomeOnboardingStep } from './onboarding/steps/WelcomeOnboardingStep';
import { shellPlugin } from '../contracts';

const VornAccountPanel = lateView(async () => (await import('./account/VornAccountPanel')).VornAccountPanel);
const VornGatewayPanel = lateView(async () => (await import('./account/VornGatewayPanel')).VornGatewayPanel);

/** Where a person meets their account. Without the part of the program that a step needs, the first run does without it. */
export function registerVornAccountContributions({ extensions, domainObjects }: PluginSdk): void {
  extensions.implement(shellPlugin.accountPanels.vorn, VornAccountPanel);
  extensions.implement(shellPlugin.aiProviderPanels['vorn-gateway'], VornGatewayPanel);
  // Looked up once, during registration: the terms object has to be provided by then for the
  // welcome step to appear. The account object below decides on the sign-in step in the same way.
  if (domainObjects.get(termsObject)) {
    extensions.implement(shellPlugin.onboardingSteps.welcome, { Step: WelcomeOnboardingStep });
  }
  if (domainObjects.get(accountObject)) {
    extensions.implement(shellPlugin.onboardingSteps['sign-in'], { Step: SignInOnboardingStep });
  }
}
