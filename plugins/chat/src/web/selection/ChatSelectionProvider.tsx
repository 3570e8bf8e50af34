/*
 * Works out the agent, model and effort for a pane's next prompt, and hands them to the children
 * through two contexts and to the owner through onSelection. The agent is settled first, because
 * the model state takes that agent's defaults and remembers choices under its name. In the other
 * direction, the session record is fed into the pane's state once it belongs to the same chat.
 * When a draft becomes a chat, `promote` passes on what was chosen in it.
 */
import { useAuiState } from '@assistant-ui/react';
import { useDomainState } from '@vorn/kernel/react';
import { promptQueuesObject } from '@vorn/plugin-chat/contracts';
import { type ReactNode, type Ref, useEffect, useImperativeHandle, useLayoutEffect, useMemo } from 'react';
import { useSessionRecord } from '../runtime/thread/sessionExtras';
import type { AgentEntry } from './agents';
import { AgentSelectionContext } from './agentSelection';
import { pickEffort } from './efforts';
import { type ChatModelRef, findCatalogModel, toModelPreferences, toModelRef } from './modelCatalog';
import { type AgentDefaults, hydrateThreadAgent, hydrateThreadModel } from './modelChoices';
import { ModelSelectionContext } from './modelSelection';
import { useModelSource } from './ModelSourceWatch';
import { useAgentList } from './useAgentList';
import type { ChoosingPane } from './useKeepAgent';
import { useModelCatalog } from './useModelCatalog';
import {
  type PaneSelections,
  promoteDraft,
  useChatAgentSelectionState,
  useChatModelSelectionState,
  usePaneSelections,
} from './useSelectionState';

/** What a pane's prompts are sent with. */
export interface ChatSelection {
  agent?: string;
  model?: ChatModelRef;
  variant?: string;
  /** A local model that is not there yet. */
  isModelLoading?: boolean;
}

interface ChatSelectionProviderProps extends ChoosingPane {
  /** The pane has no chat yet. */
  isDraft: boolean;
  /**
   * Called on mount and whenever a value of the selection changes; a new callback alone causes no
   * call.
   */
  onSelection: (selection: ChatSelection) => void;
  /** To be called with the chat that the draft's first prompt has made. */
  promote?: Ref<(chatId: string) => void>;
  children: ReactNode;
}

/**
 * Remembering a choice is a side effect: when it fails, the choice in the pane still stands.
 */
const ignoreFailure = () => {};

/** Of a local model server that cannot answer yet. */
const LOADING_STATUSES = ['preparing-runtime', 'starting', 'loading-model'];

/** Follows what the agent server says that the chat uses. */
function useHydrateSessionAgentModel({ chatId, window, keepAgent }: PaneSelections): void {
  const session = useSessionRecord();
  const { id, agent, model } = session ?? {};
  // An entry counts even if its queue is empty, and anything but a plain true counts as no
  // prompts.
  const hasPrompts = useDomainState(promptQueuesObject, ({ queues }) => queues[chatId ?? ''] !== undefined) === true;
  useEffect(() => {
    // While the pane changes chats, the record may still be that of another one, whose agent and
    // model must not be written here.
    if (chatId === undefined || id !== chatId) return;
    if (agent) hydrateThreadAgent(window, chatId, { agent, hasPrompts });
    // Read after the agent was hydrated, so that it sees the result. A chat without an entry is
    // not kept, as only an explicit false passes.
    if (window.agents.snapshot()[chatId]?.dirty === false) keepAgent(chatId);
    // Without an agent or a complete model reference there is no model to hydrate, but the chat
    // still counts as loaded.
    if (!agent || !model?.providerID || !model.id) {
      window.loaded.set(chatId, true);
      return;
    }
    // 'default' is treated like no variant, so no effort is passed on for it.
    const hasEffort = model.variant && model.variant !== 'default';
    hydrateThreadModel(window, chatId, {
      agent,
      hasPrompts,
      model: { providerID: model.providerID, modelID: model.id },
      ...(hasEffort && { effort: model.variant }),
    });
  }, [window, chatId, keepAgent, id, agent, model, hasPrompts]);
}

function agentDefaults(name: string, agents: AgentEntry[] | undefined): AgentDefaults {
  // An agent that is not listed, or a list that has not arrived, leaves just the name, without
  // model or effort.
  const entry = agents?.find((agent) => agent.name === name);
  return {
    name,
    ...(entry?.model && { model: entry.model }),
    ...(entry?.variant !== undefined && { effort: entry.variant }),
  };
}

/** Keeps which agent, which model and which effort the chat's next prompt goes to. */
export function ChatSelectionProvider({
  isDraft,
  onSelection,
  promote,
  children,
  ...place
}: ChatSelectionProviderProps) {
  const chatId = useAuiState(({ threadListItem }) => threadListItem.remoteId);
  const pane = usePaneSelections(place, chatId, isDraft);
  const { catalog, handle, preferences: stored, isPending, problem, isFollowingAccount } = useModelCatalog();
  const preferences = useMemo(() => toModelPreferences(stored), [stored]);
  const { data: agents, isPending: areAgentsPending, isError: hasAgentsError } = useAgentList();

  const agentSelection = useChatAgentSelectionState(pane, agents);
  const { agent } = agentSelection;
  const session = useSessionRecord();
  const lastAgent = session?.id === chatId ? session?.agent : undefined;
  const {
    draftChoice,
    modelOfPrompts: model,
    ...selection
  } = useChatModelSelectionState(
    pane,
    lastAgent === undefined ? undefined : agentDefaults(lastAgent, agents),
    { catalog, agent: agentDefaults(agent, agents), preferences },
    {
      // Without an agent there is no name to remember the model under, so nothing is sent.
      forNewChats: (model, variant) =>
        agent !== '' &&
        handle?.methods
          .remember({ agent, model: toModelRef(model), ...(variant !== undefined && { variant }) })
          .catch(ignoreFailure),
      asRecent: (model) => handle?.methods.recordRecent(toModelRef(model)).catch(ignoreFailure),
    },
  );
  // Set anew on each render, so a call uses the latest agent and draft choice.
  useImperativeHandle(promote, () => (created) => promoteDraft(pane, created, { agent, model: draftChoice }));
  useHydrateSessionAgentModel(pane);

  // A model that the catalog does not list offers no efforts to pick from.
  const variant = pickEffort(findCatalogModel(catalog, model)?.efforts ?? [], selection.effort);
  // Taken apart so that the effect below compares strings; a new but equal model object then
  // causes no report.
  const { providerID, modelID } = model ?? {};
  // Being async, it gives a promise even without a handle, so callers can chain `catch` on it.
  const refresh = async () => handle?.methods.refresh();
  // `watch` has to be rendered, as it is below: its reports set the status, which otherwise stays
  // null.
  const { info: modelSource, watch } = useModelSource(refresh);
  // Counts only for the chosen model's own provider: with the local server 'starting', its models
  // are loading, while a model of another provider is not.
  const isModelLoading = modelSource?.providerId === providerID && LOADING_STATUSES.includes(modelSource?.status ?? '');
  // A layout effect, so the owner hears of the change before the browser paints. Values that are
  // not there are left out, not sent as undefined.
  useLayoutEffect(() => {
    onSelection({
      ...(agent !== '' && { agent }),
      ...(providerID !== undefined && modelID !== undefined && { model: { providerID, modelID } }),
      ...(variant !== undefined && { variant }),
      isModelLoading,
    });
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- Reported when the selection changes, not the listener.
  }, [agent, providerID, modelID, variant, isModelLoading]);

  return (
    <AgentSelectionContext
      value={{
        ...agentSelection,
        catalog: agents,
        isCatalogPending: areAgentsPending,
        isCatalogError: hasAgentsError,
      }}
    >
      <ModelSelectionContext
        value={{
          ...selection,
          catalog,
          isCatalogPending: isPending,
          isCatalogError: false,
          ...(problem !== undefined && { catalogProblem: problem }),
          isCatalogFetching: isFollowingAccount,
          refreshCatalog: () => void refresh().catch(ignoreFailure),
          ...(modelSource && { modelSource }),
        }}
      >
        {watch}
        {children}
      </ModelSelectionContext>
    </AgentSelectionContext>
  );
}
