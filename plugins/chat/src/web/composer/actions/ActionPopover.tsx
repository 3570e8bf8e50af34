/*
 * Draws a trigger button and a popover around the content component it is given. The open state
 * lives here; the content gets it together with a close callback, so it can close itself after a
 * choice. The refs serve focus and placement: the trigger leads to the composer and its message
 * input, the content to its first field.
 */
import type { ComposerPopoverTrigger } from '@vorn/plugin-chat/contracts';
import { mergeClasses, Popover, PopoverContent, PopoverTrigger } from '@vorn/ui';
import { type ComponentType, useId, useRef, useState } from 'react';
import { clearOfComposer } from './clearOfComposer';
import { messageInputOf } from './messageInputOf';
import { triggerClass } from './triggerStyle';
import { useObservedPopupSide } from '../useObservedPopupSide';

interface ActionPopoverProps {
  id: string;
  title: string;
  description: ComposerPopoverTrigger;
  Content: ComponentType<{ open: boolean; close: () => void }>;
}

export function ActionPopover({ id, title, description, Content }: ActionPopoverProps) {
  // Without a label or ariaLabel both are the title, and no description is added. A label "Large"
  // under the title "Model" differs from the name, so the label's span describes the button,
  // except while busy.
  const { label = title, ariaLabel = title, busy = false, disabled } = description;
  const labelId = useId();
  const [open, setOpen] = useState(false);
  const trigger = useRef<HTMLButtonElement>(null);
  // This wrapper has no box of its own. It is the starting point for the first focus: inwards to
  // an input, or after a touch outwards to the dialog around it.
  const content = useRef<HTMLDivElement>(null);
  const [side, setPopup] = useObservedPopupSide();
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger
        ref={trigger}
        data-qa-id={`vorn-${id}-selector-trigger`}
        aria-label={ariaLabel}
        aria-describedby={label === ariaLabel || busy ? undefined : labelId}
        aria-busy={busy || undefined}
        disabled={disabled}
        className={mergeClasses(triggerClass, 'shrink justify-start')}
      >
        <span id={labelId} className="contents">
          {label}
        </span>
      </PopoverTrigger>
      <PopoverContent
        ref={setPopup}
        initialFocus={(openedBy) =>
          // After a touch a field would open the keyboard on the screen, over the list.
          (openedBy === 'touch'
            ? content.current?.closest<HTMLElement>('[role="dialog"]')
            : content.current?.querySelector('input')) ?? true
        }
        sideOffset={clearOfComposer(trigger)}
        finalFocus={() => messageInputOf(trigger.current)}
        {...(side && { side })}
        aria-label={title}
        data-qa-id={`vorn-${id}-selector-content`}
        align="start"
        className="w-auto max-w-(--available-width) gap-0 p-0"
      >
        <div ref={content} className="contents">
          <Content open={open} close={() => setOpen(false)} />
        </div>
      </PopoverContent>
    </Popover>
  );
}
