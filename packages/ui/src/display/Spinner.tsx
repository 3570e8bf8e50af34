/*
 * Draws a turning loader that is announced as a status named Loading, unless the caller's props
 * give another role or label.
 */
import { LoaderCircle } from 'lucide-react';
import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';

export function Spinner({ className, ...props }: PartProps<typeof LoaderCircle>) {
  return (
    <LoaderCircle
      data-slot="spinner"
      role="status"
      aria-label="Loading"
      {...props}
      className={mergeClasses('size-4 animate-spin', className)}
    />
  );
}
