/*
 * Draws a card and the parts of its head. The card sets `--card-space` once, 16 px or 12 px when
 * small, and the header inherits it, so both keep the same inset.
 */
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';

/**
 * The card has padding above and below but none at its sides, which lets an image reach the edges;
 * a part that wants an inset takes it from the variable. A leading image or a footer also removes
 * the padding at its end.
 */
export function Card({ size = 'default', className, ...props }: PartProps<'div'> & { size?: 'default' | 'sm' }) {
  return (
    <div
      data-slot="card"
      data-size={size}
      {...props}
      className={mergeClasses(
        'group/card flex flex-col gap-(--card-space) overflow-hidden rounded-lg bg-card py-(--card-space) text-sm text-card-foreground ring-1 ring-foreground/10',
        '[--card-space:16px] data-[size=sm]:[--card-space:12px]',
        'has-data-[slot=card-footer]:pb-0 has-[>img:first-child]:pt-0 *:[img:first-child]:rounded-t-lg *:[img:last-child]:rounded-b-lg',
        className,
      )}
    />
  );
}

export const CardHeader = styledPart(
  'div',
  'card-header',
  'grid auto-rows-min items-start gap-1 px-(--card-space) has-data-[slot=card-action]:grid-cols-[1fr_auto] has-data-[slot=card-description]:grid-rows-[auto_auto]',
);

export const CardTitle = styledPart(
  'div',
  'card-title',
  'text-base font-medium group-data-[size=sm]/card:text-sm group-data-[size=sm]/card:font-medium',
);

export const CardDescription = styledPart('div', 'card-description', 'text-sm text-muted-foreground');
