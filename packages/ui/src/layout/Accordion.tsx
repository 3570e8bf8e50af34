/*
 * Builds an accordion from Base UI parts: the root, item, header and panel keep the behaviour, and
 * this code adds classes, slots and icons. Styling follows state attributes on the rendered
 * elements, so nothing here holds whether an item is open. The caller's props come after
 * `data-slot` and can replace it, while `className` is taken out and merged separately.
 */
import { Accordion as AccordionPrimitive } from '@base-ui/react/accordion';
import { ChevronDown, ChevronUp } from 'lucide-react';
import { mergeClasses } from '../styling/mergeClasses';
import { focusRing } from '../styling/sharedClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';

export const Accordion = styledPart(AccordionPrimitive.Root, 'accordion', 'flex w-full flex-col');

export const AccordionItem = styledPart(AccordionPrimitive.Item, 'accordion-item', 'not-last:border-b');

/**
 * Both icons are in the page at once, and `aria-expanded` on the trigger decides by CSS which one
 * shows. They let pointer events through, so that a click lands on the button.
 */
const iconClass = 'pointer-events-none size-4 shrink-0 text-muted-foreground';

export function AccordionTrigger({ className, children, ...props }: PartProps<typeof AccordionPrimitive.Trigger>) {
  return (
    <AccordionPrimitive.Header className="flex">
      <AccordionPrimitive.Trigger
        data-slot="accordion-trigger"
        {...props}
        className={mergeClasses(
          'group/accordion-trigger flex flex-1 items-start justify-between gap-2 rounded-md border border-transparent py-2.5 text-left text-sm font-medium transition-colors hover:underline data-disabled:pointer-events-none data-disabled:opacity-50',
          focusRing,
          className,
        )}
      >
        {children}
        <ChevronDown
          data-slot="accordion-trigger-icon"
          className={mergeClasses(iconClass, 'group-aria-expanded/accordion-trigger:hidden')}
        />
        <ChevronUp
          data-slot="accordion-trigger-icon"
          className={mergeClasses(iconClass, 'hidden group-aria-expanded/accordion-trigger:block')}
        />
      </AccordionPrimitive.Trigger>
    </AccordionPrimitive.Header>
  );
}

/**
 * The caller's `className` goes to the inner box, not to the panel. The padding sits there too: on
 * the panel it would keep the height from closing fully to 0.
 */
export function AccordionContent({ className, children, ...props }: PartProps<typeof AccordionPrimitive.Panel>) {
  return (
    <AccordionPrimitive.Panel
      data-slot="accordion-content"
      {...props}
      className="h-(--accordion-panel-height) overflow-hidden text-sm transition-[height] duration-200 ease-fold data-ending-style:h-0 data-starting-style:h-0"
    >
      <div className={mergeClasses('pb-2.5 [&_a]:underline [&_p:not(:last-child)]:mb-4', className)}>{children}</div>
    </AccordionPrimitive.Panel>
  );
}
