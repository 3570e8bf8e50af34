import { buttonStyles } from '../button/Button';
import type { ButtonVariants } from '../button/Button';
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';

const skeletonClass = 'animate-pulse rounded-sm bg-state-selected';

/** A line of text that is not there yet. The zero-width space keeps the height of its line. */
export function SkeletonText({ className, ...props }: PartProps<'span'>) {
  return (
    <span data-slot="skeleton-text" aria-hidden {...props}>
      {'\u200b'}
      <span className={mergeClasses('inline-block h-[1em] align-middle', skeletonClass, className)} />
    </span>
  );
}

export const SkeletonBlock = styledPart('div', 'skeleton', skeletonClass);

/** A button that is not there yet. Its children only give it their width. */
export function Skeleton({ size = 'sm', className, ...props }: PartProps<'span'> & Pick<ButtonVariants, 'size'>) {
  return (
    <span
      data-slot="skeleton"
      aria-hidden
      {...props}
      className={buttonStyles({
        variant: 'ghost',
        size,
        className: mergeClasses('pointer-events-none text-transparent', skeletonClass, className),
      })}
    />
  );
}
