/*
 * Draws the setup as a dialog over the whole window: one step at a time, with an animated change
 * between them, a footer with buttons and a stepper. It does not keep track of progress: the step
 * and where one may go come in as props, and clicks go out through callbacks. While mounted it
 * also raises the first-run flag in the shell's UI state. `OnboardingStepBody` separately lays out
 * what a step's view holds.
 */
import {
  Button,
  Dialog,
  DialogDescription,
  DialogPortal,
  DialogTitle,
  mergeClasses,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
  useModalLayer,
} from '@vorn/ui';
import { Dialog as DialogPrimitive } from '@base-ui/react/dialog';
import type { OnboardingStepView } from '@vorn/plugin-shell/contracts';
import { ArrowLeft, ArrowRight } from 'lucide-react';
import { AnimatePresence, motion, MotionConfig } from 'motion/react';
import { type ReactNode, type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { useShellUi } from '../ShellUi';
import { useKeyboardAfterwards } from '../useKeyboardAfterwards';
import type { OnboardingStep, StepChrome } from './onboardingFlow';

interface OnboardingFrameProps {
  step: OnboardingStep;
  chrome: StepChrome;
  /** The steps that the stepper counts. */
  progress: readonly OnboardingStep[];
  /**
   * A step for which this is false stays in the stepper, with its button disabled.
   */
  canJumpTo: (step: OnboardingStep) => boolean;
  /**
   * Governs both the exit button and closing through the dialog itself, for instance with Escape.
   */
  isDismissible: boolean;
  hasBack: boolean;
  onBack: () => void;
  /**
   * Called by Skip as well as by Continue, so the callback cannot tell the two apart.
   */
  onNext: () => void;
  /**
   * Called only for a primary button with a label of its own, not for `continue`.
   */
  onPrimary: () => void;
  onJump: (step: OnboardingStep) => void;
  onExit: () => void;
  children: ReactNode;
}

function OnboardingStepper({
  step: current,
  chrome,
  progress,
  canJumpTo,
  onJump,
}: Pick<OnboardingFrameProps, 'step' | 'chrome' | 'progress' | 'canJumpTo' | 'onJump'>) {
  // Steps before this index are coloured as passed. On the third of five steps it is 2: the first
  // two are passed, and the text for screen readers says Step 3 of 5.
  const position = progress.indexOf(current);
  return (
    // Above the step, but after it for the keyboard.
    <div className="order-first flex justify-center gap-1.5">
      {progress.map((step, index) => (
        <Tooltip key={step.key}>
          <TooltipTrigger
            render={
              <button
                type="button"
                aria-label={`Go to step ${index + 1}: ${step.metadata.label}`}
                aria-current={step === current ? 'step' : undefined}
                disabled={chrome.isBusy || !canJumpTo(step)}
                onClick={() => onJump(step)}
                className={mergeClasses(
                  'h-1 rounded-full transition-[width,background-color] duration-200 focus-visible:outline-2 focus-visible:outline-offset-4 focus-visible:outline-ring',
                  step === current ? 'w-9 bg-foreground' : 'w-5 bg-state-selected-strong',
                  index < position && 'bg-muted-foreground',
                )}
              />
            }
          />
          <TooltipContent sideOffset={8}>{step.metadata.label}</TooltipContent>
        </Tooltip>
      ))}
      <span className="sr-only">
        Step {position + 1} of {progress.length}
      </span>
    </div>
  );
}

function OnboardingFooter({
  chrome: { isSkippable, isBusy, primary },
  hasBack,
  onBack,
  onNext,
  onPrimary,
}: Pick<OnboardingFrameProps, 'chrome' | 'hasBack' | 'onBack' | 'onNext' | 'onPrimary'>) {
  // `primary` is the word `continue`, an object with its own label and disabled state, or absent,
  // which leaves the button out. Only the object can disable its button by itself; `isBusy`
  // disables all the buttons here.
  const isContinue = primary === 'continue';
  return (
    <div className="flex gap-2">
      {hasBack && (
        <Button variant="ghost" disabled={isBusy} onClick={onBack}>
          <ArrowLeft />
          Back
        </Button>
      )}
      <span className="flex-1" />
      {isSkippable && (
        <Button variant="ghost" disabled={isBusy} onClick={onNext}>
          Skip
        </Button>
      )}
      {primary && (
        <Button disabled={isBusy || (!isContinue && primary.disabled)} onClick={isContinue ? onNext : onPrimary}>
          {isContinue ? 'Continue' : primary.label}
          <ArrowRight data-icon="inline-end" />
        </Button>
      )}
    </div>
  );
}

/** Takes the keyboard to the step that has just come, which is also read out then. */
function FocusOnArrival({ popup }: { popup: RefObject<HTMLElement | null> }) {
  // Sits inside the element keyed by step, so it mounts anew with each one, and because of
  // `mode="wait"` only once the former step has left. The focus goes to the popup, not to a
  // control, and does not scroll the step.
  useEffect(() => popup.current?.focus({ preventScroll: true }), [popup]);
  return null;
}

/** Covers the window while there is something to set up. */
export function OnboardingFrame(props: OnboardingFrameProps) {
  const { step, chrome, progress, isDismissible, onExit, children } = props;
  const popup = useRef<HTMLDivElement>(null);
  // `popup` itself is not put on an element here. The ref from the hook is, and the focus code
  // below relies on the hook to fill `popup` as well.
  const popupRef = useModalLayer(popup);
  const ui = useShellUi();
  // As a layout effect this runs before the browser paints, so the shell learns of the cover
  // before it is seen. The cleanup lowers the flag again when the frame is unmounted.
  useLayoutEffect(() => {
    ui.setFirstRunShown(true);
    return () => ui.setFirstRunShown(false);
  }, [ui]);
  useKeyboardAfterwards();
  // A splash step gets the bare area without card, footer or stepper, so its content has to bring
  // its own way onward.
  const isSplash = step.metadata.layout === 'splash';
  // The dialog is permanently `open`, so a wish to close it only calls `onExit`, and not while a
  // step is busy. It disappears when the parent stops rendering this frame.
  const canLeave = isDismissible && !chrome.isBusy;
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && canLeave && onExit()} disablePointerDismissal>
      <DialogPortal>
        <DialogPrimitive.Popup
          ref={popupRef}
          initialFocus={popup}
          data-onboarding-step={step.key}
          // As in every dialog, chords run no commands: what they would open is covered.
          data-slot="dialog-content"
          className="fixed inset-0 z-50 flex flex-col overflow-hidden bg-background outline-hidden"
        >
          <MotionConfig reducedMotion="user">
            <AnimatePresence mode="wait" initial={false}>
              <motion.div
                key={step.key}
                className={mergeClasses(
                  'flex min-h-0 flex-1 flex-col overflow-y-auto',
                  !isSplash && '[scrollbar-gutter:stable_both-edges]',
                )}
                initial={{ opacity: 0, y: 16 }}
                animate={{ opacity: 1, y: 0, transition: { duration: 0.4, ease: [0.16, 1, 0.3, 1] } }}
                exit={{ opacity: 0, y: -12, transition: { duration: 0.18 } }}
              >
                <FocusOnArrival popup={popup} />
                {isSplash ? (
                  children
                ) : (
                  <div className="m-auto grid w-220 max-w-[calc(100vw-2rem)] gap-4 pt-14 pb-10 [@media(max-height:36rem)]:gap-3 [@media(max-height:36rem)]:pb-3">
                    <section className="grid min-h-[min(27rem,100dvh-11rem)] overflow-hidden rounded-2xl bg-card shadow-md ring ring-border">
                      {children}
                    </section>
                    <OnboardingFooter {...props} />
                    {progress.length > 0 && <OnboardingStepper {...props} />}
                  </div>
                )}
              </motion.div>
            </AnimatePresence>
          </MotionConfig>
          {/* Last for the keyboard: a step begins with its own controls. */}
          <div
            className={mergeClasses(
              'absolute inset-x-0 top-0 z-1 flex h-12 items-center justify-end pr-3 pl-21 [app-region:drag]',
              !isSplash && 'bg-background',
            )}
          >
            {isDismissible && (
              <Button
                variant="ghost"
                size="sm"
                disabled={chrome.isBusy}
                onClick={onExit}
                className="text-muted-foreground [app-region:no-drag]"
              >
                Exit setup
              </Button>
            )}
          </div>
        </DialogPrimitive.Popup>
      </DialogPortal>
    </Dialog>
  );
}

/**
 * Uses the dialog's title and description parts and not plain headings, since the popup has no
 * label of its own. A splash step gets neither from here.
 */
const OnboardingHeading = ({ title, subtitle }: Pick<OnboardingStepView, 'title' | 'subtitle'>) => (
  <>
    <DialogTitle className="text-xl font-semibold tracking-[-0.022em]">{title}</DialogTitle>
    <DialogDescription className="mt-2 mb-6 text-pretty">{subtitle}</DialogDescription>
  </>
);

/** A step's content, in one column or with something to look at beside it. */
export function OnboardingStepBody({ view, isSplash }: { view: OnboardingStepView; isSplash: boolean }) {
  // For a splash only `body` is used; title, subtitle and `aside` are dropped. Otherwise
  // `centered` wins over `aside`, so a centred view stays in one column even if it has one. The
  // aside appears only from the `md` width on and is hidden from screen readers, so it must not
  // hold anything that a step depends on.
  const { title, subtitle, body, aside, centered } = view;
  if (isSplash) return body;
  return (
    <div className={mergeClasses('grid h-full', aside && !centered && 'md:grid-cols-2')}>
      <div className={mergeClasses('min-w-0 p-9 [@media(max-height:36rem)]:p-6', centered && 'text-center')}>
        <OnboardingHeading title={title} subtitle={subtitle} />
        {body}
      </div>
      {aside && !centered && (
        <div
          aria-hidden
          className="on-tint hidden place-items-center border-l border-border-subtle bg-pane-raised p-6 md:grid"
        >
          {aside}
        </div>
      )}
    </div>
  );
}
