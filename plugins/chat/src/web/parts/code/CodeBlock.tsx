import type { CodeHeaderProps, SyntaxHighlighterProps } from '@assistant-ui/react-markdown';
import { Check, Copy } from 'lucide-react';
import { useEffect, useMemo, useState } from 'react';
import { TooltipIconButton } from '../../common/TooltipIconButton';
import { StreamingHighlighter } from './StreamingHighlighter';
import { useCopyToClipboard } from '../../common/useCopyToClipboard';
import { useCodeTheme, useCodeHighlighter } from './useCodeHighlighter';

/** Stands directly before its block, and looks like the upper part of it. */
export function ChatCodeHeader({ language, code }: CodeHeaderProps) {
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

export function ChatCodeBlock({ components: { Pre, Code }, language, code }: SyntaxHighlighterProps) {
  const name = language.trim().toLowerCase();
  return (
    <Pre data-qa-id="chat-code-block" {...(name !== '' && { 'data-language': name })}>
      <Code>
        <StreamingCode language={name} code={code} />
      </Code>
    </Pre>
  );
}
