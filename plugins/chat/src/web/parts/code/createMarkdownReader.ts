import { createElement, isValidElement, type ReactElement, type ReactNode } from 'react';
import Markdown, { type Options } from 'react-markdown';
import remarkParse from 'remark-parse';
import { unified } from 'unified';

interface MarkdownNode {
  type: string;
  children?: MarkdownNode[];
}

/** What is defined in one place changes what stands in another. */
const holdsDefinition = ({ type, children }: MarkdownNode): boolean =>
  type === 'definition' || type === 'footnoteDefinition' || (children?.some(holdsDefinition) ?? false);

/** Without the key, which counts from the beginning of what was converted together. */
const withoutKey = (child: ReactNode): ReactNode =>
  isValidElement<object>(child) ? createElement(child.type, child.props) : child;

/**
 * Answers what a text becomes: one child for each of its blocks, and the ends of lines between them. Of a text that grows
 * only what is new is converted; the rest are the same elements as before, which React passes over.
 */
export function createMarkdownReader({ remarkPlugins, ...options }: Options): (text: string) => ReactNode[] {
  const reader = unified()
    .use(remarkParse)
    .use(remarkPlugins ?? [])
    .freeze();
  const known = new WeakMap<MarkdownNode, ReactNode[]>();

  function convert(children: MarkdownNode[]): ReactNode[] {
    function takeTree(this: unknown) {
      (this as { parser: () => MarkdownNode }).parser = () => ({ type: 'root', children });
    }
    const { props } = Markdown({ ...options, remarkPlugins: [takeTree] }) as ReactElement<{ children?: ReactNode }>;
    return [props.children].flat().map(withoutKey);
  }

  function convertOnce(node: MarkdownNode): ReactNode[] {
    const shown = known.get(node) ?? convert([node]);
    known.set(node, shown);
    return shown;
  }

  return (text) => {
    const { children } = reader.runSync(reader.parse(text)) as unknown as { children: MarkdownNode[] };
    if (children.some((node) => !known.has(node) && holdsDefinition(node))) return convert(children);
    return children.flatMap((node, index) => (index > 0 ? ['\n', ...convertOnce(node)] : convertOnce(node)));
  };
}
