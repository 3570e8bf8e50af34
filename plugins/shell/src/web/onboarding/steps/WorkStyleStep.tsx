/*
 * Lets the person choose between two work styles and saves the choice before the first run goes
 * on. The chosen style drives the radio buttons, the preview beside them and the warning about
 * existing permission rules. Two effects run beside this: one reports once that the step was seen,
 * the other asks whether there are conflicting rules. Saving locks the choice, and a failure keeps
 * the person on the step with a button to retry.
 */
import { kernelTelemetryObject, messageOf, trackEvent } from '@vorn/kernel';
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { WORK_STYLES, type WorkStyle, workStyleObject } from '@vorn/plugin-core/contracts';
import type { OnboardingStepImplementation } from '@vorn/plugin-shell/contracts';
import { FieldError, RadioGroup, RadioGroupItem } from '@vorn/ui';
import { Check, FileCode, Info } from 'lucide-react';
import { AnimatePresence, motion } from 'motion/react';
import { type ComponentProps, useEffect, useState } from 'react';

/**
 * The Record type makes the compiler ask for an entry here as soon as a work style is added.
 */
const STYLES: Record<WorkStyle, { title: string; description: string; detail: string; caption: string }> = {
  'human-in-the-loop': {
    title: 'Review first',
    description: 'Vorn pauses and shows you its plan as it works.',
    detail: 'Asks before editing files or running commands.',
    caption: 'Vorn asks before it changes anything.',
  },
  autonomous: {
    title: 'High autonomy',
    description: 'Fewer interruptions, streamlined interface.',
    detail: 'Edits files in the workspace without asking. Still asks before running commands or notebook code.',
    caption: 'Fewer interruptions.',
  },
};

/**
 * Lives in the module and not in the component, so going back to this step does not report it a
 * second time. It is reset only when the page loads anew.
 */
let isShownReported = false;

/** The whole row is the label of its radio button. */
function WorkStyleOption({ style }: { style: WorkStyle }) {
  const { title, description, detail } = STYLES[style];
  return (
    <label className="on-tint flex gap-3 rounded-lg border border-border p-4 hover:bg-state-hover has-data-checked:border-primary/45 has-data-checked:bg-state-hover has-data-disabled:cursor-not-allowed has-data-disabled:opacity-50">
      <RadioGroupItem value={style} className="mt-0.5" />
      <span className="grid gap-1 leading-snug">
        <span className="font-medium">{title}</span>
        <span className="text-muted-foreground">{description}</span>
        <span className="flex gap-1.5 text-muted-foreground">
          <Check className="mt-0.5 flex-none" />
          {detail}
        </span>
      </span>
    </label>
  );
}

/**
 * The flag replacesRules shows the note that existing permission rules will be replaced; the
 * parent decides when it applies.
 */
interface WorkStylePickerProps {
  value: WorkStyle;
  onChange: (style: WorkStyle) => void;
  disabled: boolean;
  replacesRules: boolean;
  error: string | undefined;
}

const WorkStylePicker = ({ value, onChange, disabled, replacesRules, error }: WorkStylePickerProps) => (
  <div className="grid gap-3">
    <RadioGroup aria-label="Work style" value={value} disabled={disabled} onValueChange={onChange}>
      {WORK_STYLES.map((style) => (
        <WorkStyleOption key={style} style={style} />
      ))}
    </RadioGroup>
    {replacesRules && (
      <p className="flex gap-2 text-muted-foreground">
        <Info className="mt-0.75 flex-none" />
        This replaces the matching permission rules already in your Vorn config.
      </p>
    )}
    {error && <FieldError>{error}</FieldError>}
  </div>
);

const Line = ({ className }: { className: string }) => <span className={`h-2 rounded-full ${className}`} />;

/** A picture of what the person will see when the agent edits a file. */
function WorkStylePreview({ style }: { style: WorkStyle }) {
  // Switches the card between an edit that waits for Deny or Allow and one that is already done.
  // The style is also the key of the card, so a change makes the old card leave before the new one
  // enters.
  const asks = style === 'human-in-the-loop';
  return (
    <figure className="grid w-72 gap-4 select-none">
      <div className="grid gap-2">
        <Line className="w-4/5 bg-state-selected-strong" />
        <Line className="w-3/5 bg-state-selected-strong" />
      </div>
      <AnimatePresence mode="wait" initial={false}>
        <motion.div
          key={style}
          initial={{ opacity: 0, y: 6 }}
          animate={{ opacity: 1, y: 0 }}
          exit={{ opacity: 0, y: -6 }}
          transition={{ duration: 0.2 }}
          className="grid gap-3 rounded-xl bg-popover p-4 shadow-md ring ring-hairline"
        >
          <span className="flex items-center gap-2 text-xs">
            <FileCode className="text-muted-foreground" />
            src/app.tsx
            {!asks && (
              <span className="ml-auto flex items-center gap-1 text-success">
                <Check />
                Edited
              </span>
            )}
          </span>
          <span className="grid gap-1.5">
            <Line className="w-full bg-success/25" />
            <Line className="w-2/3 bg-destructive/25" />
          </span>
          {asks && (
            <span className="flex justify-end gap-2 text-xs font-medium">
              <span className="rounded-sm border border-border px-2.5 py-1">Deny</span>
              <span className="rounded-sm bg-primary px-2.5 py-1 text-primary-foreground">Allow</span>
            </span>
          )}
        </motion.div>
      </AnimatePresence>
      <figcaption className="text-center text-muted-foreground">{STYLES[style].caption}</figcaption>
    </figure>
  );
}

/** Asks how much the agent may do by itself. */
export function WorkStyleStep({ next, children: render }: ComponentProps<OnboardingStepImplementation['Step']>) {
  const sdk = useSdk();
  const workStyle = useDomainObject(workStyleObject);
  const telemetry = useDomainObject(kernelTelemetryObject);
  // Preselected, so a person who just continues saves 'autonomous'.
  const [style, setStyle] = useState<WorkStyle>('autonomous');
  // Stays false until the answer arrives, and also if the question fails. The note needs the style
  // 'human-in-the-loop' as well, so with conflicts found it comes and goes with the choice.
  const [hasConflicts, setConflicts] = useState(false);
  const [isSaving, setSaving] = useState(false);
  const [error, setError] = useState<string>();

  useEffect(() => {
    // The telemetry object may arrive after the first render. It is a dependency of the effect,
    // which therefore runs again then; setting the flag before that would lose the event.
    if (isShownReported || !telemetry) return;
    isShownReported = true;
    trackEvent(sdk, 'work-style-shown');
  }, [sdk, telemetry]);
  useEffect(() => {
    // Guards against a late answer: once the step is unmounted or the work style object has
    // changed, the result is dropped.
    let isCurrent = true;
    // Without an answer there is nothing to warn of.
    workStyle?.methods.conflicts().then(
      ({ keys }) => isCurrent && setConflicts(keys.length > 0),
      () => {},
    );
    // The void keeps the cleanup from returning the value of the assignment.
    return () => void (isCurrent = false);
  }, [workStyle]);

  // Stores the choice and moves on only when that has worked. Failures are caught in here, so
  // callers need not handle a rejection.
  const save = async () => {
    setSaving(true);
    setError(undefined);
    // Sent before the outcome is known, so it counts attempts: a failed save and its retry send
    // two events.
    trackEvent(sdk, 'work-style-selected', { style });
    try {
      // Thrown inside the try so that a missing connection takes the same way as a failed save:
      // the message appears and the button offers a retry.
      if (!workStyle) throw new Error("Vorn isn't connected yet. Try again in a moment.");
      await workStyle.methods.apply({ style });
      next();
    } catch (failure) {
      setError(messageOf(failure, 'Could not save your work style.'));
    } finally {
      // Unlocks the radio buttons and the frame's button after either outcome.
      setSaving(false);
    }
  };
  // The label follows the state in this order: 'Saving…' during the save, 'Retry' while an error
  // is shown, otherwise 'Continue'.
  return render({
    title: 'Choose how you want to work',
    subtitle: 'Decide how often Vorn checks with you before it edits files or runs commands.',
    body: (
      <WorkStylePicker
        value={style}
        onChange={(chosen) => {
          setStyle(chosen);
          // A new choice makes the old error pointless; clearing it also turns 'Retry' back into
          // 'Continue'.
          setError(undefined);
        }}
        disabled={isSaving}
        replacesRules={hasConflicts && style === 'human-in-the-loop'}
        error={error}
      />
    ),
    aside: <WorkStylePreview style={style} />,
    primary: {
      label: isSaving ? 'Saving…' : error ? 'Retry' : 'Continue',
      disabled: isSaving,
      onClick: () => void save(),
    },
    busy: isSaving,
  });
}
