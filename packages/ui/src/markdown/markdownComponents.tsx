/*
 * Builds the map from markdown elements to the React components that show them. A table of class
 * lists is turned into one component per element, and the final map lays special versions of some
 * of them over these: links under an exported name, code that tells blocks from inline pieces, and
 * tables in a scrolling box. The components are created once, when the module loads, so their
 * identity stays the same between renders and React does not mount the content anew.
 */
import { createElement } from 'react';
import type { ComponentProps, JSX } from 'react';
import type { Components, ExtraProps } from 'react-markdown';
import { CommandText } from '../display/CommandText';
import { mergeClasses } from '../styling/mergeClasses';

export type MarkdownComponents = Components;

/**
 * Lets `satisfies` refuse a key in `looks` that is no element, while `keyof typeof looks` still
 * knows the exact keys.
 */
type ElementName = keyof JSX.IntrinsicElements;

/** Headings keep their distance, but not from the edges of their container. */
const headingClass = 'mt-5 mb-2 first:mt-0 last:mb-0';
/**
 * A list of tasks gets no indent, as its boxes stand where the markers would. Lists within lists
 * sit closer together than those at the top.
 */
const listClass =
  'my-3 not-[.contains-task-list]:pl-5 first:mt-0 last:mb-0 marker:text-muted-foreground [&>li+li]:mt-1 [&_:is(ul,ol)]:my-1';
/**
 * The alignment of a column arrives as an `align` attribute, which any `text-align` from a class
 * overrides. So `text-left` needs the two selectors after it, or centred and right-aligned columns
 * would be lost.
 */
const cellClass = 'px-2.5 py-1.5 text-left [&[align=center]]:text-center [&[align=right]]:text-right';

/**
 * Heading sizes are counted from `--text-sm` and follow it: at 13px an `h1` is 22px on a line of
 * 30px. Table borders are separate because collapsed ones cannot have round corners; a cell
 * therefore draws its left edge and only the last in a row its right one, so no line is doubled.
 */
const looks = {
  h1: `${headingClass} text-[calc(var(--text-sm)+9px)]/[calc(var(--text-sm)+17px)] font-semibold tracking-[-0.012em]`,
  h2: `${headingClass} text-[calc(var(--text-sm)+5px)]/[calc(var(--text-sm)+13px)] font-semibold tracking-[-0.012em]`,
  h3: `${headingClass} text-[calc(var(--text-sm)+3px)]/[calc(var(--text-sm)+9px)] font-semibold tracking-[-0.012em]`,
  h4: `${headingClass} text-[calc(var(--text-sm)+3px)]/[calc(var(--text-sm)+9px)] font-medium`,
  h5: `${headingClass} text-sm font-semibold`,
  h6: `${headingClass} text-sm font-medium`,
  p: 'my-3 text-pretty first:mt-0 last:mb-0',
  a: 'text-link underline decoration-muted-foreground underline-offset-2 transition-colors hover:text-link/80 hover:decoration-current',
  blockquote: 'my-3 border-l-2 border-border pl-3 text-muted-foreground first:mt-0 last:mb-0',
  ul: `${listClass} not-[.contains-task-list]:list-disc`,
  ol: `${listClass} list-decimal`,
  li: 'pl-0.5',
  hr: 'my-5 border-border-subtle',
  table: 'w-full border-separate border-spacing-0',
  th: `${cellClass} border-y border-l border-border-subtle bg-state-hover font-medium first:rounded-tl-md last:rounded-tr-md last:border-r`,
  td: `${cellClass} border-b border-l border-border-subtle last:border-r`,
  tr: 'last:[&>td:first-child]:rounded-bl-md last:[&>td:last-child]:rounded-br-md',
  strong: 'font-semibold',
  sup: '[&_a]:text-2xs [&_a]:no-underline',
  pre: 'my-3 overflow-x-auto rounded-lg bg-pane-raised px-3 py-2.5 font-mono text-xs leading-[calc(var(--text-sm)+5px)] [tab-size:2] first:mt-0 last:mb-0 [&>code]:bg-transparent [&>code]:p-0 [&>code]:text-[1em]',
} satisfies Partial<Record<ElementName, string>>;

/**
 * When a piece of code breaks across lines, `box-decoration-clone` gives each fragment its own
 * padding and corners.
 */
const inlineCodeClass =
  'rounded-[5px] box-decoration-clone bg-state-selected px-1.25 py-0.5 font-mono text-[0.85em] leading-none';

/** An element of its own look. The syntax-tree node that it came from never reaches the document. */
function styledElement(name: keyof typeof looks) {
  const MarkdownElement = ({ node: _node, className, ...props }: { className?: string | undefined } & ExtraProps) =>
    createElement<Record<string, unknown>>(name, {
      ...props,
      className: mergeClasses(`aui-md-${name}`, looks[name], className),
    });
  // Without this, the components from this factory would share one name in React's developer
  // tools.
  MarkdownElement.displayName = `Markdown(${name})`;
  return MarkdownElement;
}

const elements = Object.fromEntries(
  Object.keys(looks).map((name) => [name, styledElement(name as keyof typeof looks)]),
) as MarkdownComponents;

/** The link of the markdown view. What follows when it is pressed is the window's affair. */
export const MarkdownLink = styledElement('a') as (props: ComponentProps<'a'> & ExtraProps) => JSX.Element;

/**
 * Kept apart from the map, since the entry for `table` there wraps this one in its scroller.
 */
const MarkdownTableElement = styledElement('table') as (props: ComponentProps<'table'> & ExtraProps) => JSX.Element;

/** Code that names its language is a block and is dressed by its `pre`. */
function MarkdownCode({ node: _node, className, children, ...props }: ComponentProps<'code'> & ExtraProps) {
  // A block without a language has no such class and takes the inline branch; the `[&>code]` rules
  // of `pre` then remove its background, padding and smaller size.
  const isBlock = className?.includes('language-');
  return (
    <code {...props} className={isBlock ? className : mergeClasses('aui-md-inline-code', inlineCodeClass, className)}>
      {isBlock || typeof children !== 'string' ? children : <CommandText>{children}</CommandText>}
    </code>
  );
}

/** The kit's look of each markdown element. */
export const markdownComponents: MarkdownComponents = {
  ...elements,
  a: MarkdownLink,
  code: MarkdownCode,
  // The only field that markdown knows is the box of a task.
  input: ({ node: _node, ...props }) => <input aria-label="Done" {...props} />,
  table: (props) => (
    <div className="aui-md-table-scroll my-3 overflow-x-auto first:mt-0 last:mb-0">
      <MarkdownTableElement {...props} />
    </div>
  ),
};
