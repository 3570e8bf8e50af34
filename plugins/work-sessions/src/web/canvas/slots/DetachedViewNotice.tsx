import { Button } from '@vorn/ui';
import { useCanvas } from '../canvasContext';

/** Stands where a pane would be that has a window of its own. */
export function DetachedViewNotice({ paneId }: { paneId: string }) {
  const { focusPoppedOut, dock } = useCanvas().actions;
  return (
    <div
      data-qa-id={`chat-pane-popped-out-${paneId}`}
      // Who goes to the pane has the keyboard here.
      data-pane-slot={paneId}
      className="flex flex-1 flex-col items-center justify-center gap-3 p-6 text-center text-muted-foreground"
    >
      This view is open in a separate window.
      <div className="flex flex-wrap justify-center gap-2">
        <Button variant="outline" size="sm" onClick={() => focusPoppedOut(paneId)}>
          Bring to front
        </Button>
        <Button variant="outline" size="sm" onClick={() => dock(paneId)}>
          Dock
        </Button>
      </div>
    </div>
  );
}
