/*
 * Assembles a slider from the Base UI parts, with as many thumbs as there are numbers in the
 * value. The primitive does the dragging and keeps the value; the code here counts thumbs and
 * passes the spoken names on to them instead of the root.
 */
import { Slider as SliderPrimitive } from '@base-ui/react/slider';
import type { ComponentProps } from 'react';
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';

/**
 * The `after` box reaches past the small circle and makes it easier to hit. The focus ring uses
 * `has-focus-visible`, which reacts to focus on an element inside the thumb.
 */
export const SliderThumb = styledPart(
  SliderPrimitive.Thumb,
  'slider-thumb',
  [
    'relative block size-3 shrink-0 rounded-full border border-ring bg-white shadow-sm transition-[box-shadow] select-none after:absolute after:-inset-2',
    'ring-ring/34 hover:ring-3 has-focus-visible:ring-3 data-dragging:ring-3 data-disabled:pointer-events-none',
  ].join(' '),
);

/** A value between two bounds, or several: one thumb for each number of the list. */
export function Slider<Value extends number | readonly number[]>({
  value,
  defaultValue,
  min = 0,
  max = 100,
  className,
  'aria-label': label,
  'aria-labelledby': labelledBy,
  valueText,
  ...props
}: Omit<ComponentProps<typeof SliderPrimitive.Root<Value>>, 'className'> & {
  /**
   * The same text goes to each thumb, so with several thumbs it cannot tell their values apart.
   */
  className?: string | undefined;
  /** How the value is spoken, where the number alone says too little. */
  valueText?: string | undefined;
}) {
  // Only the length of this list matters, as the thumbs take their place from the primitive by
  // index. `[20, 80]` gives two thumbs; a plain 30, or no value, falls back to `[min]` and gives
  // one.
  const values = [value, defaultValue].find((candidate) => Array.isArray(candidate)) ?? [min];
  return (
    <SliderPrimitive.Root
      data-slot="slider"
      thumbAlignment="edge"
      {...props}
      {...{ value, defaultValue, min, max }}
      className={mergeClasses(
        'w-full data-disabled:opacity-50 data-[orientation=vertical]:h-full data-[orientation=vertical]:w-auto',
        className,
      )}
    >
      <SliderPrimitive.Control className="relative flex h-4 w-full touch-none items-center select-none data-[orientation=vertical]:h-full data-[orientation=vertical]:min-h-40 data-[orientation=vertical]:w-4 data-[orientation=vertical]:flex-col">
        <SliderPrimitive.Track
          data-slot="slider-track"
          className="relative grow rounded-full bg-muted-foreground/26 select-none data-[orientation=horizontal]:h-1 data-[orientation=horizontal]:w-full data-[orientation=vertical]:h-full data-[orientation=vertical]:w-1"
        >
          <SliderPrimitive.Indicator
            data-slot="slider-range"
            className="rounded-full bg-primary select-none data-[orientation=horizontal]:h-full data-[orientation=vertical]:w-full"
          />
          {values.map((_, index) => (
            <SliderThumb
              key={index}
              index={index}
              aria-label={label}
              aria-labelledby={labelledBy}
              {...(valueText !== undefined && { getAriaValueText: () => valueText })}
            />
          ))}
        </SliderPrimitive.Track>
      </SliderPrimitive.Control>
    </SliderPrimitive.Root>
  );
}
