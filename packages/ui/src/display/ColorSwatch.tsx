/*
 * Draws a small round sample of a colour, or a dashed circle with a plus. It is hidden from screen
 * readers, so words beside it have to name the choice.
 */
import { Plus } from 'lucide-react';
import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';

export interface ColorSwatchProps extends PartProps<'span'> {
  color?: string | undefined;
  /** For a choice that has no colour. */
  dashed?: boolean;
}

/**
 * `style` is spread after the colour, so a background given there wins.
 */
export function ColorSwatch({ color, dashed = false, className, style, ...props }: ColorSwatchProps) {
  return (
    <span
      aria-hidden
      {...props}
      style={{ backgroundColor: color, ...style }}
      className={mergeClasses(
        'inline-flex size-4 shrink-0 items-center justify-center rounded-full border border-foreground/12',
        dashed && 'border-dashed border-muted-foreground text-muted-foreground',
        className,
      )}
    >
      {dashed && <Plus className="size-2.5" />}
    </span>
  );
}
