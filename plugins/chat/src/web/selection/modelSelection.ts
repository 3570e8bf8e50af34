import { createContext, useContext } from 'react';
import type { EffortOption } from './efforts';
import type { ChatModelRef, ModelCatalog } from './modelCatalog';
import type { ModelSourceInfo } from './ModelSourceWatch';

interface ChatModelSelection {
  model: ChatModelRef | undefined;
  setModel(model: ChatModelRef): void;
  /** What the chat has used until now, where that cannot be used any more. */
  replacedModel?: ChatModelRef;
  effort: string | undefined;
  setEffort(effort: string): void;
  name: string | undefined;
  efforts: readonly EffortOption[] | undefined;
  catalog: ModelCatalog | undefined;
  isCatalogPending: boolean;
  /** Why it does not come. */
  catalogProblem?: string;
  /** The chat is open, but what it uses is not known yet. */
  isSelectionPending: boolean;
  isCatalogError: boolean;
  /** The models follow a change of the account. */
  isCatalogFetching: boolean;
  refreshCatalog(): void;
  modelSource?: ModelSourceInfo;
}

export const ModelSelectionContext = createContext<ChatModelSelection | undefined>(undefined);

export const useOptionalChatModelSelection = (): ChatModelSelection | undefined => useContext(ModelSelectionContext);

export function useChatModelSelection(): ChatModelSelection {
  const selection = useOptionalChatModelSelection();
  if (!selection) throw new Error('useChatModelSelection requires ChatModelSelectionProvider');
  return selection;
}
