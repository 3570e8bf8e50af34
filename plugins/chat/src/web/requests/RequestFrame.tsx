import { mergeClasses, styledPart } from '@vorn/ui';
import type { ComponentProps } from 'react';
import { ComposerFrame } from '../composer/ComposerFrame';

/**
 * The box of a card. Where the chat is too low for it, its text scrolls and its buttons stay; where it is too low even for
 * them, all of it scrolls.
 */
export const RequestFrame = ({ className, ...props }: ComponentProps<typeof ComposerFrame>) => (
  <ComposerFrame
    {...props}
    className={mergeClasses(
      'flex min-h-28 flex-col overflow-y-auto p-4 wrap-anywhere @max-[16rem]:p-2.5 [@container(height<16rem)]:p-2.5',
      className,
    )}
  />
);

/** What there is to read, and to choose. A focused choice has its ring within it. */
export const RequestText = styledPart(
  'div',
  'request-text',
  '-m-1 grid min-h-16 auto-rows-max grid-cols-1 overflow-y-auto p-1',
);

export const RequestButtons = styledPart(
  'div',
  'request-buttons',
  'flex flex-none flex-wrap items-center gap-2 *:h-auto *:min-h-control *:max-w-full *:whitespace-normal',
);

/** Where there is little room, what scrolls by itself elsewhere scrolls with the rest of the text. */
export const scrollsWithText = '@max-[12rem]:max-h-none [@container(height<24rem)]:max-h-none';
