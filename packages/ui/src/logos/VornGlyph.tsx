import { styledPart } from '../styling/styledPart';
import type { ComponentProps } from 'react';

const Glyph = (props: ComponentProps<'svg'>) => (
  <svg viewBox="0 0 16 16" fill="currentColor" shapeRendering="crispEdges" aria-hidden="true" {...props}>
    <path d="M1 1h2v6H1zM13 1h2v6h-2zM3 5h2v6H3zM11 5h2v6h-2zM5 9h2v6H5zM9 9h2v6H9zM7 13h2v2H7z" />
  </svg>
);

/** The letter of the product's sign without its frame, for buttons. Sharp at multiples of 16 px. */
export const VornGlyph = styledPart(Glyph, 'vorn-glyph', 'size-4 shrink-0');
