import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  type DialogFrame,
  DialogHeader,
  dialogRoot,
  DialogTitle,
  mergeClasses,
} from '@vorn/ui';
import type { ReactNode } from 'react';

interface PackagesDialogProps {
  frame: DialogFrame;
  title: ReactNode;
  description: ReactNode;
  /** The last of them takes the height that is left and scrolls. */
  children: ReactNode;
  /** What is chosen and what it brings about, while there is anything. */
  side?: ReactNode;
  footer: ReactNode;
  /** Makes the dialog a form. */
  onSubmit?: () => void;
  'data-qa-id': string;
}

/** The large dialogs in which packages are chosen. */
export function PackagesDialog(props: PackagesDialogProps) {
  const { frame, title, description, children, side, footer, onSubmit, ...rest } = props;
  return (
    <Dialog {...dialogRoot(frame)}>
      <DialogContent
        showCloseButton={false}
        className="h-[max(80dvh,min(34rem,100dvh-2rem))] w-[calc(100%-2rem)] gap-0 overflow-clip p-0 sm:max-w-240 dark:bg-card"
        {...rest}
      >
        <form
          onSubmit={(event) => {
            event.preventDefault();
            onSubmit?.();
          }}
          className="flex min-h-0 flex-col"
        >
          <div
            className={mergeClasses(
              // The column comes without a jump: the words of the rows stay where they are.
              'grid min-h-0 flex-1 grid-rows-1 transition-[grid-template-columns,grid-template-rows] duration-200 ease-fold',
              // In a narrow window it comes below, whole, and one scrolls there rather than leave no room for the packages.
              'max-md:grid-cols-1 max-md:grid-rows-[minmax(24rem,1fr)_0rem] max-md:overflow-y-auto md:grid-cols-[minmax(0,1fr)_0rem]',
              side && 'max-md:grid-rows-[minmax(24rem,1fr)_max-content] md:grid-cols-[minmax(0,1fr)_22rem]',
            )}
          >
            <div className="flex min-h-0 min-w-0 flex-col gap-3 p-4">
              <DialogHeader>
                <DialogTitle>{title}</DialogTitle>
                <DialogDescription>{description}</DialogDescription>
              </DialogHeader>
              {children}
            </div>
            <div
              className={mergeClasses(
                'on-tint overflow-hidden border-border-subtle bg-state-hover md:border-l',
                // Below, the line alone would make room to scroll.
                side && 'max-md:border-t',
              )}
            >
              <div className="p-4 md:h-full md:w-88 md:overflow-y-auto">{side}</div>
            </div>
          </div>
          <DialogFooter className="m-0 sm:items-center">{footer}</DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
