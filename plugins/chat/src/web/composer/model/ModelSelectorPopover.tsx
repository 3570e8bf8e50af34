import type { ComposerPopoverTrigger } from '@vorn/plugin-chat/contracts';
import { CommandGroup, ProviderLogo, Spinner } from '@vorn/ui';
import { type ReactNode, useMemo } from 'react';
import { chatModelKey, type CatalogModel } from '../../selection/modelCatalog';
import { useChatModelSelection } from '../../selection/modelSelection';
import {
  ModelSelectorContent,
  ModelSelectorEffort,
  ModelSelectorEmpty,
  type ModelSelectorEntry,
  ModelSelectorItem,
  ModelSelectorList,
  ModelSelectorRoot,
  ModelSelectorSearch,
  ModelSelectorValue,
} from './ModelSelector';

const toEntry = ({ id, name, description, keywords, efforts, providerID }: CatalogModel): ModelSelectorEntry => ({
  id,
  name,
  description,
  keywords,
  icon: <ProviderLogo provider={providerID} variant="color" size={14} />,
  ...(efforts && { efforts }),
});

/** The selector for the model of the chat around it. */
function ChatModelSelector({
  children,
  onOpenChange,
}: {
  children: ReactNode;
  onOpenChange?: (isOpen: boolean) => void;
}) {
  const { model, setModel, effort, setEffort, catalog } = useChatModelSelection();
  const models = useMemo(() => (catalog?.models ?? []).map(toEntry), [catalog]);
  const choose = (id: string) => {
    const chosen = catalog?.models.find((entry) => entry.id === id);
    if (chosen) setModel({ providerID: chosen.providerID, modelID: chosen.modelID });
  };
  return (
    <ModelSelectorRoot
      embedded
      models={models}
      // Never the selector's own: a chat without a model shows none.
      value={model ? chatModelKey(model) : ''}
      onValueChange={choose}
      effort={effort ?? ''}
      onEffortChange={setEffort}
      {...(onOpenChange && { onOpenChange })}
    >
      {children}
    </ModelSelectorRoot>
  );
}

export function ModelSelectorTrigger({ children }: { children: (trigger: ComposerPopoverTrigger) => ReactNode }) {
  const { name, isCatalogPending, isSelectionPending } = useChatModelSelection();
  const busy = isCatalogPending || isSelectionPending;
  const label = (
    <ChatModelSelector>
      {busy && <Spinner />}
      <ModelSelectorValue placeholder={name ?? 'Select model'} />
    </ChatModelSelector>
  );
  return children({ label, ariaLabel: `Model: ${name ?? 'none selected'}`, busy });
}

export function ModelSelectorPopover({ close }: { open: boolean; close: () => void }) {
  const { catalog } = useChatModelSelection();
  return (
    <ChatModelSelector onOpenChange={close}>
      <ModelSelectorContent data-qa-id="vorn-model-selector">
        <ModelSelectorSearch />
        <ModelSelectorList>
          <ModelSelectorEmpty />
          {catalog?.providers.map((provider) => (
            <CommandGroup key={provider.id} heading={provider.name}>
              {catalog.models
                .filter(({ providerID }) => providerID === provider.id)
                .map((model) => (
                  <ModelSelectorItem key={model.id} model={toEntry(model)}>
                    <ProviderLogo provider={model.providerID} variant="color" size={14} />
                    <span className="truncate">{model.name}</span>
                  </ModelSelectorItem>
                ))}
            </CommandGroup>
          ))}
        </ModelSelectorList>
        <ModelSelectorEffort data-qa-id="vorn-model-effort" />
      </ModelSelectorContent>
    </ChatModelSelector>
  );
}
