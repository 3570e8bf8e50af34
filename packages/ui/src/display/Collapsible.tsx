import { Collapsible as CollapsiblePrimitive } from '@base-ui/react/collapsible';
import { styledPart } from '../styling/styledPart';

export const Collapsible = styledPart(CollapsiblePrimitive.Root, 'collapsible');

/** A button that says whether the content is open, or the element given as `render`. */
export const CollapsibleTrigger = styledPart(CollapsiblePrimitive.Trigger, 'collapsible-trigger');

/** Folds to its measured height. The small clip margin leaves room for the focus rings inside. */
export const CollapsibleContent = styledPart(
  CollapsiblePrimitive.Panel,
  'collapsible-content',
  'h-(--collapsible-panel-height) overflow-clip transition-[height] duration-200 ease-fold [overflow-clip-margin:4px] data-ending-style:h-0 data-starting-style:h-0',
);
