import { mergeProps } from '@base-ui/react/merge-props';
import {
  cloneElement,
  type ComponentProps,
  type ReactElement,
  type Ref,
  type SyntheticEvent,
  useImperativeHandle,
  useLayoutEffect,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import { Tooltip, TooltipContent, type TooltipContentProps, TooltipTrigger } from './Tooltip';

type Handlers = Record<string, ((event: SyntheticEvent) => void) | undefined>;

/** What the tooltips that were made want to hear of the elements that they explain. */
const triggers = new WeakMap<EventTarget, Handlers>();

/** All that a tooltip follows. */
const EVENTS = [
  'onPointerEnter',
  'onPointerDown',
  'onMouseOver',
  'onMouseMove',
  'onMouseLeave',
  'onFocus',
  'onBlur',
  'onClick',
  'onKeyDown',
];

const forwarding: Handlers = Object.fromEntries(
  EVENTS.map((name) => [name, (event) => triggers.get(event.currentTarget)?.[name]?.(event)]),
);

/** Stands in the tooltip for an element outside of it. */
function TriggerOf({ element, ref, ...props }: { element: HTMLElement; ref?: Ref<HTMLElement> }) {
  useImperativeHandle(ref, () => element, [element]);
  useLayoutEffect(() => {
    triggers.set(element, props as Handlers);
  });
  return null;
}

interface LateTooltipProps
  extends
    TooltipContentProps,
    Pick<ComponentProps<typeof Tooltip>, 'disableHoverablePopup'>,
    Pick<ComponentProps<typeof TooltipTrigger>, 'closeOnClick'> {
  /** The control that it explains. It has its own name for assistive technology. */
  render: ReactElement<object>;
}

/**
 * A tooltip that is made when the pointer or the keyboard first reaches its element. A closed one takes more memory than
 * the button that it explains, and a long chat has thousands of them.
 */
export function LateTooltip({ render, disableHoverablePopup, closeOnClick, ...content }: LateTooltipProps) {
  const [element, setElement] = useState<HTMLElement>();
  const reach = ({ currentTarget }: SyntheticEvent<HTMLElement>) => {
    // At once, so that it hears of this event, and of the others that come with it.
    if (currentTarget !== element) flushSync(() => setElement(currentTarget));
  };
  const handlers = mergeProps<'button'>(forwarding, { onPointerEnter: reach, onFocus: reach });
  return (
    <>
      {cloneElement(render, mergeProps<'button'>(handlers, render.props))}
      {element && (
        <Tooltip {...{ disableHoverablePopup }}>
          <TooltipTrigger {...{ closeOnClick }} render={<TriggerOf element={element} />} />
          <TooltipContent {...content} />
        </Tooltip>
      )}
    </>
  );
}
