import { mergeClasses } from '@vorn/ui';
import { Check, Copy } from 'lucide-react';
import {
  Children,
  cloneElement,
  type ComponentProps,
  createContext,
  isValidElement,
  use,
  useEffect,
  useMemo,
  useState,
} from 'react';
import { TooltipIconButton } from '../../common/TooltipIconButton';
import { MermaidBlock } from '../diagrams/MermaidBlock';
import { StreamingHighlighter } from './StreamingHighlighter';
import { useCopyToClipboard } from '../../common/useCopyToClipboard';
import { useCodeTheme, useCodeHighlighter } from './useCodeHighlighter';

/** Stands directly before its block, and looks like the upper part of it. */
function CodeHeader({ language, code }: { language: string; code: string }) {
  const { isCopied, copyToClipboard } = useCopyToClipboard();
  return (
    <div className="aui-code-header-root on-tint mt-3 flex h-8 items-center justify-between rounded-t-lg bg-pane-raised pr-1.5 pl-3 text-xs text-muted-foreground first:mt-0">
      <span className="aui-code-header-language lowercase">{language}</span>
      <TooltipIconButton
        tooltip="Copy"
        data-qa-id="chat-code-copy"
        className="text-muted-foreground"
        // With the end of its last line a command would run as soon as it is pasted into a terminal.
        onClick={() => copyToClipboard(code.replace(/\n$/, ''))}
      >
        {isCopied ? <Check /> : <Copy />}
      </TooltipIconButton>
    </div>
  );
}

function StreamingCode({ language, code }: { language: string; code: string }) {
  const theme = useCodeTheme();
  const highlighting = useCodeHighlighter(language, theme);
  const [highlighter] = useState(() => new StreamingHighlighter());
  useEffect(() => () => highlighter.dispose(), [highlighter]);
  return useMemo(
    () => highlighter.render(highlighting, language, theme, code),
    [highlighter, highlighting, language, theme, code],
  );
}

const IsBlockContext = createContext(false);

export function ChatCode({ className, ...props }: ComponentProps<'code'>) {
  const isBlock = use(IsBlockContext);
  const inline =
    'aui-md-inline-code rounded-[5px] bg-state-selected px-1.25 py-0.5 font-mono text-[0.85em] wrap-anywhere';
  return <code {...props} className={isBlock ? className : mergeClasses(inline, className)} />;
}

/** Markdown has a block of code as `pre` with nothing but `code` in it. */
export function ChatPre({ children }: ComponentProps<'pre'>) {
  const [element] = Children.toArray(children);
  if (!isValidElement<ComponentProps<'code'> & { 'data-open'?: string }>(element)) return <pre>{children}</pre>;
  const { className, children: words, 'data-open': open } = element.props;
  const code = typeof words === 'string' ? words : '';
  const language = /(?:^|\s)language-(\S+)/.exec(className ?? '')?.[1] ?? '';
  if (language === 'mermaid') return <MermaidBlock code={code} isComplete={open === undefined} />;
  const name = language.trim().toLowerCase();
  return (
    <>
      <CodeHeader language={language} code={code} />
      <pre
        data-qa-id="chat-code-block"
        {...(name !== '' && { 'data-language': name })}
        className="aui-md-pre mb-3 overflow-x-auto rounded-b-lg bg-pane-raised px-3 pt-0.5 pb-3 font-mono text-xs leading-[calc(var(--text-sm)+5px)] [tab-size:2] last:mb-0"
      >
        <IsBlockContext value>
          {cloneElement(element, { children: <StreamingCode language={name} code={code} /> })}
        </IsBlockContext>
      </pre>
    </>
  );
}
