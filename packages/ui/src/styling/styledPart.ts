import { createElement } from 'react';
import type { ComponentProps, ElementType, ReactElement } from 'react';
import { mergeClasses } from './mergeClasses';

/** The props of an element or of a primitive's part, with its classes as text. */
export type PartProps<Part extends ElementType> = Omit<ComponentProps<Part>, 'className'> & {
  className?: string | undefined;
};

/**
 * A part of the kit that only gives an element its `data-slot` and its look. Everything else passes through, and what
 * the caller gives comes last, the slot too.
 */
export function styledPart<Part extends ElementType>(
  part: Part,
  slot: string,
  classes?: string,
): (props: PartProps<Part>) => ReactElement {
  const StyledPart = ({ className, ...props }: PartProps<Part>) =>
    createElement<Record<string, unknown>>(part, {
      'data-slot': slot,
      ...props,
      className: mergeClasses(classes, className),
    });
  StyledPart.displayName = `StyledPart(${slot})`;
  return StyledPart;
}
