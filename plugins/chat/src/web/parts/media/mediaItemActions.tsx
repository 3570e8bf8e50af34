/*
 * Adds a copy button to diagrams in the media viewer and nothing to other items.
 */
import { useCopyToClipboard } from '@vorn/kernel/react';
import type { ViewerItem } from '@vorn/ui/media';
import { Check, Copy } from 'lucide-react';
import { TooltipIconButton } from '../../common/TooltipIconButton';

/**
 * A component of its own because mediaItemActions is called as a plain function, while the copied
 * state needs a hook.
 */
function CopySourceButton({ code }: { code: string }) {
  const { isCopied, copyToClipboard } = useCopyToClipboard();
  return (
    <TooltipIconButton
      tooltip="Copy source"
      data-qa-id="chat-lightbox-copy-source"
      onClick={() => copyToClipboard(code)}
    >
      {isCopied ? <Check /> : <Copy />}
    </TooltipIconButton>
  );
}

/** What else can be done with an item in the viewer. */
export const mediaItemActions = (item: ViewerItem) =>
  item.kind === 'mermaid' ? <CopySourceButton key={item.id} code={item.code} /> : null;
