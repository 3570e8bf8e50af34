import { TriangleAlert } from 'lucide-react';
import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { Alert, AlertDescription, AlertTitle } from '../../display/Alert';
import { Spinner } from '../../display/Spinner';
import { mergeClasses } from '../../styling/mergeClasses';
import { type DiagramGround, useDiagramColors } from './diagramColors';
import { drawDiagram, knownDrawing } from './drawDiagram';

export type DiagramStatus = 'loading' | 'error' | 'ready';

interface MermaidDiagramProps {
  code: string;
  /** What the diagram stands on. */
  ground?: DiagramGround;
  className?: string;
  onStateChange?: (status: DiagramStatus) => void;
  /** Gets the drawing, and another one when the theme has changed. */
  onReady?: (drawing: SVGSVGElement) => void;
}

/**
 * Covers thrown values that are no errors, and errors without words.
 */
const messageOf = (error: unknown) =>
  error instanceof Error && error.message !== '' ? error.message : 'Unable to render diagram.';

/** Draws a source in the window's colours. It shows the source until then, and when it cannot be drawn. */
export function MermaidDiagram({ code, ground = 'pane', className, onStateChange, onReady }: MermaidDiagramProps) {
  const colors = useDiagramColors(ground);
  const place = useRef<HTMLDivElement>(null);
  // The source is kept with its outcome, so an error of an earlier source is not shown for the
  // next one.
  const [result, setResult] = useState<{ code: string; error?: string }>();
  // Setting state while rendering makes React render again at once, before anything is shown. The
  // comparison with `code` ends that after one round.
  const known = knownDrawing(code, colors);
  // So that it is there, in its full height, as soon as anything is.
  if (known && result?.code !== code) setResult({ code });
  // Only the source counts, not the colours: after a change of theme the old drawing stays in view
  // until the new one replaces it.
  const isCurrent = result?.code === code;
  const error = isCurrent ? result.error : undefined;
  const status: DiagramStatus = !isCurrent ? 'loading' : error === undefined ? 'ready' : 'error';

  // As an effect event it calls the latest `onReady` without being a dependency, so a new callback
  // from the parent does not start another drawing.
  const insert = useEffectEvent((drawing: SVGSVGElement) => {
    // The known drawing is shared, and a node can stand in one place only: inserting it directly
    // would take it out of another diagram with the same source.
    const copy = drawing.cloneNode(true) as SVGSVGElement;
    place.current?.replaceChildren(copy);
    onReady?.(copy);
  });
  useLayoutEffect(() => {
    const drawn = knownDrawing(code, colors);
    if (drawn) {
      insert(drawn);
      return undefined;
    }
    // Also tells the queue whether this drawing is still wanted, so one that was given up is
    // skipped when its turn comes.
    let isGone = false;
    drawDiagram(code, colors, () => !isGone).then(
      (drawing) => {
        if (!drawing || isGone) return;
        insert(drawing);
        // Answering the same object after a mere change of colours spares a render; an earlier
        // error for this source is cleared.
        setResult((last) => (last?.code === code && last.error === undefined ? last : { code }));
      },
      (failure: unknown) => !isGone && setResult({ code, error: messageOf(failure) }),
    );
    return () => void (isGone = true);
  }, [code, colors]);

  const tellStatus = useEffectEvent((current: DiagramStatus) => onStateChange?.(current));
  // Comes after the drawing effect, so `onReady` has been called by the time `ready` is reported.
  useLayoutEffect(() => tellStatus(status), [status]);

  return (
    <div
      data-qa-id="mermaid-diagram"
      aria-busy={status === 'loading'}
      className={mergeClasses('overflow-x-auto contain-content', className)}
    >
      <div
        ref={place}
        role="img"
        aria-label="Mermaid diagram"
        className={mergeClasses('[&>svg]:mx-auto [&>svg]:block', status !== 'ready' && 'hidden')}
      />
      {status !== 'ready' && (
        <div className="flex flex-col gap-2.5">
          {error === undefined ? (
            <div role="status" className="flex animate-late items-center gap-2 text-xs text-muted-foreground">
              <Spinner className="size-3" />
              Rendering diagram…
            </div>
          ) : (
            <Alert variant="destructive">
              <TriangleAlert />
              <AlertTitle>Could not render this Mermaid diagram</AlertTitle>
              <AlertDescription className="font-mono text-xs wrap-anywhere whitespace-pre-wrap">
                {error}
              </AlertDescription>
            </Alert>
          )}
          <DiagramSource code={code} />
        </div>
      )}
    </div>
  );
}

export const DiagramSource = ({ code }: { code: string }) => (
  <pre className="overflow-x-auto font-mono text-xs leading-[calc(var(--text-sm)+5px)] [tab-size:2]">{code}</pre>
);
