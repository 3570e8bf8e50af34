import { type MouseEvent, useMemo } from 'react';
import Markdown, { defaultUrlTransform } from 'react-markdown';
import remarkGfm from 'remark-gfm';
import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';
import { findLinkedPlace } from './findLinkedPlace';
import { markdownComponents } from './markdownComponents';
import type { MarkdownComponents } from './markdownComponents';
import { applyMarkdownExtensions } from './markdownExtensions';
import type { MarkdownExtension } from './markdownExtensions';

const noExtensions: readonly MarkdownExtension[] = [];

interface MarkdownRendererProps {
  text: string;
  /** Replace the kit's elements of the same names. Keep this map and the list of extensions stable between renders. */
  components?: MarkdownComponents | undefined;
  extensions?: readonly MarkdownExtension[] | undefined;
  /** Raw HTML never becomes elements. It is dropped, or shown as text when this is off. */
  skipHtml?: boolean | undefined;
  /** Pictures that come with the text, by the addresses that it gives them. */
  pictures?: Readonly<Record<string, string>> | undefined;
}

function MarkdownRenderer(props: MarkdownRendererProps) {
  const { text, components, extensions = noExtensions, skipHtml, pictures = {} } = props;
  const applied = useMemo(() => {
    const { components: decorated, remarkPlugins } = applyMarkdownExtensions(
      { ...markdownComponents, ...components },
      extensions,
    );
    return { components: decorated, remarkPlugins: [remarkGfm, ...remarkPlugins] };
  }, [components, extensions]);
  return (
    <Markdown
      {...applied}
      skipHtml={skipHtml ?? false}
      urlTransform={(url) => (Object.hasOwn(pictures, url) ? pictures[url] : defaultUrlTransform(url))}
    >
      {text}
    </Markdown>
  );
}

/** The window's own address tells which page it shows, so a link within the text must not change it. */
function followWithin(event: MouseEvent<HTMLElement>): void {
  const link = (event.target as Element).closest<HTMLAnchorElement>('a[href^="#"]');
  if (!link || event.defaultPrevented) return;
  event.preventDefault();
  findLinkedPlace(link, event.currentTarget)?.scrollIntoView();
}

export function MarkdownView({
  text,
  components,
  extensions,
  skipHtml = true,
  pictures,
  className,
  ...props
}: PartProps<'div'> & MarkdownRendererProps) {
  return (
    <div
      className={mergeClasses('aui-md min-w-0 text-sm wrap-break-word', className)}
      onClick={followWithin}
      {...props}
    >
      <MarkdownRenderer {...{ text, components, extensions, skipHtml, pictures }} />
    </div>
  );
}
