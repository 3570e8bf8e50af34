import { storedValue } from '@vorn/kernel/react';
import { z } from 'zod';
import type { ChatSelections, ModelChoice } from '../runtime/service/ChatSelections';
import { isSameModel } from './modelCatalog';

const Chosen = z.object({
  model: z.object({ providerID: z.string(), modelID: z.string() }).optional(),
  effort: z.string().optional(),
});

/** What was chosen for a chat's next prompt, by `modelChoiceKey`. A chat may go to another window before that. */
const chosenModels = storedValue('vorn.chat.chosen-models:v1', z.record(z.string(), Chosen).catch({}), {});

/** Without a choice there is none any more: the agent server knows it now. */
export function keepChosenModel(key: string, choice?: ModelChoice): void {
  const { [key]: before, ...others } = chosenModels.get();
  if (choice) chosenModels.set({ ...others, [key]: { model: choice.model, effort: choice.effort } });
  else if (before) chosenModels.set(others);
}

/** Brings what this window knows of the choice up to what was chosen, or sent, in another one. */
export function recallChosenModel({ models }: ChatSelections, key: string): void {
  const chosen = chosenModels.get()[key];
  const known = models.snapshot()[key];
  if (!chosen) {
    if (known?.isKept) models.set(key, { ...known, dirty: false, isKept: false });
  } else if (!known?.dirty || !isSameModel(known.model, chosen.model) || known.effort !== chosen.effort) {
    models.set(key, { ...chosen, effortByModel: known?.effortByModel ?? {}, dirty: true, isKept: true });
  }
}
