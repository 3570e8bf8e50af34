/*
 * Draws a card with a bar of buttons above either a Mermaid diagram or its source. The diagram
 * reports its state back to the card, and once it is ready the card hands a media item to the
 * gallery hook. That hook returns the ref for the preview, the function that opens the viewer and
 * the lightbox drawn at the end.
 */
import { useCopyToClipboard } from '@vorn/kernel/react';
import { mergeClasses } from '@vorn/ui';
import { diagramLabel, DiagramSource, type DiagramStatus, MermaidDiagram } from '@vorn/ui/media';
import { Check, Code, Copy, Maximize2, Workflow } from 'lucide-react';
import { type MouseEvent, useMemo, useState } from 'react';
import { TooltipIconButton } from '../../common/TooltipIconButton';
import { useMediaGalleryItem } from '../media/MediaGallery';

/** A diagram in a reply. While the agent writes it, its source is shown. */
export function MermaidBlock({ code: text, isComplete }: { code: string; isComplete: boolean }) {
  // Only one line break is cut, so "a\n\n" keeps its first. Label, diagram, source, viewer and
  // clipboard all get this same text.
  const code = text.replace(/\n$/, '');
  const label = diagramLabel(code);
  const [showsSource, setShowsSource] = useState(false);
  const [status, setStatus] = useState<DiagramStatus>('loading');
  const showsDiagram = isComplete && !showsSource;
  // The status lives here and not in the diagram, so it may still say ready after the source has
  // taken the diagram's place. Both must hold before there is anything to open.
  const isReady = showsDiagram && status === 'ready';
  // The item stays the same object while its fields do, so a render for another reason, such as
  // the copy button's tick, gives the hook nothing new.
  const media = useMemo(
    () => (isReady ? { kind: 'mermaid' as const, code, label } : undefined),
    [isReady, code, label],
  );
  const { ref, open, available, lightbox } = useMediaGalleryItem(media);
  const { isCopied, copyToClipboard } = useCopyToClipboard();

  // A link in the diagram keeps its click to itself. The search goes upwards because the target is
  // often a shape or text inside the link.
  const openUnlessLink = ({ target }: MouseEvent) => {
    if (!(target instanceof Element && target.closest('a'))) open();
  };
  return (
    <div data-qa-id="chat-mermaid-card" data-not-said className="my-3 rounded-lg bg-pane-raised first:mt-0 last:mb-0">
      <div className="on-tint flex h-8 items-center gap-0.5 pr-1.5 pl-3 text-xs text-muted-foreground">
        <span className="mr-auto truncate">{label}</span>
        {available && (
          <TooltipIconButton
            tooltip="Open in viewer"
            data-qa-id="chat-mermaid-expand"
            className="text-muted-foreground"
            onClick={open}
          >
            <Maximize2 />
          </TooltipIconButton>
        )}
        {isComplete && (
          <TooltipIconButton
            tooltip={showsSource ? 'Show diagram' : 'Show source'}
            data-qa-id="chat-mermaid-source-toggle"
            className="text-muted-foreground"
            onClick={() => setShowsSource(!showsSource)}
          >
            {showsSource ? <Workflow /> : <Code />}
          </TooltipIconButton>
        )}
        <TooltipIconButton
          tooltip="Copy"
          data-qa-id="chat-mermaid-copy"
          className="text-muted-foreground"
          onClick={() => copyToClipboard(code)}
        >
          {isCopied ? <Check /> : <Copy />}
        </TooltipIconButton>
      </div>
      {showsDiagram ? (
        <div
          ref={ref}
          data-qa-id="chat-mermaid-preview"
          className={mergeClasses('px-3 pt-0.5 pb-3', available && 'cursor-zoom-in')}
          onClick={openUnlessLink}
        >
          <MermaidDiagram code={code} ground="card" onStateChange={setStatus} />
        </div>
      ) : (
        <div data-qa-id="chat-mermaid-source" className="px-3 pt-0.5 pb-3">
          <DiagramSource code={code} />
        </div>
      )}
      {lightbox}
    </div>
  );
}
