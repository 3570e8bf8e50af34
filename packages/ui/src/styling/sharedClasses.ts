/** How a control shows that the keyboard is on it. It needs a border for this, often a transparent one. */
export const focusRing = 'outline-hidden focus-visible:border-ring focus-visible:ring-3 focus-visible:ring-ring/34';

/** A control whose value cannot be taken. */
export const invalidRing =
  'aria-invalid:border-destructive aria-invalid:ring-3 aria-invalid:ring-destructive/18 aria-invalid:focus-visible:border-destructive';
