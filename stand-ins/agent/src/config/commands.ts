/*
 * Gathers what can be called with a slash and turns a call into a prompt. Built-in and configured
 * commands share one map, in which a configured one replaces a built-in one of its name, while
 * skills are appended behind it. A caller looks a command up in that list and then fills its
 * template with the text typed after it.
 */
import type { CommandRecord } from '@vorn/agent-client';
import type { LoadedConfig } from './loadConfig';
import type { Skill } from './skills';

export type CommandDefinition = CommandRecord & {
  /** The prompt that the command stands for; `$ARGUMENTS`, `$1`, `$2` … take what follows the command. */
  template: string;
  subtask?: boolean;
};

const BUILT_IN: CommandDefinition[] = [
  {
    name: 'init',
    description: 'Get to know this project',
    source: 'command',
    hints: [],
    template:
      'Look at this project and describe it briefly: what it does, how it is laid out, how it is built and tested. ' +
      '$ARGUMENTS',
  },
  {
    name: 'review',
    description: 'Review the changes that are not committed yet',
    source: 'command',
    hints: [],
    template:
      'Review the uncommitted changes of this repository. Name real faults first, with file and line. $ARGUMENTS',
  },
];

/** The commands that people can type after a slash: built-in ones, the configured ones and every skill. */
export function listCommands({ merged }: LoadedConfig, skills: Skill[]): CommandDefinition[] {
  const configured = (merged.command ?? {}) as Record<string, Omit<CommandDefinition, 'name' | 'source' | 'hints'>>;
  const commands = new Map(BUILT_IN.map((command) => [command.name, command]));
  for (const [name, command] of Object.entries(configured)) {
    // Each placeholder is listed once, in the order of the template: `Fix $1 in $ARGUMENTS` gives
    // `$1` and `$ARGUMENTS`.
    const hints = [...new Set(command.template.match(/\$(?:ARGUMENTS|\d+)/g) ?? [])];
    commands.set(name, { ...command, name, source: 'command', hints });
  }
  // Skills stay out of the map, where one would replace a command of its name.
  const skillCommands = skills.map(({ name, description }): CommandDefinition => {
    const template = `Use the skill "${name}". $ARGUMENTS`;
    return { name, description, source: 'skill', hints: [], template };
  });
  return [...commands.values(), ...skillCommands];
}

/** A skill stands beside a command of the same name, and is then called `name:skill`. */
export function findCommand(commands: CommandDefinition[], called: string): CommandDefinition | undefined {
  // Without the ending, `skill` is undefined and the second search finds nothing.
  const [, skill] = /^(.+):skill$/.exec(called) ?? [];
  return (
    commands.find(({ name }) => name === called) ??
    commands.find(({ name, source }) => name === skill && source === 'skill')
  );
}

/**
 * `Fix $1 in $ARGUMENTS` with `a b` becomes `Fix a in a b`. A number beyond the last word leaves
 * nothing. The text is put in by a function, since replaceAll would read signs such as `$&` in a
 * plain string as patterns.
 */
export function fillTemplate(template: string, text: string): string {
  const words = text.split(/\s+/).filter(Boolean);
  return template
    .replaceAll('$ARGUMENTS', () => text)
    .replace(/\$(\d+)/g, (_place, number: string) => words[Number(number) - 1] ?? '')
    .trim();
}
