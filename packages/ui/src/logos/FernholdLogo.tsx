import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';

/** A fern's frond: the tip, two pairs of leaves and the stem. */
const frond = [
  'M64 4C76 18 77 34 64 50C51 34 52 18 64 4Z',
  'M60 74C39 73 25 61 20 40C42 42 56 54 60 74Z',
  'M68 74C89 73 103 61 108 40C86 42 72 54 68 74Z',
  'M60 108C35 107 19 93 12 70C38 72 55 86 60 108Z',
  'M68 108C93 107 109 93 116 70C90 72 73 86 68 108Z',
  'M61 112H67V124H61Z',
].join('');

interface FernholdLogoProps extends PartProps<'svg'> {
  /** Without a label the mark is decoration. */
  label?: string;
}

export function FernholdLogo({ label, fill = 'currentColor', className, ...props }: FernholdLogoProps) {
  return (
    <svg
      data-slot="fernhold-logo"
      viewBox="0 0 128 128"
      fill={fill}
      {...(label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true })}
      {...props}
      className={mergeClasses('size-8 shrink-0', className)}
    >
      <path d={frond} />
    </svg>
  );
}
