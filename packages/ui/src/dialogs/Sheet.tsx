/*
 * Turns the general dialog into a panel along one edge by classes alone. Opening, closing and
 * focus are those of `Dialog`; the content passes its classes down, where they follow the centred
 * popup's own and undo its position, rounding and fade. The chosen side sets both where the panel
 * rests and which way it slides.
 */
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import { variants } from '../styling/variants';
import type { VariantProps } from '../styling/variants';
import { Dialog, DialogContent, DialogDescription, DialogTitle } from './Dialog';
import type { DialogContentProps } from './Dialog';

/** A dialog that fills one edge of the window and comes out of it. */
export const Sheet = Dialog;

/**
 * Scale and opacity are held at 100 in the starting and ending style, so that the popup's
 * shrinking and fading don't mix with the slide. Both styles share one offset per side: `right`
 * comes in from `translate-x-full` and leaves to it.
 */
const sheetStyles = variants({
  base: [
    'flex max-h-none max-w-none translate-none flex-col gap-0 rounded-none p-0 sm:max-w-none',
    'transition-[translate] duration-200 ease-fold data-ending-style:scale-100 data-ending-style:opacity-100 data-starting-style:scale-100 data-starting-style:opacity-100',
  ],
  variants: {
    side: {
      left: 'inset-y-0 right-auto left-0 w-3/4 sm:w-96 data-ending-style:-translate-x-full data-starting-style:-translate-x-full',
      right:
        'inset-y-0 right-0 left-auto w-3/4 sm:w-96 data-ending-style:translate-x-full data-starting-style:translate-x-full',
      top: 'inset-x-0 top-0 bottom-auto w-full data-ending-style:-translate-y-full data-starting-style:-translate-y-full',
      bottom:
        'inset-x-0 top-auto bottom-0 w-full data-ending-style:translate-y-full data-starting-style:translate-y-full',
    },
  },
  defaultVariants: { side: 'right' },
});

/**
 * The default side is repeated here because `data-side` needs it too. The slot name travels in the
 * props and replaces `dialog-content`, and the caller's classes come last.
 */
export function SheetContent({
  side = 'right',
  className,
  ...props
}: DialogContentProps & VariantProps<typeof sheetStyles>) {
  return (
    <DialogContent
      data-slot="sheet-content"
      data-side={side}
      {...props}
      className={mergeClasses(sheetStyles({ side }), className)}
    />
  );
}

export const SheetHeader = styledPart('div', 'sheet-header', 'flex flex-col gap-0.5 p-4');

export const SheetTitle = styledPart(DialogTitle, 'sheet-title');

export const SheetDescription = styledPart(DialogDescription, 'sheet-description');
