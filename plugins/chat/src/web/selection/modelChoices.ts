import type { ChatSelections, ModelChoice } from '../runtime/service/ChatSelections';
import { modelChoiceKey } from '../runtime/service/ChatSelections';
import { keepChosenModel } from './chosenModels';
import { nearestEffort } from './efforts';
import { pickFallbackModel, validateModelChoice } from './defaultModel';
import {
  chatModelKey,
  type ChatModelPreferences,
  type ChatModelRef,
  findCatalogModel,
  isSameModel,
  type ModelCatalog,
} from './modelCatalog';

export const NO_MODEL_CHOICE: ModelChoice = { effortByModel: {}, dirty: false };

/** The agent with the model and the effort that it brings itself. */
export interface AgentDefaults {
  name: string;
  model?: ChatModelRef;
  effort?: string;
}

export interface ChoiceSituation {
  catalog: ModelCatalog | undefined;
  agent: AgentDefaults;
  preferences: ChatModelPreferences;
}

/** What counts where nothing was chosen yet. */
export function defaultModelChoice({ catalog, agent, preferences }: ChoiceSituation): ModelChoice {
  const { preferred, byAgent, recent } = preferences;
  const candidates = [preferred, byAgent[agent.name], agent.model, catalog?.configuredModel];
  // While nobody knows what can be used, as with a broken configuration, a prompt may wait for the model that was chosen.
  const usable = candidates.flatMap((model) => (catalog ? validateModelChoice(catalog, model) : model) ?? [])[0];
  const model = usable ?? pickFallbackModel(catalog, recent);
  if (!model) return NO_MODEL_CHOICE;
  const remembered = isSameModel(preferred, model) ? preferred?.effort : preferences.effortOf(agent.name, model);
  const effort = remembered ?? (isSameModel(agent.model, model) ? agent.effort : undefined);
  return { ...NO_MODEL_CHOICE, model, ...(effort !== undefined && { effort }) };
}

/**
 * What an agent takes over in a chat in which another one was asked last, as long as nothing was chosen for it there. The
 * whole conversation goes to the model, so that is the chat's own, unless the agent brings one itself. One that the other
 * agent has brought is not the chat's: who plans with a dear model goes on with the configured one.
 */
export function inheritedModelChoice(
  ofChat: ModelChoice,
  lastAgent: AgentDefaults | undefined,
  { catalog, agent }: ChoiceSituation,
): ModelChoice {
  const configured = isSameModel(ofChat.model, lastAgent?.model) ? catalog?.configuredModel : undefined;
  const model = validateModelChoice(catalog, agent.model) ?? validateModelChoice(catalog, configured);
  if (!model) return ofChat;
  const effort = isSameModel(agent.model, model) ? agent.effort : undefined;
  return { ...NO_MODEL_CHOICE, model, ...(effort !== undefined && { effort }) };
}

/** The efforts of before, with the one that is now used with the current model. */
function withEffortForModel({ model, effort, effortByModel }: ModelChoice): Record<string, string> {
  if (!model) return { ...effortByModel };
  const { [chatModelKey(model)]: _replaced, ...others } = effortByModel;
  return effort ? { ...others, [chatModelKey(model)]: effort } : others;
}

/** The choice after another model was taken: with the effort last used there, or the one nearest to the present. */
export function withModel(
  choice: ModelChoice,
  model: ChatModelRef,
  { catalog, agent, preferences }: ChoiceSituation,
): ModelChoice {
  const listed = findCatalogModel(catalog, model);
  const efforts = listed ? listed.efforts : choice.efforts;
  const effortByModel = withEffortForModel(choice);
  const remembered = [
    effortByModel[chatModelKey(model)],
    isSameModel(preferences.preferred, model) ? preferences.preferred?.effort : undefined,
    preferences.effortOf(agent.name, model),
  ].filter((effort) => effort !== undefined);
  const effort = listed
    ? (remembered.find((id) => efforts?.some((option) => option.id === id)) ?? nearestEffort(choice.effort, efforts))
    : (remembered[0] ?? choice.effort);
  const name = listed?.name ?? choice.name;
  return {
    model,
    ...(name !== undefined && { name }),
    ...(effort !== undefined && { effort }),
    ...(efforts && { efforts }),
    effortByModel,
    dirty: true,
  };
}

/** The choice after another effort was taken for the model that is shown. */
export function withEffort(
  choice: ModelChoice,
  effort: string,
  model: ChatModelRef | undefined,
  catalog: ModelCatalog | undefined,
): ModelChoice {
  if (!model) return { ...choice, effort, dirty: true };
  const listed = findCatalogModel(catalog, model);
  const effortByModel = isSameModel(choice.model, model) ? choice.effortByModel : withEffortForModel(choice);
  return {
    ...choice,
    model,
    effort,
    ...(listed && { name: listed.name }),
    ...(listed?.efforts && { efforts: listed.efforts }),
    effortByModel,
    dirty: true,
  };
}

interface Report {
  agent: string;
  /** Prompts are on their way. The server tells of each in turn, and what was chosen since is for a later one. */
  hasPrompts: boolean;
}

/** Takes over the agent that the server reports, unless the person has chosen one that it has not heard of. */
export function hydrateThreadAgent({ agents }: ChatSelections, chatId: string, { agent, hasPrompts }: Report): void {
  const known = agents.snapshot()[chatId];
  const isEqual = known?.agent === agent;
  if (!known || (known.dirty ? isEqual && !hasPrompts : !isEqual)) agents.set(chatId, { agent, dirty: false });
}

/** The same for the model and its effort. */
export function hydrateThreadModel(
  { models, loaded }: ChatSelections,
  chatId: string,
  { agent, hasPrompts, model, effort }: Report & { model: ChatModelRef; effort?: string },
): void {
  const key = modelChoiceKey(chatId, agent);
  const known = models.snapshot()[key];
  const isEqual = known !== undefined && isSameModel(known.model, model) && known.effort === effort;
  if (!known || (known.dirty ? isEqual && !hasPrompts : !isEqual)) {
    const reported = { model, ...(effort !== undefined && { effort }), dirty: false };
    const effortByModel = withEffortForModel({ ...reported, effortByModel: known?.effortByModel ?? {} });
    models.set(key, { ...reported, effortByModel });
    keepChosenModel(key);
  }
  loaded.set(chatId, true);
}
