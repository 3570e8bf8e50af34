/*
 * Shows one item, a picture, a diagram or content of its own, under a header with the tools that
 * suit it. A loaded picture or a finished drawing reports its size, and from that the pan and zoom
 * state works out the fit and the style of the content. Failures take the zoom tools, the zoom
 * keys and the dragging away. The caller owns the index: buttons and arrow keys merely ask for
 * another one, and a new item id clears what was known of the last item.
 */
import { ChevronLeft, ChevronRight, Download, Maximize, ZoomIn, ZoomOut } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, type Ref, useState } from 'react';
import { Button } from '../../button/Button';
import { Spinner } from '../../display/Spinner';
import { mergeClasses } from '../../styling/mergeClasses';
import { type DiagramStatus, MermaidDiagram } from '../diagrams/MermaidDiagram';
import { DiagramDownloadMenu } from './DiagramDownloadMenu';
import { downloadSource, imageDownloadName } from './downloads';
import { svgNaturalSize } from './exportSvg';
import { ImageUnavailable } from './ImageUnavailable';
import type { Size } from './panZoom';
import { pictureGround } from './pictureGround';
import { useImagePanZoom } from './useImagePanZoom';
import { mediaItemTitle, type ViewerItem } from './viewerItems';
import { ViewerToolButton } from './ViewerToolButton';

/**
 * Taken for a picture that loads but reports no width or height, as an SVG without a size may.
 * With a side of zero there would be nothing to fit.
 */
const UNKNOWN_SIZE: Size = { width: 800, height: 600 };

export interface MediaLightboxProps {
  /**
   * Its id decides whether this is another item. A new address under the same id keeps the zoom
   * state.
   */
  item: ViewerItem;
  /** The place of the item among all. */
  index: number;
  /**
   * With one item, the counter, the step buttons and the arrow keys are left out.
   */
  count: number;
  onIndexChange: (index: number) => void;
  /** Further buttons for an item. */
  renderActions?: ((item: ViewerItem) => ReactNode) | undefined;
  /**
   * The caller picks the element, since a dialog needs its own title component and a pane a
   * heading.
   */
  renderTitle: (title: string) => ReactNode;
  closeButton?: ReactNode;
  /** Without a title the tools stand below the bar of someone else, which has a line already. */
  hasLine?: boolean;
  /** Takes the element that wants the keyboard. */
  keyboardRef?: Ref<HTMLDivElement> | undefined;
}

/** One item with its tools. */
export function MediaLightbox(props: MediaLightboxProps) {
  const {
    item,
    index,
    count,
    onIndexChange,
    renderActions,
    renderTitle,
    closeButton,
    hasLine = true,
    keyboardRef,
  } = props;
  // Unknown until the picture has loaded or the diagram is drawn; the spinner shows for that long.
  const [content, setContent] = useState<Size>();
  const [diagramStatus, setDiagramStatus] = useState<DiagramStatus>('loading');
  // What the download menu exports; the menu is disabled while this is undefined.
  const [drawing, setDrawing] = useState<SVGSVGElement>();
  /** The picture that could not be shown. A file that is written anew has another address. */
  const [failedSource, setFailedSource] = useState<string>();
  // A drawing stays sharp when enlarged, so a small diagram may be fitted at up to twice its size,
  // a picture at no more than its own.
  const panZoom = useImagePanZoom({ content, maxFit: item.kind === 'mermaid' ? 2 : 1 });
  // State is set during rendering, which React allows for a component's own state: it renders
  // again at once, before the old size or status can reach the screen with the new item. Storing
  // the new id ends this after one round.
  const [shownId, setShownId] = useState(item.id);
  if (shownId !== item.id) {
    // Another item begins afresh. A new element in its place would lose the keyboard.
    setShownId(item.id);
    setContent(undefined);
    setDiagramStatus('loading');
    setDrawing(undefined);
    setFailedSource(undefined);
    panZoom.reset();
  }

  // They stay as large, however near the picture is.
  const squareSize = `${16 / panZoom.scale}px`;
  // Compared by address and not kept as a flag, so a new address is tried without any reset. The
  // same address stays failed until another item has been shown.
  const hasFailed = item.kind === 'image' && item.src === failedSource;
  const isFailedDiagram = item.kind === 'mermaid' && diagramStatus === 'error';
  // Also true while the item still loads. It governs the tools, the keys and the handlers on the
  // stage together, so that they never disagree.
  const isZoomable = item.kind !== 'custom' && !isFailedDiagram && !hasFailed;
  const hasOthers = count > 1;
  // Wraps at both ends. Adding the count keeps the sum from going below zero: of four items, index
  // 0 and step -1 give 3, and index 3 and step 1 give 8 % 4, which is 0.
  const move = (step: number) => onIndexChange((index + step + count) % count);

  // An action that does not apply has no entry, so its key keeps its usual effect. The equals sign
  // is there because on many keyboards it is the plus key without Shift.
  const keys: Record<string, (() => void) | undefined> = {
    ...(hasOthers && { ArrowLeft: () => move(-1), ArrowRight: () => move(1) }),
    ...(isZoomable && {
      '+': panZoom.zoomIn,
      '=': panZoom.zoomIn,
      '-': panZoom.zoomOut,
      '0': panZoom.reset,
    }),
  };
  const onKeyDown = (event: KeyboardEvent<HTMLDivElement>) => {
    // Something inside may have used the key already. With Ctrl or Cmd, plus, minus and 0 belong
    // to the browser's own zoom.
    if (event.defaultPrevented || event.altKey || event.ctrlKey || event.metaKey) return;
    // React passes events up the component tree, even from a menu that is placed elsewhere in the
    // document. Keys pressed in the download menu must not step or zoom.
    if (event.target instanceof Element && event.target.closest('[role="menu"]')) return;
    const act = keys[event.key];
    if (!act) return;
    // Comes after the lookup, so that keys without an action, such as Tab, still work.
    event.preventDefault();
    act();
  };

  return (
    <div ref={keyboardRef} tabIndex={-1} onKeyDown={onKeyDown} className="flex min-h-0 flex-1 flex-col outline-hidden">
      <header
        className={mergeClasses(
          '@container flex h-9 flex-none items-center gap-0.5 pr-2 pl-3',
          hasLine && 'border-b border-hairline',
        )}
      >
        {renderTitle(mediaItemTitle(item))}
        {hasOthers && (
          <span
            data-qa-id="media-lightbox-counter"
            className="mr-auto flex-none pl-2 text-xs text-muted-foreground tabular-nums"
          >
            {index + 1} / {count}
          </span>
        )}
        <span className="ml-auto pl-2" />
        {isZoomable && (
          <>
            <ViewerToolButton label="Zoom out" data-qa-id="media-lightbox-zoom-out" onClick={panZoom.zoomOut}>
              <ZoomOut />
            </ViewerToolButton>
            <span
              data-qa-id="media-lightbox-zoom-level"
              className="hidden w-10 flex-none text-center text-xs text-muted-foreground tabular-nums @sm:inline"
            >
              {Math.round(panZoom.scale * 100)}%
            </span>
            <ViewerToolButton label="Zoom in" data-qa-id="media-lightbox-zoom-in" onClick={panZoom.zoomIn}>
              <ZoomIn />
            </ViewerToolButton>
            <ViewerToolButton
              label="Fit to window"
              data-qa-id="media-lightbox-fit"
              disabled={panZoom.isAtFit}
              onClick={panZoom.reset}
            >
              <Maximize />
            </ViewerToolButton>
            <ViewerToolButton label="Actual size" data-qa-id="media-lightbox-actual" onClick={panZoom.actualSize}>
              <span className="text-2xs tabular-nums">1:1</span>
            </ViewerToolButton>
            <span aria-hidden className="mx-1 h-4 w-px flex-none bg-hairline" />
          </>
        )}
        {item.kind === 'mermaid' && <DiagramDownloadMenu label={item.label} drawing={drawing} />}
        {item.kind === 'image' && (
          <ViewerToolButton
            label="Download"
            data-qa-id="media-lightbox-download"
            disabled={hasFailed}
            onClick={() => downloadSource(item.src, imageDownloadName(item, new Date()))}
          >
            <Download />
          </ViewerToolButton>
        )}
        {renderActions?.(item)}
        {closeButton}
      </header>
      <div className="group/stage relative min-h-0 flex-1">
        <div
          data-qa-id="media-lightbox-stage"
          {...(isZoomable && { ref: panZoom.setViewportElement, ...panZoom.viewportHandlers })}
          className={mergeClasses(
            'absolute inset-0',
            isZoomable && 'touch-none overflow-hidden select-none',
            isZoomable && (panZoom.dragging ? 'cursor-grabbing' : 'cursor-grab'),
            isFailedDiagram && 'overflow-auto p-6',
            hasFailed && 'grid place-items-center',
          )}
        >
          {item.kind === 'custom' && (
            <div data-qa-id="media-lightbox-content" className={mergeClasses('size-full', hasOthers && 'px-8')}>
              {item.content}
            </div>
          )}
          {item.kind === 'image' && hasFailed && <ImageUnavailable name={mediaItemTitle(item)} />}
          {item.kind === 'image' && !hasFailed && (
            <div data-qa-id="media-lightbox-content" style={panZoom.contentStyle}>
              <img
                key={item.id}
                src={item.src}
                alt={item.alt ?? ''}
                draggable={false}
                className="size-full"
                style={{ background: pictureGround(squareSize) }}
                onLoad={({ currentTarget: { naturalWidth: width, naturalHeight: height } }) =>
                  setContent(width > 0 && height > 0 ? { width, height } : UNKNOWN_SIZE)
                }
                onError={() => setFailedSource(item.src)}
              />
            </div>
          )}
          {item.kind === 'mermaid' && (
            <div
              data-qa-id="media-lightbox-content"
              style={isFailedDiagram ? undefined : panZoom.contentStyle}
              className={isFailedDiagram ? 'mx-auto max-w-3xl' : undefined}
            >
              <MermaidDiagram
                key={item.id}
                code={item.code}
                onStateChange={setDiagramStatus}
                onReady={(ready) => {
                  // Comes again when the diagram is redrawn, for example after a change of theme,
                  // so the download follows what is on screen.
                  setDrawing(ready);
                  setContent(svgNaturalSize(ready));
                }}
              />
            </div>
          )}
        </div>
        {isZoomable && !content && (
          <div className="pointer-events-none absolute inset-0 grid animate-late place-items-center">
            <Spinner className="text-muted-foreground" />
          </div>
        )}
        {hasOthers && (
          <>
            <StepButton label="Previous" qaId="media-lightbox-prev" className="left-3" onClick={() => move(-1)}>
              <ChevronLeft />
            </StepButton>
            <StepButton label="Next" qaId="media-lightbox-next" className="right-3" onClick={() => move(1)}>
              <ChevronRight />
            </StepButton>
          </>
        )}
      </div>
    </div>
  );
}

interface StepButtonProps {
  label: string;
  qaId: string;
  /**
   * Names the side; the rest of the placement is shared.
   */
  className: string;
  onClick: () => void;
  children: ReactNode;
}

/**
 * Invisible until the pointer is over the stage's group or the keyboard reaches it, yet always
 * there to be focused. The buttons stand beside the stage element and not in it, so pressing one
 * does not reach the handlers that drag the picture.
 */
const StepButton = ({ label, qaId, className, onClick, children }: StepButtonProps) => (
  <Button
    variant="outline"
    size="icon-sm"
    aria-label={label}
    data-qa-id={qaId}
    onClick={onClick}
    className={mergeClasses(
      'absolute top-1/2 -translate-y-1/2 rounded-full bg-popover opacity-0 shadow-sm transition-opacity group-hover/stage:opacity-100 focus-visible:opacity-100',
      className,
    )}
  >
    {children}
  </Button>
);
