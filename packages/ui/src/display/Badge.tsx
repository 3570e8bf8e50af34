/*
 * Draws a short label as a pill, in a `span` unless `render` gives another element. `badgeStyles`
 * turns the variant into classes, `mergeProps` joins these with the caller's props, and
 * `useRender` makes the element.
 */
import { mergeProps } from '@base-ui/react/merge-props';
import { useRender } from '@base-ui/react/use-render';
import { variants } from '../styling/variants';
import type { VariantProps } from '../styling/variants';
import { focusRing } from '../styling/sharedClasses';

/**
 * The height follows the text but does not go below 20 px: text of 12 px would give 18 and gets
 * 20, text of 16 px gets 22. Classes behind `[a]:` apply where the badge is itself a link.
 */
const badgeStyles = variants({
  base: [
    'inline-flex h-[max(20px,calc(var(--text-xs)+6px))] w-fit shrink-0 items-center justify-center gap-1 rounded-full border border-transparent px-2 text-xs leading-snug font-medium whitespace-nowrap',
    'has-data-[icon=inline-end]:pr-1.5 has-data-[icon=inline-start]:pl-1.5 [&>svg]:pointer-events-none [&>svg]:size-3',
    focusRing,
  ],
  variants: {
    variant: {
      default: 'bg-primary text-primary-foreground [a]:hover:bg-primary-hover',
      soft: 'bg-primary-soft text-primary-soft-foreground [a]:hover:bg-primary/16',
      secondary: 'bg-state-selected text-foreground [a]:hover:bg-state-selected-strong',
      destructive: 'bg-destructive-surface text-destructive [a]:hover:bg-destructive/16',
      outline: 'border-border text-foreground [a]:hover:bg-state-selected',
      ghost: 'px-0 text-muted-foreground [a]:hover:text-foreground',
      link: 'px-0 text-foreground underline-offset-3 hover:underline',
    },
  },
  defaultVariants: { variant: 'default' },
});

export type BadgeProps = useRender.ComponentProps<'span'> & VariantProps<typeof badgeStyles>;

export function Badge({ variant = 'default', className, render, ...props }: BadgeProps) {
  // `useRender` writes the state out as `data-slot` and `data-variant`, also on an element given
  // as `render`.
  return useRender({
    defaultTagName: 'span',
    render,
    state: { slot: 'badge', variant },
    props: mergeProps<'span'>({ className: badgeStyles({ variant, className }) }, props),
  });
}
