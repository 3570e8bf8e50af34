/*
 * Turns the state of one tool call into what the chat shows: a placeholder while it runs, the page
 * with its buttons once it is complete, or one line saying that it couldn't be shown. The
 * arguments are parsed first, and a finished call counts as a page only if they parse. The inline
 * block hands the same HTML to the frame, the viewer and the save button.
 */
import { parseHtmlRenderInput, type ToolCall } from '@vorn/plugin-chat/contracts';
import { SkeletonBlock, Spinner } from '@vorn/ui';
import { FileDown, Maximize2 } from 'lucide-react';
import { useMemo } from 'react';
import { TooltipIconButton } from '../../common/TooltipIconButton';
import { truncateText } from '../../../shared/text';
import { useMediaGalleryItem } from '../media/MediaGallery';
import { toolResultOutput } from '../tools/terminalResults';
import { ToolStatusIcon } from '../tools/ToolStatusIcon';
import { HtmlPageFrame } from './HtmlPageFrame';
import { useSaveHtmlPage } from './useSaveHtmlPage';

/** A page that the agent shows. */
export function HtmlRenderPart({ toolCallId, args, status, result }: Omit<ToolCall, 'toolName' | 'argsText'>) {
  const page = useMemo(() => parseHtmlRenderInput(args), [args]);
  // A complete call whose arguments don't parse falls through to the failure line below, as do all
  // states that neither branch names.
  if (status.type === 'complete' && page) return <InlinePageBlock {...page} cacheKey={toolCallId} />;
  if (status.type === 'running' || status.type === 'requires-action') {
    return <SkeletonBlock role="img" aria-label="Rendering page" className="my-3 h-40 w-full rounded-lg" />;
  }
  // An empty reason leaves only the title, or the word 'page' if the arguments gave none.
  const reason = truncateText(toolResultOutput(result));
  return (
    <div className="flex min-h-6.5 items-center gap-2 text-[calc(var(--text-sm)-1px)] text-muted-foreground">
      <ToolStatusIcon status={status} />
      <span className="min-w-0 truncate">
        Couldn't show <span className="font-medium">{page?.title ?? 'page'}</span>
        {reason && <span className="opacity-60"> {reason}</span>}
      </span>
    </div>
  );
}

interface InlinePageBlockProps {
  html: string;
  title: string;
  /**
   * An upper limit, not a fixed height: a lower page stays lower, and without it the frame's own
   * maximum holds.
   */
  height?: number | undefined;
  /**
   * The id of the call, so two calls with the same HTML remember their heights apart.
   */
  cacheKey: string;
}

function InlinePageBlock({ html, title, height, cacheKey }: InlinePageBlockProps) {
  // Stays the same object until the title or the HTML changes, so rendering again doesn't hand the
  // gallery a new item.
  const media = useMemo(() => ({ kind: 'page' as const, title, html }), [title, html]);
  const { ref, open, lightbox } = useMediaGalleryItem(media);
  const saver = useSaveHtmlPage();
  return (
    <div ref={ref} data-qa-id="vorn-html-render" className="group/page my-3">
      <HtmlPageFrame html={html} title={title} fit="content" maxHeight={height} heightCacheKey={cacheKey} />
      <div className="flex h-6 items-center justify-end gap-0.5 text-xs text-muted-foreground opacity-0 transition-opacity group-focus-within/page:opacity-100 group-hover/page:opacity-100">
        <span className="min-w-0 truncate pr-1">{title}</span>
        {saver && (
          <TooltipIconButton
            tooltip={`Save ${title} to workspace`}
            disabled={saver.isSaving}
            onClick={() => saver.save(title, html)}
          >
            {saver.isSaving ? <Spinner className="size-3.5" /> : <FileDown />}
          </TooltipIconButton>
        )}
        <TooltipIconButton tooltip={`Open ${title} in viewer`} data-qa-id="vorn-html-render-open" onClick={open}>
          <Maximize2 />
        </TooltipIconButton>
      </div>
      {lightbox}
    </div>
  );
}
