import { extendTailwindMerge, twJoin } from 'tailwind-merge';
import type { ClassNameValue } from 'tailwind-merge';

const merge = extendTailwindMerge({
  extend: { theme: { spacing: ['control', 'control-sm', 'control-xs', 'row'] } },
});

/** Joins classes. Where two set the same property, the later one stays, so a caller's classes come last. */
export function mergeClasses(...classes: ClassNameValue[]): string {
  return merge(twJoin(...classes));
}
