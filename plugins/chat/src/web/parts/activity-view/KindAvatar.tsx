/*
 * Draws the icon of a kind on a round disc, alone or in an overlapping row. The colour travels as
 * the CSS variable --kind, so that icon, disc, ring and spinner share one value. Everything is
 * hidden from assistive technology, so the markup around it must carry the name.
 */
import { mergeClasses } from '@vorn/ui';
import type { CSSProperties } from 'react';
import type { ActivityLabels } from '../activity/labels';
import './kinds.css';

interface KindAvatarProps {
  labels: Pick<ActivityLabels, 'icon' | 'color'>;
  /** In colour while the step works, has just ended or stands open. */
  isColored?: boolean;
  isLoading?: boolean;
}

/**
 * The spinner replaces the ring. Its circle has a circumference of about 81.7 (2π × 13), which the
 * dash of 20.4 and the gap of 61.3 fill exactly once, so a single quarter arc turns.
 */
export function KindAvatar({ labels: { icon: Icon, color }, isColored, isLoading }: KindAvatarProps) {
  return (
    <span
      aria-hidden
      style={{ '--kind': `var(--kind-${color})` } as CSSProperties}
      className={mergeClasses(
        'relative grid size-6.5 flex-none place-items-center rounded-full bg-background text-muted-foreground',
        'before:absolute before:inset-0.5 before:rounded-full before:bg-state-selected',
        isColored &&
          'text-(--kind) before:inset-px before:bg-[color-mix(in_oklch,var(--kind)_12%,var(--background))] before:ring before:ring-[color-mix(in_oklch,var(--kind)_40%,transparent)]',
        isLoading && 'before:ring-0',
      )}
    >
      <Icon className="relative" />
      {isLoading && (
        <svg viewBox="0 0 28 28" fill="none" className="absolute -inset-px size-7 animate-spin text-(--kind)">
          <circle
            cx="14"
            cy="14"
            r="13"
            stroke="currentColor"
            strokeWidth="2"
            strokeOpacity="0.4"
            strokeDasharray="20.4 61.3"
          />
        </svg>
      )}
    </span>
  );
}

const MAX_KIND_AVATARS = 5;

export function KindAvatarStack({ items }: { items: readonly (KindAvatarProps & { key: string })[] }) {
  // Seven items give 2: a +2 badge, then the last five. Three items give -2, so no badge, and the
  // slice keeps them all.
  const hidden = items.length - MAX_KIND_AVATARS;
  return (
    <span aria-hidden className="flex flex-none items-center *:not-first:-ml-1">
      {hidden > 0 && (
        <span className="z-1 grid h-5 min-w-5 place-items-center rounded-full bg-state-selected px-1 text-2xs text-muted-foreground">
          +{hidden}
        </span>
      )}
      {items.slice(-MAX_KIND_AVATARS).map(({ key, ...item }) => (
        <KindAvatar key={key} {...item} />
      ))}
    </span>
  );
}
