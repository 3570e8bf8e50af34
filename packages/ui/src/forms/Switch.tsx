/*
 * Draws a switch as a track with a sliding thumb on the Base UI primitive, which holds the on and
 * off state; `size` must reach both style sets, since their measures depend on each other.
 */
import { Switch as SwitchPrimitive } from '@base-ui/react/switch';
import type { PartProps } from '../styling/styledPart';
import { variants } from '../styling/variants';
import type { VariantProps } from '../styling/variants';
import { choiceControlClass } from './choiceClasses';

const switchStyles = variants({
  base: [
    choiceControlClass,
    'group/switch inline-flex items-center rounded-full bg-muted-foreground/42 transition-[background-color,box-shadow] duration-150',
    'data-checked:bg-primary-ink aria-invalid:ring-3 aria-invalid:ring-destructive/18',
  ],
  variants: { size: { default: 'h-[18.4px] w-8 p-[1.2px]', sm: 'h-3.5 w-6 p-px' } },
  defaultVariants: { size: 'default' },
});

/**
 * The shift is the track's width less its padding and the thumb. Default: 32 - 2 × 1.2 - 16 = 13.6
 * px; `sm`: 24 - 2 × 1 - 12 = 10 px, which is `translate-x-2.5`. Change a width or padding and the
 * shift must follow.
 */
const thumbStyles = variants({
  base: [
    'pointer-events-none block rounded-full bg-white shadow-[0_1px_2px_rgb(0_0_0/0.2)] transition-[translate,background-color] duration-150 ease-fold',
    'data-checked:bg-primary-ink-foreground',
  ],
  variants: {
    size: { default: 'size-4 data-checked:translate-x-[13.6px]', sm: 'size-3 data-checked:translate-x-2.5' },
  },
  defaultVariants: { size: 'default' },
});

export function Switch({
  size = 'default',
  className,
  ...props
}: PartProps<typeof SwitchPrimitive.Root> & VariantProps<typeof switchStyles>) {
  return (
    <SwitchPrimitive.Root data-slot="switch" data-size={size} {...props} className={switchStyles({ size, className })}>
      <SwitchPrimitive.Thumb data-slot="switch-thumb" className={thumbStyles({ size })} />
    </SwitchPrimitive.Root>
  );
}
