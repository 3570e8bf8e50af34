/*
 * Gives its children a model selector that holds just the chosen model, or none. The selection
 * supplies the model, its effort and the catalog; these become one entry, and a change of effort
 * goes straight back to the selection.
 */
import { ProviderLogo } from '@vorn/ui';
import { type ReactNode, useMemo } from 'react';
import { effortLabel } from '../../selection/efforts';
import { chatModelKey, findCatalogModel, isLocalModel } from '../../selection/modelCatalog';
import { useChatModelSelection } from '../../selection/modelSelection';
import { type ModelSelectorEntry, ModelSelectorRoot } from './ModelSelector';

/** The chosen model and its efforts. */
export function ChosenModel({ children }: { children: ReactNode }) {
  const { model, name, effort, efforts, setEffort, catalog, isCatalogPending, modelSource } = useChatModelSelection();
  const localNames = modelSource?.modelNames;
  const entry = useMemo((): ModelSelectorEntry | undefined => {
    if (!model) return undefined;
    const known = findCatalogModel(catalog, model);
    // The catalog comes late, has no gateway models while the sign-in is over, and no local ones while their server is
    // off. The choice stays in sight.
    const isLocal = isLocalModel(model);
    // An unknown model is dropped only when the catalog has loaded, the sign-in still holds and
    // the model is not local.
    if (!known && !isLocal && !isCatalogPending && !catalog?.vornSignInExpired) return undefined;
    // Falls back to the effort in use as the only choice, so it still has a name to show.
    const ownEfforts = efforts?.length ? efforts : effort ? [{ id: effort, name: effortLabel(effort) }] : undefined;
    // A known model's own list decides even if it has none; the fallback is for unknown models.
    const offered = known ? known.efforts : ownEfforts;
    const label = known?.providerName ?? model.providerID;
    return {
      id: chatModelKey(model),
      name: known?.name ?? name ?? (isLocal ? localNames?.[model.modelID] : undefined) ?? model.modelID,
      icon: <ProviderLogo provider={model.providerID} variant="color" size={14} fallbackLabel={label} />,
      ...(offered && { efforts: offered }),
    };
  }, [model, name, effort, efforts, catalog, isCatalogPending, localNames]);
  // Without an entry the list is empty and the value is an empty string, so the children still
  // render inside a root.
  return (
    <ModelSelectorRoot
      embedded
      models={entry ? [entry] : []}
      value={entry?.id ?? ''}
      effort={effort ?? ''}
      onEffortChange={setEffort}
    >
      {children}
    </ModelSelectorRoot>
  );
}
