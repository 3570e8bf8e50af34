import type { ContributionOf } from '@vorn/kernel';
import type { OnboardingStepView, onboardingStepPoint } from '@vorn/plugin-shell/contracts';

export type OnboardingStep = ContributionOf<typeof onboardingStepPoint>;

/** What the frame around a step needs to know of it. */
export interface StepChrome {
  isSkippable: boolean;
  isBusy: boolean;
  /** `continue`: the frame's own button; undefined: none. */
  primary?: 'continue' | { label: string; disabled: boolean };
}

export const NO_CHROME: StepChrome = { isSkippable: false, isBusy: false };

export function chromeOf({ skippable, busy, primary }: OnboardingStepView): StepChrome {
  const chrome = { isSkippable: skippable === true, isBusy: busy === true };
  if (primary === undefined) return { ...chrome, primary: 'continue' };
  return primary?.label
    ? { ...chrome, primary: { label: primary.label, disabled: primary.disabled === true } }
    : chrome;
}

type Holds = (clause: OnboardingStep['metadata']['showWhen']) => boolean;

/** The step that must be done before anything else. */
export const findRequiredStep = (steps: readonly OnboardingStep[], holds: Holds): OnboardingStep | undefined =>
  steps.find(({ metadata }) => metadata.required && holds(metadata.required));

interface FlowInput {
  steps: readonly OnboardingStep[];
  /** Cannot be left. */
  required: OnboardingStep | undefined;
  /** The first run is to be shown. */
  isDue: boolean;
  holds: Holds;
  /** The steps that take part since the first run was first shown. */
  rememberedKeys: readonly string[] | undefined;
  selectedKey: string | undefined;
}

interface OnboardingFlow {
  visible: readonly OnboardingStep[];
  current: OnboardingStep | undefined;
  index: number;
}

/** Which steps there are now, and which of them is shown. */
export function onboardingFlow({
  steps,
  required,
  isDue,
  holds,
  rememberedKeys,
  selectedKey,
}: FlowInput): OnboardingFlow {
  const visible = steps.filter((step) =>
    rememberedKeys ? rememberedKeys.includes(step.key) || step === required : holds(step.metadata.showWhen),
  );
  const selected = visible.find(({ key }) => key === selectedKey) ?? visible[0];
  const current = required ?? (isDue ? selected : undefined);
  return { visible, current, index: current ? visible.indexOf(current) : -1 };
}
