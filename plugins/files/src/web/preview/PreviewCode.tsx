/*
 * Turns a pre element of rendered Markdown into a highlighted block with a copy button.
 */
import { useCopyToClipboard } from '@vorn/kernel/react';
import { PageThemeContext } from '@vorn/ui';
import { CodeBlock, codeInPre, HighlightedCode } from '@vorn/ui/code-blocks';
import { type ComponentProps, use } from 'react';
import { useEditorTheme } from '../editor/useEditorLook';

/** A block of code as replies have it. */
export function PreviewCode({ children }: ComponentProps<'pre'>) {
  const { codeTheme } = useEditorTheme();
  // A theme that the page around it provides goes before the editor's own.
  const theme = use(PageThemeContext)?.codeTheme ?? codeTheme;
  const { isCopied, copyToClipboard } = useCopyToClipboard();
  const block = codeInPre(children);
  // Content in which codeInPre finds no code block stays a plain pre.
  if (!block) return <pre>{children}</pre>;
  const { language, code } = block;
  return (
    <CodeBlock {...{ language, code, isCopied }} onCopy={copyToClipboard}>
      <code>
        <HighlightedCode {...{ language, code, theme }} />
      </code>
    </CodeBlock>
  );
}
