import type { ComponentProps, ReactNode } from 'react';
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '../dialogs/Dialog';
import { mergeClasses } from '../styling/mergeClasses';

export interface CommandPaletteProps extends Omit<ComponentProps<typeof Dialog>, 'children'> {
  /** Read to assistive technology only, like the description. */
  title?: string;
  description?: string;
  showCloseButton?: boolean;
  /** The command that also opened it, so that its keys close it again. */
  closedBy?: string;
  className?: string;
  children?: ReactNode;
}

/** A dialog that holds a command menu. */
export function CommandPalette({
  title = 'Command Palette',
  description = 'Search for a command to run...',
  showCloseButton = false,
  closedBy,
  className,
  children,
  ...props
}: CommandPaletteProps) {
  return (
    <Dialog {...props}>
      <DialogContent
        showCloseButton={showCloseButton}
        data-closed-by={closedBy}
        className={mergeClasses(
          'top-1/3 translate-y-0 overflow-hidden rounded-xl p-0 sm:max-w-xl',
          // What is left below its top, for the list in it.
          '[--available-height:calc(66vh-1.5rem)]',
          className,
        )}
      >
        <DialogHeader className="sr-only">
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription>{description}</DialogDescription>
        </DialogHeader>
        {children}
      </DialogContent>
    </Dialog>
  );
}
