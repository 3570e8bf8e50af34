/*
 * Holds what a pane has chosen and works out from it the agent, model and effort to show and to
 * send. Choices live in two stores: the pane's draft while there is no chat, and the window's,
 * keyed by chat, afterwards. usePaneSelections picks the stores, and the two state hooks read
 * them, fill gaps with defaults and write changes back. When the first prompt makes a chat,
 * promoteDraft moves the draft's choices to the window's store.
 */
import { useLayoutEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { useChatSelections } from '../runtime/service/ChatWindowContext';
import { type AgentEntry, DEFAULT_AGENT, resolveAgentName } from './agents';
import {
  ChatSelections,
  type ModelChoice,
  modelChoiceKey,
  type SelectionStore,
} from '../runtime/service/ChatSelections';
import { keepChosenModel, recallChosenModel } from './chosenModels';
import { keepChatModel, pickFallbackModel } from './defaultModel';
import { type ChatModelRef, findCatalogModel, isSameModel } from './modelCatalog';
import {
  type AgentDefaults,
  type ChoiceSituation,
  defaultModelChoice,
  inheritedModelChoice,
  NO_MODEL_CHOICE,
  withEffort,
  withModel,
} from './modelChoices';
import { type ChoosingPane, type KeepAgent, useKeepAgent } from './useKeepAgent';

/**
 * Both functions are taken off the store and called without it, so they must not rely on `this`.
 */
const useEntries = <Value>({ subscribe, snapshot }: SelectionStore<Value>) => useSyncExternalStore(subscribe, snapshot);

/** Under which a pane without a chat keeps its own choices. */
const DRAFT = '';

export interface PaneSelections {
  paneId: string;
  chatId: string | undefined;
  /**
   * Set at the pane's first render and kept, so it stays true once the draft has become a chat.
   */
  startedAsDraft: boolean;
  /** Of all chats of the window. */
  window: ChatSelections;
  /** Of the pane, until its chat exists. */
  draft: ChatSelections;
  /** By chat, or by pane until there is one. */
  keepAgent: KeepAgent;
}

export function usePaneSelections(pane: ChoosingPane, chatId: string | undefined, isDraft: boolean): PaneSelections {
  const { paneId } = pane;
  const [startedAsDraft] = useState(isDraft);
  const [draft] = useState(() => new ChatSelections());
  const [ownWindow] = useState(() => new ChatSelections());
  const window = useChatSelections() ?? ownWindow;
  // Follows chatId, so the same pane changes from its draft to the window's store when its chat
  // appears.
  const { agents } = chatId === undefined ? draft : window;
  const keepAgent = useKeepAgent(pane, chatId, agents, chatId ?? DRAFT);
  return useMemo(
    () => ({ paneId, chatId, startedAsDraft, window, draft, keepAgent }),
    [paneId, chatId, startedAsDraft, window, draft, keepAgent],
  );
}

export function useChatAgentSelectionState(
  { paneId, chatId, startedAsDraft, window, draft, keepAgent }: PaneSelections,
  agents?: AgentEntry[],
) {
  const ofChats = useEntries(window.agents);
  const ofDraft = useEntries(draft.agents)[DRAFT];
  const inherited = startedAsDraft ? ofDraft : undefined;
  // Between the new chat id and the entry that promoteDraft writes, the draft's agent stands in,
  // so that the default does not show up for a moment.
  const chosen = chatId === undefined ? ofDraft : (ofChats[chatId] ?? inherited);
  const stored = chosen?.agent ?? DEFAULT_AGENT;
  const agent = resolveAgentName(agents, stored) ?? '';

  const choose = (name: string, replaced?: string) => {
    const store = chatId === undefined ? draft.agents : window.agents;
    store.set(chatId ?? DRAFT, { agent: name, dirty: true, ...(replaced !== undefined && { replaced }) });
  };
  // A stored 'debug' that the server does not offer resolves to 'code', for example. The effect
  // then stores 'code' with 'debug' as replaced. It has no dependency list and runs after each
  // render, but stops writing once stored and resolved agent agree.
  const isReplaced = agent !== '' && agent !== stored;
  useLayoutEffect(() => {
    if (isReplaced) choose(agent, chosen?.agent);
  });
  return {
    agent,
    ...(chosen?.replaced !== undefined && { replacedAgent: chosen.replaced }),
    setAgent(name: string) {
      choose(name);
      keepAgent(chatId ?? paneId, name);
    },
  };
}

export function useChatModelSelectionState(
  { chatId, startedAsDraft, window, draft }: PaneSelections,
  /** The agent that the chat's last prompt went to. */
  lastAgent: AgentDefaults | undefined,
  situation: ChoiceSituation,
  remember: { forNewChats(model: ChatModelRef, effort?: string): void; asRecent(model: ChatModelRef): void },
) {
  const { catalog, agent, preferences } = situation;
  const ofChats = useEntries(window.models);
  const ofDraft = useEntries(draft.models)[modelChoiceKey(DRAFT, agent.name)];
  const loaded = useEntries(window.loaded);
  const key = modelChoiceKey(chatId ?? DRAFT, agent.name);
  // Read under the same chat but the last agent's name. It matters only where the present agent
  // has no entry of its own.
  const ofLastAgent = ofChats[modelChoiceKey(chatId ?? DRAFT, lastAgent?.name ?? '')];

  const chosen = ofChats[key] ?? (startedAsDraft ? ofDraft : undefined);
  const own = chosen ?? (ofLastAgent && inheritedModelChoice(ofLastAgent, lastAgent, situation));
  // A draft is never pending, as defaults may fill it. An existing chat without a choice waits for
  // the server's report, or else a default would pass for what the chat uses.
  const isPending = !startedAsDraft && (chatId === undefined || (!own && !loaded[chatId]));
  const choice = isPending ? NO_MODEL_CHOICE : (own ?? defaultModelChoice(situation));
  // Recent models steer the fallback only before there is a chat.
  const recent = chatId === undefined ? preferences.recent : [];
  const usable = isPending ? undefined : (keepChatModel(catalog, choice.model) ?? pickFallbackModel(catalog, recent));
  // Without a catalogue only a model that was really chosen is shown, not a default. Prompts may
  // still go to the default, see modelOfPrompts.
  const model = catalog ? usable : own?.model;
  const listed = findCatalogModel(catalog, model);
  // Before the account is known its models may be missing.
  const isReplaced = usable !== undefined && catalog?.providerReady !== undefined && !isSameModel(own?.model, usable);

  const store = (next: ModelChoice) => {
    if (chatId === undefined) return draft.models.set(key, next);
    window.models.set(key, { ...next, isKept: true });
    keepChosenModel(key, next);
  };
  // Goes before what the agent server tells, as with the agent.
  useLayoutEffect(() => {
    // In a layout effect, so that the recalled choice is in place before ordinary effects run.
    if (chatId !== undefined) recallChosenModel(window, key);
  }, [window, chatId, key]);
  const canChoose = startedAsDraft || chatId !== undefined;

  return {
    model,
    name: listed?.name ?? choice.name,
    efforts: listed ? listed.efforts : choice.efforts,
    effort: choice.effort,
    isSelectionPending: isPending,
    ...(chatId !== undefined && isReplaced && own?.model && { replacedModel: own.model }),
    /** What prompts are sent to, also while nobody knows what can be used. */
    modelOfPrompts: catalog ? usable : choice.model,
    /** For the chat that the draft became. */
    draftChoice: ofDraft ?? { ...defaultModelChoice(situation), dirty: true },
    setModel(next: ChatModelRef) {
      if (!canChoose) return;
      // Starts from choice and not from own, so that the effort of a default also carries over to
      // the next model.
      const changed = withModel(choice, next, situation);
      store(changed);
      // Only a choice made before there is a chat becomes the start for new chats; within a chat
      // the model just joins the recent ones.
      if (chatId === undefined) remember.forNewChats(next, changed.effort);
      else remember.asRecent(next);
    },
    setEffort(effort: string) {
      if (!canChoose) return;
      // Takes the model that is shown, which may be a fallback for choice.model. The effort then
      // belongs to that one, and the old model's effort is noted first.
      store(withEffort(choice, effort, model, catalog));
      if (chatId === undefined && usable) remember.forNewChats(usable, effort);
    },
  };
}

/** The draft's first prompt has made a chat: what was chosen for the draft is the chat's, whichever pane shows it. */
export function promoteDraft(
  { paneId, window, draft, keepAgent }: PaneSelections,
  chatId: string,
  { agent, model }: { agent: string; model: ModelChoice },
): void {
  const chosen = draft.agents.snapshot()[DRAFT];
  // An untouched draft is stored as the default agent and marked dirty, so that a differing report
  // of the server does not replace it.
  window.agents.set(chatId, chosen ?? { agent: DEFAULT_AGENT, dirty: true });
  window.models.set(modelChoiceKey(chatId, agent), model);
  // Kept under the chat first and dropped under the pane after that, so that the choice has a
  // place throughout.
  if (chosen) keepAgent(chatId, chosen.agent);
  keepAgent(paneId);
}
