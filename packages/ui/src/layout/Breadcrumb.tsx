/*
 * Draws the path to the current place as a `nav` with an ordered list of links, a current page and
 * separators. The separators are list items of their own, so they stand between the other items
 * and not in them. The caller composes the order, as no part here knows its neighbours.
 */
import { useRender } from '@base-ui/react/use-render';
import { ChevronRight } from 'lucide-react';
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';

export function Breadcrumb(props: PartProps<'nav'>) {
  return <nav data-slot="breadcrumb" aria-label="breadcrumb" {...props} />;
}

export const BreadcrumbList = styledPart(
  'ol',
  'breadcrumb-list',
  'flex min-w-0 flex-wrap items-center gap-1.5 text-sm wrap-break-word text-muted-foreground',
);

export const BreadcrumbItem = styledPart('li', 'breadcrumb-item', 'inline-flex min-w-0 items-center gap-1');

/**
 * With `render` the caller can put another element or component in place of the `a`, for example
 * the link of a router, and it still gets these classes and the slot.
 */
export function BreadcrumbLink({ render, className, ...props }: useRender.ComponentProps<'a'>) {
  return useRender({
    defaultTagName: 'a',
    render,
    props: {
      'data-slot': 'breadcrumb-link',
      ...props,
      className: mergeClasses(
        'rounded-xs outline-hidden transition-colors hover:text-foreground focus-visible:ring-3 focus-visible:ring-ring/34',
        className,
      ),
    },
  });
}

/** Where the person is. It reads as a link that leads nowhere. */
export function BreadcrumbPage({ className, ...props }: PartProps<'span'>) {
  return (
    <span
      data-slot="breadcrumb-page"
      role="link"
      aria-disabled="true"
      aria-current="page"
      {...props}
      className={mergeClasses('font-normal text-foreground', className)}
    />
  );
}

/**
 * Hidden from assistive technology, since it only decorates. The chevron stands in only for null
 * or undefined children: an empty string or `false` leaves the separator empty.
 */
export function BreadcrumbSeparator({ children, className, ...props }: PartProps<'li'>) {
  return (
    <li
      data-slot="breadcrumb-separator"
      role="presentation"
      aria-hidden="true"
      {...props}
      className={mergeClasses('[&>svg]:size-3.5', className)}
    >
      {children ?? <ChevronRight />}
    </li>
  );
}
