/*
 * Draws round avatars, alone or overlapping in a group. `Avatar` writes its size into `data-size`,
 * and the fallback, the group and the count read it from there through selectors, so nothing is
 * passed down in React.
 */
import { Avatar as AvatarPrimitive } from '@base-ui/react/avatar';
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';

/**
 * The hairline is an `after` layer, so it lies over the content and takes no room, and it lets the
 * pointer through.
 */
export function Avatar({
  size = 'default',
  className,
  ...props
}: PartProps<typeof AvatarPrimitive.Root> & { size?: 'default' | 'sm' | 'lg' }) {
  return (
    <AvatarPrimitive.Root
      data-slot="avatar"
      data-size={size}
      {...props}
      className={mergeClasses(
        'group/avatar relative flex size-8 shrink-0 rounded-full select-none data-[size=lg]:size-10 data-[size=sm]:size-6',
        'after:pointer-events-none after:absolute after:inset-0 after:rounded-full after:border after:border-hairline',
        className,
      )}
    />
  );
}

export const AvatarFallback = styledPart(
  AvatarPrimitive.Fallback,
  'avatar-fallback',
  'flex size-full items-center justify-center rounded-full bg-state-selected-strong text-[12px] leading-none font-semibold tracking-[0.02em] group-data-[size=sm]/avatar:text-[10px]',
);

/**
 * The negative space makes neighbours overlap, and the ring in the background colour parts them.
 */
export const AvatarGroup = styledPart(
  'div',
  'avatar-group',
  [
    'group/avatar-group flex -space-x-2 *:data-[slot=avatar]:bg-background *:data-[slot=avatar]:ring-2 *:data-[slot=avatar]:ring-background',
    // Initials stand in the middle of what the next avatar leaves free.
    '*:not-last:*:data-[slot=avatar-fallback]:pr-2 *:data-[size=sm]:*:text-[9px] *:data-[size=sm]:*:tracking-tighter',
  ].join(' '),
);

/**
 * Has no size of its own to set: one large or small avatar anywhere in the group makes the count
 * as large or small, and otherwise it stays at `size-8`, like an avatar of default size.
 */
export const AvatarGroupCount = styledPart(
  'div',
  'avatar-group-count',
  mergeClasses(
    'on-tint relative flex size-8 shrink-0 items-center justify-center rounded-full bg-muted text-[12px] leading-none font-medium text-muted-foreground [&>svg]:size-4',
    'group-has-data-[size=lg]/avatar-group:size-10 group-has-data-[size=lg]/avatar-group:[&>svg]:size-5',
    'group-has-data-[size=sm]/avatar-group:size-6 group-has-data-[size=sm]/avatar-group:[&>svg]:size-3',
    'ring-2 ring-background',
  ),
);
