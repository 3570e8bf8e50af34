import { Check, Copy } from 'lucide-react';
import { Children, type ComponentProps, isValidElement, type ReactNode, useEffect, useMemo, useState } from 'react';
import { TipButton } from '../button/TipButton';
import { mergeClasses } from '../styling/mergeClasses';
import { StreamingHighlighter } from './StreamingHighlighter';
import { useCodeHighlighter } from './useCodeHighlighter';

interface CodeProps {
  /** As the text names it; empty for none. */
  language: string;
  code: string;
}

/** The code of a `pre`: in Markdown a block has nothing else in it. */
export function codeInPre(children: ReactNode) {
  const [element] = Children.toArray(children);
  if (!isValidElement<ComponentProps<'code'> & { 'data-open'?: string }>(element)) return undefined;
  const { className, children: words } = element.props;
  const language = /(?:^|\s)language-(\S+)/.exec(className ?? '')?.[1] ?? '';
  return { element, language, code: typeof words === 'string' ? words : '' };
}

/** The words of a code in the colours of their language, also while it is being written. */
export function HighlightedCode({ language, code, theme }: CodeProps & { theme: string }) {
  const name = language.trim().toLowerCase();
  const highlighting = useCodeHighlighter(name, theme);
  const [highlighter] = useState(() => new StreamingHighlighter());
  useEffect(() => () => highlighter.dispose(), [highlighter]);
  return useMemo(
    () => highlighter.render(highlighting, name, theme, code),
    [highlighter, highlighting, name, theme, code],
  );
}

interface CodeBlockProps extends CodeProps {
  isCopied: boolean;
  onCopy: (code: string) => void;
  /** The `code` element. */
  children: ReactNode;
}

/** A block of code in a text, below the name of its language. Without one the button to copy lies over its first line. */
export function CodeBlock({ language, code, isCopied, onCopy, children }: CodeBlockProps) {
  const name = language.trim().toLowerCase();
  const hasName = name !== '';
  return (
    <>
      {/* Stands directly before its block, and looks like the upper part of it. It is no part of the words. */}
      <div
        className={mergeClasses(
          'aui-code-header-root on-tint relative mt-3 flex rounded-t-lg bg-pane-raised text-xs text-muted-foreground select-none first:mt-0',
          hasName ? 'h-8 items-center justify-between pr-1.5 pl-3' : 'h-0',
        )}
      >
        {hasName && <span className="aui-code-header-language lowercase">{language}</span>}
        <TipButton
          aria-label="Copy"
          data-qa-id="chat-code-copy"
          className={mergeClasses(!hasName && 'absolute top-1.5 right-1.5 z-1 bg-pane-raised')}
          // With the end of its last line a command would run as soon as it is pasted into a terminal.
          onClick={() => onCopy(code.replace(/\n$/, ''))}
        >
          {isCopied ? <Check /> : <Copy />}
        </TipButton>
      </div>
      <pre
        data-qa-id="chat-code-block"
        {...(hasName && { 'data-language': name })}
        className={mergeClasses(
          'aui-md-pre mb-3 overflow-x-auto bg-pane-raised px-3 pb-3 font-mono text-xs leading-[calc(var(--text-sm)+5px)] [tab-size:2] last:mb-0',
          hasName ? 'rounded-b-lg pt-0.5' : 'rounded-lg pt-2.25 pb-2.25',
        )}
      >
        {children}
      </pre>
    </>
  );
}
