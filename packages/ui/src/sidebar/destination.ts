import type { MouseEvent } from 'react';

/** Whether a press chose something that leads somewhere else; after it the sidebar has done its part. */
export const choosesDestination = ({ target }: MouseEvent): boolean =>
  target instanceof Element && target.closest('a[href], [data-sidebar-select]') !== null;
