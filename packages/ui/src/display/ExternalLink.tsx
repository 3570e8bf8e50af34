/*
 * Draws a link that hands its address to `onOpen` in place of following it. It remains an anchor
 * with a real `href`, so it keeps the role and the keyboard behaviour of a link.
 */
import type { MouseEvent } from 'react';
import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';

export interface ExternalLinkProps extends PartProps<'a'> {
  href: string;
  /** Opens the address outside the window, which itself never navigates. */
  onOpen: (href: string) => void;
}

export function ExternalLink({ href, onOpen, onClick, onAuxClick, className, ...props }: ExternalLinkProps) {
  const open = (event: MouseEvent<HTMLAnchorElement>) => {
    // A caller's handler that has prevented the default keeps the address from being opened.
    if (!event.defaultPrevented) onOpen(href);
    event.preventDefault();
  };
  return (
    <a
      data-slot="external-link"
      rel="noreferrer"
      {...props}
      href={href}
      onClick={(event) => {
        // Has to run before `open`, which looks at what it did to the event.
        onClick?.(event);
        open(event);
      }}
      onAuxClick={(event) => {
        onAuxClick?.(event);
        // The middle button would open a window of its own.
        if (event.button === 1) open(event);
      }}
      className={mergeClasses(
        'underline decoration-pane-hairline underline-offset-3 hover:decoration-current',
        className,
      )}
    />
  );
}
