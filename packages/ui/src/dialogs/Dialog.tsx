/*
 * Builds the general dialog and its parts on the library's dialog, and adds rules for when a press
 * beside it may close it. Input that bubbles up to the popup marks the form or field it came from
 * with an attribute in the DOM. When the library wants to close, the root looks for that mark in
 * the topmost layer and either cancels the change or tells the owner. The content also registers
 * the popup as a layer and notes who had the keyboard, for the time after closing.
 */
import { Dialog as DialogPrimitive } from '@base-ui/react/dialog';
import { X } from 'lucide-react';
import type { ComponentProps, FormEvent } from 'react';
import { Button } from '../button/Button';
import { endsWord } from '../keyboard/typing';
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';
import {
  dialogDescriptionClass,
  dialogFooterClass,
  dialogOverlayClass,
  dialogPopupClass,
  dialogTitleClass,
} from './dialogClasses';
import { KeyboardBefore, useKeyboardBack } from './KeyboardBefore';
import { topModalLayer } from './modalLayers';
import { useModalLayer } from './useModalLayer';
import { ModalPopupContext, useTopmostEscape } from './useTopmostEscape';

const FORM = 'form, [data-slot=field]';
/** What is chosen without typing marks itself with it. */
const FILLED_IN = 'data-filled-in';

/**
 * Input outside a form or field leaves no mark, so a dialog with just a search box still closes by
 * a press beside it. Nothing here takes the mark off again: a field that was emptied still counts
 * as filled in.
 */
function markFilledIn({ target }: FormEvent) {
  if (target instanceof Element) target.closest(FORM)?.setAttribute(FILLED_IN, '');
}

/**
 * A press beside it closes a dialog, but never one with a form that the person has begun to fill in. The second click of a
 * double one was meant for what the first has opened.
 */
export function Dialog({ onOpenChange, ...props }: DialogPrimitive.Root.Props) {
  // Only an outside press can be held back here. Escape or the close button reaches the owner even
  // when a form is marked.
  const { setPopup, change } = useTopmostEscape((open, details) => {
    // `detail` counts the clicks in a row: 1 for a single click, 2 for the second of a double one.
    const isKept =
      details.reason === 'outside-press' &&
      (details.event.detail > 1 || topModalLayer()?.querySelector(`[${FILLED_IN}]`));
    // Cancelling tells the library to stay open, and the owner never hears of that press.
    if (isKept) details.cancel();
    else onOpenChange?.(open, details);
  });
  return (
    <ModalPopupContext value={setPopup}>
      <DialogPrimitive.Root {...props} onOpenChange={change} />
    </ModalPopupContext>
  );
}

export const DialogPortal = styledPart(DialogPrimitive.Portal, 'dialog-portal');

/**
 * The library leaves out the backdrop of a nested dialog unless it is forced, so the default here
 * dims what lies behind that one too.
 */
export function DialogOverlay({ forceRender = true, className, ...props }: PartProps<typeof DialogPrimitive.Backdrop>) {
  return (
    <DialogPrimitive.Backdrop
      data-slot="dialog-overlay"
      forceRender={forceRender}
      // Whoever writes in a dialog that stays open writes on.
      onMouseDown={(event) => event.preventDefault()}
      {...props}
      className={mergeClasses(dialogOverlayClass, className)}
    />
  );
}

export const DialogClose = styledPart(DialogPrimitive.Close, 'dialog-close');

export interface DialogContentProps extends PartProps<typeof DialogPrimitive.Popup> {
  showCloseButton?: boolean;
  overlayClassName?: string;
  /** Where to render, for a surface that keeps its dialogs inside. */
  container?: ComponentProps<typeof DialogPrimitive.Portal>['container'];
}

/**
 * The caller can replace `finalFocus` and the slot name, which stand before the spread. Ref and
 * classes are combined with the caller's, while `onKeyDownCapture` is replaced by the one here.
 */
export function DialogContent({
  showCloseButton = true,
  overlayClassName,
  container,
  ref,
  className,
  children,
  ...props
}: DialogContentProps) {
  const popupRef = useModalLayer(ref);
  const { finalFocus, setBefore } = useKeyboardBack();
  return (
    <DialogPortal container={container}>
      <DialogOverlay className={overlayClassName} />
      <DialogPrimitive.Popup
        data-slot="dialog-content"
        finalFocus={finalFocus}
        {...props}
        ref={popupRef}
        // It may tell of something that has ended, while somebody writes.
        onKeyDownCapture={(event) => endsWord(event) && event.preventDefault()}
        onInput={(event) => {
          // This handler takes the place of the caller's `onInput` from the spread, so that one
          // has to be called by hand after the mark is set.
          markFilledIn(event);
          props.onInput?.(event);
        }}
        className={mergeClasses(dialogPopupClass, 'w-full max-w-[calc(100%-2rem)] sm:max-w-96', className)}
      >
        {children}
        {showCloseButton && (
          <DialogClose render={<Button variant="ghost" size="icon-sm" className="absolute top-2 right-2" />}>
            <X />
            <span className="sr-only">Close</span>
          </DialogClose>
        )}
        <KeyboardBefore tell={setBefore} />
      </DialogPrimitive.Popup>
    </DialogPortal>
  );
}

export const DialogHeader = styledPart('div', 'dialog-header', 'flex flex-col gap-0.5');

/**
 * The close button is off by default here, since the content already shows one in its corner.
 */
export function DialogFooter({
  showCloseButton = false,
  className,
  children,
  ...props
}: PartProps<'div'> & { showCloseButton?: boolean }) {
  return (
    <div data-slot="dialog-footer" {...props} className={mergeClasses(dialogFooterClass, className)}>
      {children}
      {showCloseButton && <DialogClose render={<Button variant="outline" />}>Close</DialogClose>}
    </div>
  );
}

export const DialogTitle = styledPart(DialogPrimitive.Title, 'dialog-title', dialogTitleClass);

export const DialogDescription = styledPart(DialogPrimitive.Description, 'dialog-description', dialogDescriptionClass);
