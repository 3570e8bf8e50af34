/*
 * Greets the person and records that the terms were accepted before the first run goes on. The
 * outer component owns the tick, the busy flag and the error, and does the saving; the inner one
 * only draws them and reports clicks. The tick enables the button, the button starts the save, and
 * only a save that succeeds calls next.
 */
import { useDomainObject } from '@vorn/kernel/react';
import { CURRENT_TERMS_VERSION, TERMS_URL, termsObject } from '@vorn/plugin-core/contracts';
import type { OnboardingStepImplementation } from '@vorn/plugin-shell/contracts';
import { AnimatedVornLogo, Button, Checkbox, DialogDescription, DialogTitle } from '@vorn/ui';
import { ArrowRight } from 'lucide-react';
import { motion } from 'motion/react';
import { type ComponentProps, useId, useRef, useState } from 'react';
import { DotGridCanvas } from '../dot-grid/DotGridCanvas';
import { onboardingEntrance } from './onboardingEntrance';

/**
 * The page keeps none of these values itself. The box shows what it is given, and a change comes
 * back through the callback.
 */
interface WelcomeStepProps {
  termsAccepted: boolean;
  onTermsAcceptedChange: (termsAccepted: boolean) => void;
  busy: boolean;
  error: string | undefined;
  onContinue: () => void;
}

function WelcomeStep({ termsAccepted, onTermsAcceptedChange, busy, error, onContinue }: WelcomeStepProps) {
  // Shared by the logo's wrapper and the dot grid, which takes it as the origin of its intro.
  const logo = useRef<HTMLDivElement>(null);
  // Ties the label to the checkbox with an id that stays unique on the page, so a click on the
  // text ticks the box too.
  const boxId = useId();
  return (
    <div
      data-qa-id="onboarding-welcome"
      className="relative grid flex-1 place-content-center justify-items-center overflow-hidden px-4 py-12 text-center"
    >
      <DotGridCanvas introOrigin={logo} />
      <motion.div
        ref={logo}
        className="relative"
        initial={{ opacity: 0, scale: 1.35, filter: 'blur(8px)' }}
        animate={{ opacity: 1, scale: 1, filter: 'blur(0px)' }}
        transition={{ duration: 0.3, ease: [0.5, 0, 0.75, 0] }}
      >
        <AnimatedVornLogo className="size-16 text-foreground" />
      </motion.div>
      <motion.div className="relative mt-7 grid gap-1.5" {...onboardingEntrance(0.25)}>
        <DialogTitle render={<h1 />} className="text-2xl font-semibold tracking-[-0.022em]">
          Welcome to Vorn
        </DialogTitle>
        <DialogDescription className="text-[calc(var(--text-sm)+2px)]/6">
          Your agentic workspace for code, data, and models
        </DialogDescription>
      </motion.div>
      <motion.div className="relative mt-9 grid justify-items-center gap-5" {...onboardingEntrance(0.35)}>
        <div className="flex items-start gap-2.5 text-left">
          <Checkbox
            id={boxId}
            data-qa-id="onboarding-accept-terms"
            className="mt-0.5"
            checked={termsAccepted}
            onCheckedChange={(isChecked) => onTermsAcceptedChange(isChecked === true)}
          />
          <label htmlFor={boxId}>
            By checking this box, I agree&nbsp;to&nbsp;the{' '}
            <a
              data-qa-id="onboarding-terms-link"
              href={TERMS_URL}
              target="_blank"
              rel="noreferrer"
              className="underline underline-offset-3"
            >
              terms of service
            </a>
            .
          </label>
        </div>
        {error && (
          <p role="alert" data-qa-id="onboarding-terms-error" className="text-destructive">
            {error}
          </p>
        )}
        <Button
          data-qa-id="onboarding-get-started"
          className="h-10 rounded-lg px-4.5 text-[calc(var(--text-sm)+1px)]"
          disabled={!termsAccepted || busy}
          onClick={onContinue}
        >
          Get started
          <ArrowRight className="size-4" />
        </Button>
      </motion.div>
    </div>
  );
}

/** Greets, and asks for the terms, without which the agent may not start. */
export function WelcomeOnboardingStep({
  next,
  children: render,
}: ComponentProps<OnboardingStepImplementation['Step']>) {
  const terms = useDomainObject(termsObject);
  // Starts unticked, so that agreeing takes an act of the person. It is local state: after a
  // remount the box is empty again.
  const [termsAccepted, setTermsAccepted] = useState(false);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string>();
  const accept = async () => {
    if (!terms) return;
    setBusy(true);
    // Takes away the message of an earlier attempt while the new one runs.
    setError(undefined);
    try {
      // The step must wait for this. Going on before the promise resolves would leave the welcome
      // page even when the acceptance could not be stored.
      await terms.methods.accept({ version: CURRENT_TERMS_VERSION });
      next();
    } catch {
      // The tick is left as it is, so one more click on the button tries again.
      setError('Could not save your acceptance. Try again.');
    } finally {
      // Runs after success and failure alike; without it a failed save would leave the button
      // disabled.
      setBusy(false);
    }
  };
  // A primary of null keeps the frame from adding its own continue button, which would lead past
  // the terms. As skippable is not set, the frame's chrome counts the step as one that cannot be
  // skipped.
  return render({
    primary: null,
    busy,
    body: (
      <WelcomeStep
        {...{ termsAccepted, busy, error }}
        onTermsAcceptedChange={setTermsAccepted}
        onContinue={() => void accept()}
      />
    ),
  });
}
