/*
 * Wraps content in Base UI's scroll parts and draws the bar itself. The content scrolls in the
 * viewport, which fills the root, so the root needs a limited size before anything can scroll.
 */
import { ScrollArea as ScrollAreaPrimitive } from '@base-ui/react/scroll-area';
import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';

/**
 * Props and `className` go to the root, not to the viewport that scrolls. The viewport inherits
 * the corners, so that its focus ring follows the rounding a caller gives the root.
 */
export function ScrollArea({ className, children, ...props }: PartProps<typeof ScrollAreaPrimitive.Root>) {
  return (
    <ScrollAreaPrimitive.Root data-slot="scroll-area" {...props} className={mergeClasses('relative', className)}>
      <ScrollAreaPrimitive.Viewport
        data-slot="scroll-area-viewport"
        className="size-full rounded-[inherit] outline-hidden transition-[box-shadow] focus-visible:ring-3 focus-visible:ring-ring/34"
      >
        <ScrollAreaPrimitive.Content>{children}</ScrollAreaPrimitive.Content>
      </ScrollAreaPrimitive.Viewport>
      <ScrollBar />
      <ScrollAreaPrimitive.Corner />
    </ScrollAreaPrimitive.Root>
  );
}

/**
 * `ScrollArea` places only the vertical one. The size and the border side follow
 * `data-orientation`: 2.5 units wide when vertical, 2.5 units high when horizontal.
 */
export function ScrollBar({
  orientation = 'vertical',
  className,
  ...props
}: PartProps<typeof ScrollAreaPrimitive.Scrollbar>) {
  return (
    <ScrollAreaPrimitive.Scrollbar
      data-slot="scroll-area-scrollbar"
      orientation={orientation}
      {...props}
      className={mergeClasses(
        'flex touch-none border-transparent p-px select-none data-[orientation=horizontal]:h-2.5 data-[orientation=horizontal]:flex-col data-[orientation=horizontal]:border-t data-[orientation=vertical]:w-2.5 data-[orientation=vertical]:border-l',
        className,
      )}
    >
      <ScrollAreaPrimitive.Thumb
        data-slot="scroll-area-thumb"
        className="relative flex-1 rounded-full bg-(--app-scrollbar-thumb) transition-colors hover:bg-(--app-scrollbar-thumb-hover)"
      />
    </ScrollAreaPrimitive.Scrollbar>
  );
}
