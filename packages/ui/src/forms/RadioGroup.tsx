/*
 * Wraps the Base UI radio parts: the group primitive holds the chosen value, and the items inside
 * it show whether theirs is chosen through data attributes.
 */
import { Radio } from '@base-ui/react/radio';
import { RadioGroup as RadioGroupPrimitive } from '@base-ui/react/radio-group';
import type { ComponentProps } from 'react';
import { mergeClasses } from '../styling/mergeClasses';
import { invalidRing } from '../styling/sharedClasses';
import type { PartProps } from '../styling/styledPart';
import { choiceControlClass, choiceMarkClass } from './choiceClasses';

/**
 * Generic, so that the type of the values carries through to the primitive's props.
 */
export function RadioGroup<Value>({
  className,
  ...props
}: Omit<ComponentProps<typeof RadioGroupPrimitive<Value>>, 'className'> & { className?: string | undefined }) {
  return (
    <RadioGroupPrimitive data-slot="radio-group" {...props} className={mergeClasses('grid w-full gap-2', className)} />
  );
}

/**
 * The dot is filled with the current text colour, which `choiceMarkClass` changes on
 * `data-checked`; `data-unchecked:hidden` removes it from an item that is not chosen.
 */
export function RadioGroupItem({ className, ...props }: PartProps<typeof Radio.Root>) {
  return (
    <Radio.Root
      data-slot="radio-group-item"
      {...props}
      className={mergeClasses(choiceControlClass, choiceMarkClass, 'rounded-full', invalidRing, className)}
    >
      <Radio.Indicator
        data-slot="radio-group-indicator"
        className="size-1.5 rounded-full bg-current data-unchecked:hidden"
      />
    </Radio.Root>
  );
}
