import { buttonStyles, mergeClasses } from '@vorn/ui';
import type { CSSProperties } from 'react';

/** The composer's selector-like buttons. */
export const triggerClass = mergeClasses(
  buttonStyles({ variant: 'ghost', size: 'sm' }),
  'min-w-7.5 gap-1.5 overflow-hidden px-2 text-[calc(var(--text-sm)-1px)] font-normal',
  'not-data-accent:text-[color-mix(in_oklab,var(--foreground)_62%,var(--muted-foreground))]',
  'data-accent:bg-(--agent-accent)/16 data-accent:text-(--agent-accent) data-accent:hover:bg-(--agent-accent)/24 data-accent:data-popup-open:bg-(--agent-accent)/24',
);

/** Words beside an icon that a narrow composer has no room for. */
export const spareLabelClass = '@max-[26rem]:hidden';

/** Gives a button a colour of its own. */
export const accentProps = (color: string | undefined) =>
  color === undefined ? {} : { 'data-accent': true, style: { '--agent-accent': color } as CSSProperties };
