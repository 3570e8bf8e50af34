/*
 * Replaces code blocks marked as Mermaid with drawn diagrams, as a markdown extension. The `pre`
 * steps aside for such a block and the `code` within it draws; everything else goes on to the
 * components that were there before.
 */
import { Children, createElement, isValidElement } from 'react';
import type { MarkdownComponents } from '../../markdown/markdownComponents';
import type { MarkdownExtension } from '../../markdown/markdownExtensions';
import { MermaidDiagram } from './MermaidDiagram';

/**
 * Compares whole class names, so a language that merely begins with `mermaid` does not match.
 */
const isDiagram = (className: unknown): boolean =>
  typeof className === 'string' && className.split(/\s+/).includes('language-mermaid');

function decorate({ pre: NextPre = 'pre', code: NextCode = 'code', ...components }: MarkdownComponents) {
  const decorated: MarkdownComponents = {
    ...components,
    // Looks at the child's props before it is rendered. Leaving out the `pre` keeps its padding
    // and monospaced type off the diagram.
    pre(props) {
      const [child, ...others] = Children.toArray(props.children);
      const isAlone = others.length === 0 && isValidElement<{ className?: string }>(child);
      return isAlone && isDiagram(child.props.className) ? child : createElement<typeof props>(NextPre, props);
    },
    code(props) {
      if (!isDiagram(props.className)) return createElement<typeof props>(NextCode, props);
      const texts = Children.toArray(props.children).filter((child) => typeof child === 'string');
      // Drops the one line break that markdown leaves at the end of a fenced block.
      const code = texts.join('').replace(/\n$/, '');
      return (
        <div className="my-3 rounded-lg bg-pane-raised p-3 first:mt-0 last:mb-0">
          <MermaidDiagram code={code} ground="card" />
        </div>
      );
    },
  };
  return decorated;
}

/** Draws the diagrams of a markdown text in place of their source. */
export const mermaidMarkdownComponents: MarkdownExtension = { decorateComponents: decorate, keepsTree: true };
