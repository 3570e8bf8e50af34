/*
 * Tells the person that their chosen model has given way to another, and lets them confirm the new
 * one, which makes it their selection.
 */
import { Button } from '@vorn/ui';
import { useChatModelSelection } from '../../selection/modelSelection';
import { useLocalModelNames } from '../../selection/useLocalModelNames';
import { ComposerShelf } from '../ComposerShelf';

/** Above the composer, before the person's words go to another model than they had chosen. */
export function ReplacedModelNote() {
  const { replacedModel, model, name, setModel, isCatalogFetching } = useChatModelSelection();
  const withNames = useLocalModelNames();
  // Nothing shows while the catalog is being fetched, even if a replaced model is already known.
  // Past this line both models are defined.
  if (!replacedModel || !model || isCatalogFetching) return null;
  return (
    <ComposerShelf
      role="status"
      data-qa-id="vorn-composer-replaced-model"
      className="flex items-center gap-2 py-1 pr-1 pl-3"
    >
      <span className="min-w-0 flex-1 wrap-break-word">
        The model {withNames(replacedModel.modelID)} is no longer available. Your next message goes to{' '}
        {name ?? model.modelID}.
      </span>
      <Button variant="ghost" size="xs" className="text-muted-foreground" onClick={() => setModel(model)}>
        OK
      </Button>
    </ComposerShelf>
  );
}
