/*
 * Draws a check box on the Base UI primitive, which keeps the state and exposes it as data
 * attributes for the classes to match, while the indicator's render function picks a minus for
 * indeterminate and a tick otherwise.
 */
import { Checkbox as CheckboxPrimitive } from '@base-ui/react/checkbox';
import { Check, Minus } from 'lucide-react';
import { mergeClasses } from '../styling/mergeClasses';
import { invalidRing } from '../styling/sharedClasses';
import type { PartProps } from '../styling/styledPart';
import { choiceControlClass, choiceMarkClass } from './choiceClasses';

/**
 * Children given by a caller have no effect, because the indicator between the tags takes their
 * place.
 */
export function Checkbox({ className, ...props }: PartProps<typeof CheckboxPrimitive.Root>) {
  return (
    <CheckboxPrimitive.Root
      data-slot="checkbox"
      {...props}
      className={mergeClasses(
        choiceControlClass,
        choiceMarkClass,
        'rounded-xs data-indeterminate:border-primary-ink data-indeterminate:bg-primary-ink data-indeterminate:text-primary-ink-foreground',
        invalidRing,
        'aria-invalid:data-checked:border-primary',
        className,
      )}
    >
      <CheckboxPrimitive.Indicator
        data-slot="checkbox-indicator"
        render={(indicator, { indeterminate }) => <span {...indicator}>{indeterminate ? <Minus /> : <Check />}</span>}
      />
    </CheckboxPrimitive.Root>
  );
}
