import {
  Button,
  type ButtonProps,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  Spinner,
} from '@vorn/ui';
import { type ReactNode, useRef } from 'react';
import { submitting } from '../submitting';
import { useKeyboardWithin } from './useKeyboardWithin';

interface DialogStepProps {
  title: ReactNode;
  description: ReactNode;
  /** What leads on, and what leads back at its left. */
  footer: ReactNode;
  /** Its controls wait for something that runs. */
  pending?: boolean;
  /** Makes the step a form. */
  onSubmit?: (() => void) | undefined;
  children: ReactNode;
}

/** One view of a dialog that leads through several. It hands the keyboard to its first control. */
export function DialogStep({ title, description, footer, pending = false, onSubmit, children }: DialogStepProps) {
  const frame = useRef<HTMLDivElement>(null);
  useKeyboardWithin(frame, pending);
  const content = (
    <>
      <DialogHeader className="flex-none gap-1 px-4 pt-4 pb-3">
        <DialogTitle className="flex items-center gap-2">{title}</DialogTitle>
        <DialogDescription className="leading-snug">{description}</DialogDescription>
      </DialogHeader>
      <div className="flex min-h-0 scroll-pb-4 flex-col gap-4 overflow-y-auto p-4 pt-1">{children}</div>
      <DialogFooter className="m-0 flex-none">{footer}</DialogFooter>
    </>
  );
  return (
    <div ref={frame} className="flex max-h-[calc(100dvh-2rem)] min-w-0 flex-col">
      {onSubmit ? (
        <form noValidate className="contents" onSubmit={submitting(onSubmit)}>
          {content}
        </form>
      ) : (
        content
      )}
    </div>
  );
}

/** The way back stands at the left, its word under the words above. */
export const BackButton = (props: Pick<ButtonProps, 'disabled' | 'onClick'>) => (
  <Button variant="ghost" className="sm:mr-auto sm:-ml-3.25" {...props}>
    Back
  </Button>
);

interface SubmitButtonProps extends Pick<ButtonProps, 'variant' | 'size'> {
  pending: boolean;
  /** Stands there while it runs. */
  busy: string;
  children: string;
}

export const SubmitButton = ({ pending, busy, children, ...props }: SubmitButtonProps) => (
  <Button type="submit" disabled={pending} {...props}>
    {pending && <Spinner role="presentation" aria-label={undefined} className="size-3.5" />}
    {pending ? busy : children}
  </Button>
);
