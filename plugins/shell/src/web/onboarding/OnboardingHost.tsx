import {
  ContributionView,
  useContextKey,
  useContributions,
  useDomainObject,
  useDomainState,
  useKernel,
  useWhenClauses,
} from '@vorn/kernel/react';
import {
  isOnboardingFinished,
  onboardingObject,
  type OnboardingStepView,
  onboardingStepPoint,
} from '@vorn/plugin-shell/contracts';
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { OnboardingFrame, OnboardingStepBody } from './OnboardingFrame';
import {
  chromeOf,
  findRequiredStep,
  NO_CHROME,
  onboardingFlow,
  type OnboardingStep,
  type StepChrome,
} from './onboardingFlow';

interface StepReport {
  key: string;
  chrome: StepChrome;
}

interface StepViewProps {
  step: OnboardingStep;
  view: OnboardingStepView;
  onChrome: (report: StepReport) => void;
  onAction: (run: (() => void) | undefined) => void;
}

/** Tells the frame which controls the step needs. */
function OnboardingStepChrome({ step: { key }, view, onChrome, onAction }: StepViewProps) {
  const text = JSON.stringify(chromeOf(view));
  useLayoutEffect(() => onChrome({ key, chrome: JSON.parse(text) as StepChrome }), [key, text, onChrome]);
  // The newest handler each time: it knows what the step knows now.
  useEffect(() => onAction(view.primary?.onClick));
  return null;
}

function StepContent(props: StepViewProps) {
  const content = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // What had the keyboard has gone with what the step showed before. The Tab key goes on with what came in its place.
    if (document.activeElement === document.body) content.current?.focus({ preventScroll: true });
  });
  return (
    <div ref={content} tabIndex={-1} className="flex flex-1 flex-col outline-hidden">
      <OnboardingStepChrome {...props} />
      <OnboardingStepBody view={props.view} isSplash={props.step.metadata.layout === 'splash'} />
    </div>
  );
}

/** The step that must be done now, if there is one. Looked for again whenever a context key changes. */
const useRequiredOnboardingStep = (steps: readonly OnboardingStep[]): OnboardingStep | undefined =>
  useWhenClauses((holds) => findRequiredStep(steps, holds));

/** Leads through the first run, and through a single step that must be done later on. */
export function OnboardingHost() {
  const isDesktop = useContextKey('kernel/zudovuz');
  const isForced = useContextKey('kernel/flag:force-onboarding');
  const onboarding = useDomainObject(onboardingObject);
  const isFinishedBefore = useDomainState(onboardingObject, isOnboardingFinished);
  const steps = useContributions(onboardingStepPoint).filter(({ implementation }) => implementation);
  const required = useRequiredOnboardingStep(steps);
  const { contextKeys } = useKernel();

  const [isDone, setDone] = useState(false);
  const [rememberedKeys, setRememberedKeys] = useState<readonly string[]>();
  const [selectedKey, setSelectedKey] = useState<string>();
  const [furthest, setFurthest] = useState(0);
  const [report, setReport] = useState<StepReport>();
  const primaryAction = useRef<() => void>(undefined);
  const setPrimaryAction = useCallback((run: (() => void) | undefined) => void (primaryAction.current = run), []);

  const isDue = isDesktop && !isDone && isFinishedBefore !== undefined && (!isFinishedBefore || isForced);
  const { visible, current, index } = onboardingFlow({
    steps,
    required,
    isDue,
    holds: (clause) => contextKeys.evaluate(clause),
    rememberedKeys,
    selectedKey,
  });
  if (index > furthest) setFurthest(index);
  const isShown = isDue && current !== undefined;
  // A step stays although its reason is gone: the first workspace was made in it.
  if (isShown && !rememberedKeys) setRememberedKeys(visible.map(({ key }) => key));
  const isMarked = useRef(false);
  useEffect(() => {
    if (!isShown || isMarked.current) return;
    isMarked.current = true;
    // It then shows once more at the next start.
    onboarding?.methods.markShown().catch(() => {});
  }, [isShown, onboarding]);

  if (!isDesktop || !current) return null;

  const end = (how: 'complete' | 'skip') => {
    setDone(true);
    setSelectedKey(undefined);
    // It then shows once more at the next start.
    onboarding?.methods[how]().catch(() => {});
  };
  const next = () => {
    if (current === required && !isDue) return;
    const following = visible[index + 1];
    if (following) setSelectedKey(following.key);
    else end('complete');
  };
  const isSplash = current.metadata.layout === 'splash';
  const before = visible[index - 1];

  return (
    <OnboardingFrame
      step={current}
      chrome={report?.key === current.key ? report.chrome : NO_CHROME}
      progress={visible.filter(({ metadata }) => metadata.layout === 'card')}
      canJumpTo={(step) => visible.indexOf(step) <= furthest}
      isDismissible={current !== required && !isSplash}
      hasBack={before?.metadata.layout === 'card' && !required}
      onBack={() => setSelectedKey(before?.key)}
      onNext={next}
      onPrimary={() => primaryAction.current?.()}
      onJump={(step) => setSelectedKey(step.key)}
      onExit={() => (index === visible.length - 1 ? next() : end('skip'))}
    >
      <ContributionView
        contribution={current}
        select={({ Step }) => Step}
        props={{
          next,
          children: (view: OnboardingStepView) => (
            <StepContent step={current} view={view} onChrome={setReport} onAction={setPrimaryAction} />
          ),
        }}
      />
    </OnboardingFrame>
  );
}
