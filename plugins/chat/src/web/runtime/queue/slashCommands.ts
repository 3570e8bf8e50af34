import type { PromptCommand } from '@vorn/plugin-core/contracts';

const COMMAND = /^\/([A-Za-z][\w:-]*)(?:\s+([\s\S]*))?$/;

/** The command that a whole message stands for, or undefined for ordinary text. */
export function parseSlashCommand(text: string): PromptCommand | undefined {
  const [, name, rest = ''] = COMMAND.exec(text.trim()) ?? [];
  return name === undefined ? undefined : { name, arguments: rest };
}

/** Whether the text is a slash and the beginning of a name, and nothing more yet. */
export const isSlashWord = (text: string): boolean => /^\/\S*$/.test(text);

interface PromptMessage {
  text?: unknown;
  parts?: readonly { type: string; text?: string }[];
}

/** The command of the agent server that a prompt runs, or undefined when it names none of them. */
export function matchServerCommand(message: PromptMessage, names: readonly string[]): PromptCommand | undefined {
  const texts = (message.parts ?? []).flatMap(({ type, text }) =>
    type === 'text' && text !== undefined ? [text] : [],
  );
  const command = parseSlashCommand(typeof message.text === 'string' ? message.text : texts.join(''));
  return command && names.includes(command.name) ? command : undefined;
}
