/*
 * Builds the parts of a dialog that asks for an answer, on top of the library's alert dialog. The
 * root routes open changes through the Escape hook and gives the hook's popup setter to what is
 * inside by context. The content joins overlay and popup, registers the popup as a modal layer and
 * remembers where the keyboard was, so that closing can give it back. Its size is written to the
 * popup as a data attribute, which header and footer read through the `alert-dialog` group, so
 * those two need to stand inside the content.
 */
import { AlertDialog as AlertDialogPrimitive } from '@base-ui/react/alert-dialog';
import type { ComponentProps } from 'react';
import { Button } from '../button/Button';
import type { ButtonProps, ButtonVariants } from '../button/Button';
import { endsWord } from '../keyboard/typing';
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';
import { DialogOverlay } from './Dialog';
import { dialogDescriptionClass, dialogFooterClass, dialogPopupClass, dialogTitleClass } from './dialogClasses';
import { KeyboardBefore, useKeyboardBack } from './KeyboardBefore';
import { useModalLayer } from './useModalLayer';
import { ModalPopupContext, useTopmostEscape } from './useTopmostEscape';

/**
 * The owner's handler goes into the hook and `change` goes to the library, so the owner hears of a
 * change only by way of the hook.
 */
export function AlertDialog({ onOpenChange, ...props }: AlertDialogPrimitive.Root.Props) {
  const { setPopup, change } = useTopmostEscape(onOpenChange);
  return (
    <ModalPopupContext value={setPopup}>
      <AlertDialogPrimitive.Root {...props} onOpenChange={change} />
    </ModalPopupContext>
  );
}

export const AlertDialogPortal = styledPart(AlertDialogPrimitive.Portal, 'alert-dialog-portal');

/**
 * The shared overlay spreads its props after its own `data-slot`, so the name given here replaces
 * that one, and a caller's would replace both.
 */
export function AlertDialogOverlay(props: ComponentProps<typeof DialogOverlay>) {
  return <DialogOverlay data-slot="alert-dialog-overlay" {...props} />;
}

export interface AlertDialogContentProps extends PartProps<typeof AlertDialogPrimitive.Popup> {
  /**
   * From the `sm` breakpoint on, `default` widens the popup from `max-w-80` to `max-w-96`; `sm`
   * stays narrow.
   */
  size?: 'default' | 'sm';
  container?: ComponentProps<typeof AlertDialogPrimitive.Portal>['container'];
}

/**
 * What stands before the spread, such as `finalFocus`, can be replaced by the caller. The ref, the
 * two capture handlers and the classes stand after it: the caller's ref and classes are worked in,
 * but a capture handler of the same name gives way to the one here.
 */
export function AlertDialogContent({
  size = 'default',
  container,
  ref,
  className,
  children,
  ...props
}: AlertDialogContentProps) {
  const popupRef = useModalLayer(ref);
  // `finalFocus` is undefined until `KeyboardBefore`, the last child of the popup, has told of a
  // place; until then the library decides.
  const { finalFocus, setBefore } = useKeyboardBack();
  return (
    <AlertDialogPortal container={container}>
      <AlertDialogOverlay />
      <AlertDialogPrimitive.Popup
        data-slot="alert-dialog-content"
        data-size={size}
        finalFocus={finalFocus}
        {...props}
        ref={popupRef}
        // A question may come while somebody writes.
        onKeyDownCapture={(event) => endsWord(event) && event.preventDefault()}
        // While it fades, one more press would give the answer again.
        onClickCapture={(event) => event.currentTarget.matches('[data-closed]') && event.stopPropagation()}
        className={mergeClasses(
          dialogPopupClass,
          'group/alert-dialog w-[calc(100%-2rem)] max-w-80 sm:data-[size=default]:max-w-96',
          className,
        )}
      >
        {children}
        <KeyboardBefore tell={setBefore} />
      </AlertDialogPrimitive.Popup>
    </AlertDialogPortal>
  );
}

/**
 * Centred at first; from the `sm` breakpoint on, only the default size moves to the left.
 */
export const AlertDialogHeader = styledPart(
  'div',
  'alert-dialog-header',
  'grid place-items-center gap-1.5 text-center sm:group-data-[size=default]/alert-dialog:place-items-start sm:group-data-[size=default]/alert-dialog:text-left',
);

/**
 * The small size swaps the row of buttons for two equal columns.
 */
export const AlertDialogFooter = styledPart(
  'div',
  'alert-dialog-footer',
  mergeClasses(
    dialogFooterClass,
    'group-data-[size=sm]/alert-dialog:grid group-data-[size=sm]/alert-dialog:grid-cols-2',
  ),
);

export const AlertDialogTitle = styledPart(AlertDialogPrimitive.Title, 'alert-dialog-title', dialogTitleClass);

export const AlertDialogDescription = styledPart(
  AlertDialogPrimitive.Description,
  'alert-dialog-description',
  mergeClasses(dialogDescriptionClass, 'text-balance md:text-pretty'),
);

/** Runs its handler and leaves the dialog open: the owner closes it when the work is done. */
export function AlertDialogAction(props: ButtonProps) {
  // A plain button and not the library's Close part, which would close the dialog with the click.
  return <Button data-slot="alert-dialog-action" {...props} />;
}

/** It has the keyboard first, and says so also to whoever came by pointer: their next Enter is for it. */
export function AlertDialogCancel({
  variant = 'outline',
  size = 'default',
  ...props
}: PartProps<typeof AlertDialogPrimitive.Close> & ButtonVariants) {
  // The ring hangs on `focus`, because a browser need not match `focus-visible` after a mouse
  // click.
  return (
    <AlertDialogPrimitive.Close
      data-slot="alert-dialog-cancel"
      {...props}
      render={<Button variant={variant} size={size} className="focus:border-ring focus:ring-3 focus:ring-ring/34" />}
    />
  );
}
