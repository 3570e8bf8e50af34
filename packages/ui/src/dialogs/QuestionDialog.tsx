import { type ReactNode, useRef } from 'react';
import type { ButtonVariants } from '../button/Button';
import { Spinner } from '../display/Spinner';
import { focusedPlace } from '../keyboard/focusedPlace';
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  type AlertDialogContentProps,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from './AlertDialog';
import { dialogRoot } from './useDialog';

interface Answer {
  label: string;
  variant?: ButtonVariants['variant'];
  /** Its owner takes the dialog away, now or when the work is done. */
  run: () => unknown;
  /** While it is carried out. Then nothing else can be chosen, and the dialog stays. */
  pendingLabel?: string | false;
  'data-qa-id'?: string;
}

interface QuestionDialogProps extends Omit<AlertDialogContentProps, 'title' | 'children'> {
  title: ReactNode;
  description: ReactNode;
  /** What the question is about, or why it could not be done. */
  children?: ReactNode;
  answers: readonly Answer[];
  cancel?: { label?: string; 'data-qa-id'?: string };
  /** Whoever writes has not asked for it: over a text, no key answers before they have gone to a button. */
  isUnexpected?: boolean;
  /** Without it, the dialog is there until its owner takes it away. */
  open?: boolean;
  onClose: () => void;
  onClosed?: () => void;
}

/** A question with a few answers. */
export function QuestionDialog({
  title,
  description,
  children,
  answers,
  cancel: { label: cancelLabel = 'Cancel', ...cancel } = {},
  isUnexpected = false,
  open = true,
  onClose,
  onClosed = () => {},
  ...content
}: QuestionDialogProps) {
  const isPending = answers.some(({ pendingLabel }) => pendingLabel);
  const popup = useRef<HTMLDivElement>(null);
  const initialFocus = () => (focusedPlace()?.matches(':read-write') ? popup.current : true);
  return (
    <AlertDialog {...dialogRoot({ open, onClose: () => isPending || onClose(), onClosed })}>
      <AlertDialogContent {...(isUnexpected && { ref: popup, initialFocus })} {...content}>
        <AlertDialogHeader>
          <AlertDialogTitle>{title}</AlertDialogTitle>
          <AlertDialogDescription>{description}</AlertDialogDescription>
        </AlertDialogHeader>
        {children}
        <AlertDialogFooter>
          <AlertDialogCancel {...cancel} disabled={isPending}>
            {cancelLabel}
          </AlertDialogCancel>
          {answers.map(({ label, run, pendingLabel, ...button }) => (
            <AlertDialogAction
              key={label}
              {...button}
              disabled={isPending}
              // The second click of a double one was meant for what stood here before, such as the question before this one.
              onClick={({ detail }) => detail < 2 && void run()}
            >
              {pendingLabel && <Spinner data-icon="inline-start" />}
              {pendingLabel || label}
            </AlertDialogAction>
          ))}
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}
