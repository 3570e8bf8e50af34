import { buttonStyles, mergeClasses } from '@vorn/ui';
import type { CSSProperties } from 'react';

/** The composer's selector-like buttons. */
export const triggerClass = mergeClasses(
  buttonStyles({ variant: 'ghost', size: 'sm' }),
  'min-w-7.5 gap-1.5 overflow-hidden px-2 text-[calc(var(--text-sm)-1px)] font-normal',
  'not-data-accent:text-[color-mix(in_oklab,var(--foreground)_62%,var(--muted-foreground))]',
  // The colour alone would be too faint to read on its own tint.
  'data-accent:text-[color-mix(in_oklab,var(--agent-accent)_65%,var(--foreground))]',
  'data-accent:bg-(--agent-accent)/10 data-accent:hover:bg-(--agent-accent)/16 data-accent:data-popup-open:bg-(--agent-accent)/16',
);

/** Words beside an icon that a narrow composer has no room for. */
export const spareLabelClass = '@max-[26rem]:hidden';

/** Gives a button a colour of its own. */
export const accentProps = (color: string | undefined) =>
  color === undefined ? {} : { 'data-accent': true, style: { '--agent-accent': color } as CSSProperties };
