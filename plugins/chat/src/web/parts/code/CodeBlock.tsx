/*
 * Draws the code in a chat's text: as words in a line, as a highlighted block or as a Mermaid
 * diagram. ChatPre takes the block apart and tells the code element within it, through a context,
 * to leave off its inline look.
 */
import { useCopyToClipboard } from '@vorn/kernel/react';
import { CommandText, type MarkdownComponents, mergeClasses } from '@vorn/ui';
import { CodeBlock, codeInPre, HighlightedCode } from '@vorn/ui/code-blocks';
import { cloneElement, type ComponentProps, createContext, use } from 'react';
import { MermaidBlock } from '../diagrams/MermaidBlock';
import { useCodeTheme } from './useCodeTheme';

const IsBlockContext = createContext(false);

export function ChatCode({ className, children, ...props }: ComponentProps<'code'>) {
  const isBlock = use(IsBlockContext);
  const inline =
    'aui-md-inline-code rounded-[5px] box-decoration-clone bg-state-selected px-1.25 py-0.5 font-mono text-[0.85em] wrap-anywhere';
  return (
    <code {...props} className={isBlock ? className : mergeClasses(inline, className)}>
      {isBlock || typeof children !== 'string' ? children : <CommandText>{children}</CommandText>}
    </code>
  );
}

/** Asks for the theme itself: what holds it is only drawn again when its words have changed. */
function ChatHighlightedCode(code: Omit<ComponentProps<typeof HighlightedCode>, 'theme'>) {
  return <HighlightedCode {...code} theme={useCodeTheme()} />;
}

export function ChatPre({ children }: ComponentProps<'pre'>) {
  const { isCopied, copyToClipboard } = useCopyToClipboard();
  const block = codeInPre(children);
  // What codeInPre finds no code in stays a plain pre.
  if (!block) return <pre>{children}</pre>;
  const { element, language, code } = block;
  if (language === 'mermaid') {
    // Only a missing data-open means that the block is complete; even an empty value counts as
    // open.
    return <MermaidBlock code={code} isComplete={element.props['data-open'] === undefined} />;
  }
  // The code element keeps its own props, and only its children give way to the highlighted code.
  return (
    <CodeBlock {...{ language, code, isCopied }} onCopy={copyToClipboard}>
      <IsBlockContext value>
        {cloneElement(element, { children: <ChatHighlightedCode {...{ language, code }} /> })}
      </IsBlockContext>
    </CodeBlock>
  );
}

/** For a text that is no reply and reads like one. */
export const replyCode: MarkdownComponents = {
  // The syntax tree node is taken out, since ChatCode spreads what is left onto a DOM element.
  pre: ({ node: _node, ...props }) => <ChatPre {...props} />,
  code: ({ node: _node, ...props }) => <ChatCode {...props} />,
};
