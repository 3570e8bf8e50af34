/*
 * Draws a composer menu from a description: a trigger with icon, label and arrow, and a radio list
 * of the items. One piece of state tells both whether the menu is open and whether a key or a
 * pointer opened it. After a key, letters stay with the menu; after a pointer, writeOn passes them
 * on to the message input. A choice hands the item's id to the description's select, and on
 * closing messageInputOf settles where the focus goes.
 */
import type { ComposerMenu } from '@vorn/plugin-chat/contracts';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
  isTyped,
  mergeClasses,
} from '@vorn/ui';
import { ChevronDown } from 'lucide-react';
import { type KeyboardEvent, useId, useRef, useState } from 'react';
import { clearOfComposer } from './clearOfComposer';
import { messageInputOf } from './messageInputOf';
import { accentProps, spareLabelClass, triggerClass } from './triggerStyle';

interface ActionMenuProps {
  id: string;
  title: string;
  description: ComposerMenu;
}

export function ActionMenu({ id, title, description }: ActionMenuProps) {
  const { hidden, icon: Icon, label, tooltip, ariaLabel = title, busy = false, disabled, color } = description;
  const { value, align = 'start', items, select } = description;
  const trigger = useRef<HTMLButtonElement>(null);
  const labelId = useId();
  // Undefined means closed, so the open flag and the way it was opened cannot drift apart.
  const [openedBy, setOpenedBy] = useState<'key' | 'pointer'>();
  // Stands below the hooks, because React needs the same hooks in the same order on each render,
  // hidden or not.
  if (hidden) return null;
  /** Who types on writes to the agent: no word chooses here, least of all what allows everything. */
  const writeOn = (event: KeyboardEvent) => {
    // A boolean instead of an element means that another field has the focus or that no input was
    // found; then the key is left alone. The space and named keys such as Enter or ArrowDown,
    // longer than one character, also stay with the menu.
    const input = messageInputOf(trigger.current);
    if (event.key.length > 1 || event.key === ' ' || !isTyped(event.nativeEvent) || typeof input === 'boolean') return;
    // Stopped while still on its way down, the key does not reach the entries. Its default is not
    // prevented, so the browser puts the character into the input that has just got the focus: a
    // typed "a" is not lost.
    event.stopPropagation();
    input.focus();
    setOpenedBy(undefined);
  };
  return (
    <DropdownMenu
      modal={false}
      open={openedBy !== undefined}
      onOpenChange={(opens, { event }) => {
        // A key event, or a click made with Enter or Space, has a detail of 0; a mouse press or
        // click counts from 1.
        const isByKey = event instanceof UIEvent && event.detail === 0;
        setOpenedBy(opens ? (isByKey ? 'key' : 'pointer') : undefined);
      }}
    >
      <DropdownMenuTrigger
        ref={trigger}
        data-qa-id={`vorn-${id}-selector-trigger`}
        aria-label={ariaLabel}
        // The name alone says what is chosen here, not what was.
        aria-describedby={label !== undefined && !ariaLabel.includes(label) ? labelId : undefined}
        aria-busy={busy || undefined}
        title={tooltip}
        disabled={disabled}
        {...accentProps(color)}
        className={triggerClass}
      >
        {Icon && <Icon />}
        {label !== undefined && (
          <span
            id={labelId}
            data-slot={`composer-${id}-label`}
            className={mergeClasses('max-w-32 truncate', Icon && spareLabelClass)}
          >
            {label}
          </span>
        )}
        <ChevronDown className={mergeClasses('size-3 opacity-50', Icon && spareLabelClass)} />
      </DropdownMenuTrigger>
      <DropdownMenuContent
        data-qa-id={`vorn-${id}-selector-content`}
        align={align}
        width="rich"
        sideOffset={clearOfComposer(trigger)}
        finalFocus={() => messageInputOf(trigger.current)}
        // Who has come by key finds an entry by its letter.
        {...(openedBy === 'pointer' && { onKeyDownCapture: writeOn })}
      >
        <DropdownMenuRadioGroup value={value ?? null} onValueChange={(chosen: unknown) => select(String(chosen))}>
          {items.map((item) => (
            <DropdownMenuRadioItem
              key={item.id}
              value={item.id}
              closeOnClick
              disabled={item.disabled}
              data-qa-id={`vorn-${id}-selector-item-${item.id}`}
            >
              {item.icon && (
                <span aria-hidden className="contents" {...(item.color && { style: { color: item.color } })}>
                  <item.icon className={item.color ? 'text-current' : ''} />
                </span>
              )}
              <span className="grid min-w-0">
                <span className="truncate">{item.label}</span>
                {item.description && <span className="truncate text-xs text-muted-foreground">{item.description}</span>}
              </span>
            </DropdownMenuRadioItem>
          ))}
        </DropdownMenuRadioGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
