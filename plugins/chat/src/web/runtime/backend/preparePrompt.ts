import type { PromptPart } from '@vorn/agent-client';
import type { PromptCommand } from '@vorn/plugin-core/contracts';
import { matchServerCommand } from '../../composer/slashCommands';

export interface ModelChoice {
  providerID: string;
  modelID: string;
}

/** What a pane adds to its prompts. Each is asked when a prompt is made ready. */
export interface PromptChoices {
  getSystem: (chatId: string) => string | undefined | Promise<string | undefined>;
  getAgent?: () => string | undefined;
  getModel?: () => ModelChoice | undefined;
  getVariant?: () => string | undefined;
  getKnownCommandNames?: () => readonly string[];
  /** Readies a model before its first use. */
  prepareModel?: (model: ModelChoice) => Promise<void>;
  /** Puts what mentions stand for in their place. */
  resolveParts?: (parts: PromptPart[]) => Promise<PromptPart[]>;
}

/** What a prompt says: its mentions stand for something, and the whole of it perhaps for one of the server's commands. */
export async function prepareParts(written: PromptPart[], choices: PromptChoices) {
  const parts = (await choices.resolveParts?.(written)) ?? written;
  const command: PromptCommand | undefined = matchServerCommand({ parts }, choices.getKnownCommandNames?.() ?? []);
  return { parts, command };
}

/** Makes a prompt ready for the agent, whether it goes out at once or waits. Its model is ready, too, when this ends. */
export async function preparePrompt(chatId: string | undefined, written: PromptPart[], choices: PromptChoices) {
  // As they are now: the person may choose anew for the next prompt.
  const [agent, model, variant] = [choices.getAgent?.(), choices.getModel?.(), choices.getVariant?.()];
  const [said, system] = await Promise.all([
    prepareParts(written, choices),
    chatId === undefined ? undefined : choices.getSystem(chatId),
  ]);
  if (model) await choices.prepareModel?.(model);
  return {
    ...said,
    ...(agent && { agent }),
    ...(model && { model }),
    ...(variant && { variant }),
    ...(system && { system }),
  };
}
