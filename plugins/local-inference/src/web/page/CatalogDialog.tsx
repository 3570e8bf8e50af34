/*
 * Shows a model catalog in a dialog, with the details of the chosen model in a second column.
 * Selection, downloads and the open state come from the useCatalogDialog hook through props; this
 * code adds the layout and the movement of keyboard focus between list and details. In a narrow
 * window the list is hidden by style rather than removed, so it keeps its state and its elements
 * can take the focus back.
 */
import { Button, Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle, mergeClasses } from '@vorn/ui';
import { ArrowLeft } from 'lucide-react';
import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import type { LocalModel } from '../../contracts';
import { ModelCatalogBrowser } from '../catalog/browser/ModelCatalogBrowser';
import { ModelDetailsPane, ModelDetailsSkeleton } from '../catalog/details/ModelDetailsPane';
import type { useCatalogDialog } from './useCatalogDialog';

/** Whoever chooses a model by keyboard goes on at its details, and back from there to where they were in the list. */
function useKeyboardWay(modelId: string | undefined) {
  const details = useRef<HTMLDivElement>(null);
  // The element that had the focus when a model was chosen, to which the keyboard returns.
  const origin = useRef<HTMLElement>(undefined);
  // Before a list that gives way to the details loses the keyboard.
  useLayoutEffect(() => {
    const { activeElement } = document;
    // Runs when the selection is cleared and also on first mount, where there is no origin yet and
    // nothing happens.
    if (modelId === undefined) {
      origin.current?.focus();
    } else if (activeElement instanceof HTMLElement) {
      // Remembered for mouse users too, but the focus moves to the details only where the browser
      // shows a focus ring, so a click leaves it in the list.
      origin.current = activeElement;
      if (activeElement.matches(':focus-visible')) details.current?.focus();
    }
  }, [modelId]);
  const leave = (event: KeyboardEvent) => {
    // True only while the details container itself has the focus. From a control inside it,
    // Shift+Tab takes its usual way.
    const isAtStart = event.target === event.currentTarget;
    // In a narrow window the list is hidden and its element cannot take the focus, so the key is
    // then left to the browser.
    if (event.key !== 'Tab' || !event.shiftKey || !isAtStart || !origin.current?.checkVisibility()) return;
    // Without this the browser would carry out its own Shift+Tab as well and move on from the
    // restored place.
    event.preventDefault();
    origin.current.focus();
  };
  return { details, leave };
}

/**
 * Taken from the hook's return type, so a change there shows up here as a type error.
 */
type CatalogDialogProps = ReturnType<typeof useCatalogDialog>['dialog'] & { onDelete: (model: LocalModel) => void };

/** A catalog, and beside it the model that was chosen there. In a narrow window the model takes the list's place. */
export function CatalogDialog(props: CatalogDialogProps) {
  const { isOpen, active, defaultSource, selection, isSelecting, hardware, isHardwarePending } = props;
  const { downloads, addedModels, select, close, start, cancel, onDelete } = props;
  // Opens the second column as soon as a selection is under way; a skeleton fills it until the
  // model is there.
  const hasDetails = selection !== undefined || isSelecting;
  const title = active?.title;
  // Follows the model's id, so another quantization of the same model does not move the focus.
  const way = useKeyboardWay(selection?.model.id);
  // Only a request to close is passed on, as opening is up to isOpen. The browser is keyed by the
  // catalog's source, so switching catalogs starts it afresh instead of carrying over the state of
  // the previous one. The back button clears the selection, which also brings the focus back to
  // the list.
  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && close()}>
      <DialogContent
        className={mergeClasses(
          'h-[min(48rem,calc(100dvh-4rem))] w-[min(72rem,calc(100vw-4rem))] max-w-none gap-0 overflow-clip p-0 sm:max-w-none dark:bg-card',
          hasDetails && 'md:grid-cols-[minmax(0,1fr)_22rem]',
        )}
      >
        <div className={mergeClasses('flex min-h-0 min-w-0 flex-col gap-4 px-4 pt-4', hasDetails && 'max-md:hidden')}>
          <DialogHeader className="pr-8">
            <DialogTitle>{title === undefined ? 'Local Model Catalog' : `${title} Model Catalog`}</DialogTitle>
            <DialogDescription>
              Browse models {title !== undefined && `from ${title} `}and add them to your local model server.
            </DialogDescription>
          </DialogHeader>
          <ModelCatalogBrowser
            key={active?.source}
            catalog={active}
            hardware={hardware}
            isHardwarePending={isHardwarePending}
            selectedModelId={selection?.model.id}
            onSelectModel={select}
          />
        </div>
        {hasDetails && (
          <div
            ref={way.details}
            role="region"
            aria-label="Model details"
            tabIndex={-1}
            onKeyDown={way.leave}
            className="flex min-h-0 min-w-0 flex-col md:border-l md:border-border-subtle outline-hidden"
          >
            <Button
              variant="ghost"
              size="sm"
              className="mt-2 ml-2 self-start md:hidden"
              onClick={() => select(undefined)}
            >
              <ArrowLeft data-icon="inline-start" />
              All models
            </Button>
            {selection ? (
              <ModelDetailsPane
                source={active?.source}
                defaultSource={defaultSource}
                model={selection.model}
                initialQuantizationId={selection.quantizationId}
                selectionKey={selection.key}
                hardware={hardware}
                downloads={downloads}
                addedModels={addedModels}
                onStart={start}
                onCancel={cancel}
                onDelete={onDelete}
              />
            ) : (
              <ModelDetailsSkeleton />
            )}
          </div>
        )}
      </DialogContent>
    </Dialog>
  );
}
