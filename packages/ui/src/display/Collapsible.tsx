import { Collapsible as CollapsiblePrimitive } from '@base-ui/react/collapsible';
import type { ComponentProps } from 'react';
import { styledPart } from '../styling/styledPart';

export const Collapsible = styledPart(CollapsiblePrimitive.Root, 'collapsible');

/** A button that says whether the content is open, or the element given as `render`. */
export const CollapsibleTrigger = styledPart(CollapsiblePrimitive.Trigger, 'collapsible-trigger');

const Panel = styledPart(
  CollapsiblePrimitive.Panel,
  'collapsible-content',
  'h-(--collapsible-panel-height) overflow-clip transition-[height] duration-200 ease-fold [overflow-clip-margin:4px] data-ending-style:h-0 data-starting-style:h-0',
);

/** The primitive holds on to an element that has folded away, and with it to all that an agent did in its turn. */
const emptyWhenGone = (panel: HTMLDivElement) => () =>
  queueMicrotask(() => {
    if (!panel.isConnected) panel.replaceChildren();
  });

/** Folds to its measured height. The small clip margin leaves room for the focus rings inside. */
export const CollapsibleContent = (props: ComponentProps<typeof Panel>) => <Panel ref={emptyWhenGone} {...props} />;
