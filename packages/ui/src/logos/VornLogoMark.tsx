import type { ComponentProps } from 'react';

/** The sign of the product, in the colour of the text around it. */
export const VornLogoMark = (props: ComponentProps<'svg'>) => (
  <svg viewBox="0 0 100 100" fill="currentColor" aria-hidden="true" {...props}>
    <path fillRule="evenodd" d="M0 0h100v100H0zM7.4 7.4v85.2h85.2V7.4z" />
    <path d="M18.9 18.9h8.9v26.7h-8.9zM72.3 18.9h8.9v26.7h-8.9zM27.8 36.7h8.9v26.7h-8.9zM63.4 36.7h8.9v26.7h-8.9zM36.7 54.5h8.9v26.7h-8.9zM54.5 54.5h8.9v26.7h-8.9zM45.6 72.3h8.9v8.9h-8.9z" />
  </svg>
);
