import { createTV } from 'tailwind-variants/lite';
import type { VariantProps } from 'tailwind-variants/lite';
import { mergeClasses } from './mergeClasses';

/** A component's look as a table: its base classes, then those of each variant, then the caller's. */
export const variants = createTV({ twMerge: mergeClasses });

export type { VariantProps };
