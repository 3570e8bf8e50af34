/*
 * Turns the merged configuration into the agents that a chat can use. Configured entries are laid
 * over the built-in definitions, or over a bare default where the name is new, and rules are added
 * behind those already there. Looking up one agent builds the whole list anew from the
 * configuration it is given, so nothing is remembered between calls and a disabled agent cannot be
 * found.
 */
import type { AgentRecord, PermissionRule } from '@vorn/agent-client';
import { HttpError } from '../http/errors';
import { rulesOfConfig } from '../permissions/rules';
import type { LoadedConfig } from './loadConfig';

export type AgentDefinition = AgentRecord & {
  /** What the agent is told about its task. */
  prompt: string;
  /** What it may do, beside what the user allows. */
  rules: PermissionRule[];
};

const PLAN_FOLDER = '.vorn/plans';

const deny = (permission: string): PermissionRule => ({ permission, pattern: '*', action: 'deny' });
/**
 * An agent with these rules may neither edit nor call plan_exit.
 */
const noChanges = [deny('edit'), deny('plan_exit')];

/**
 * All calls share these records, so listAgents copies an entry before it changes anything in it.
 */
const BUILT_IN: AgentDefinition[] = [
  {
    name: 'code',
    displayName: 'Code',
    description: 'Writes and changes code.',
    mode: 'primary',
    native: true,
    prompt:
      'Carry out what the user asks. Look at the code first, make the smallest change that does it, and check it.',
    rules: [deny('plan_exit')],
  },
  {
    name: 'plan',
    displayName: 'Plan',
    description: 'Looks at the code and writes a plan, without changing anything.',
    mode: 'primary',
    native: true,
    prompt:
      `Do not change the project. Look at the code, ask when something is open, and write a plan as a Markdown file ` +
      `in the folder ${PLAN_FOLDER}. When the plan is complete, call plan_exit with the path of the file.`,
    rules: [deny('edit'), { permission: 'edit', pattern: `*${PLAN_FOLDER}/*.md`, action: 'allow' }],
  },
  {
    name: 'ask',
    displayName: 'Ask',
    description: 'Answers questions about the code.',
    mode: 'primary',
    native: true,
    prompt: 'Answer the question of the user. Read what you need, and change nothing.',
    rules: noChanges,
  },
  {
    name: 'debug',
    displayName: 'Debug',
    description: 'Finds the cause of a fault and repairs it.',
    mode: 'primary',
    native: true,
    prompt: 'Find the cause of the fault before you change anything: reproduce it, narrow it down, then repair it.',
    rules: [deny('plan_exit')],
  },
  {
    name: 'general',
    displayName: 'General',
    description: 'Works on one part of a larger task and reports what it found.',
    mode: 'subagent',
    native: true,
    prompt:
      'Work on the task that you are given, on your own. Your last message is your report: put all results in it.',
    rules: [deny('plan_exit')],
  },
];

/**
 * Maps a name that configurations and callers may use to the name the agent has here: an entry for
 * `build` changes `code`.
 */
const OTHER_NAMES = new Map([['build', 'code']]);

/**
 * An entry as it is written in the configuration: the model is still one text, and `permission`
 * has not become rules yet.
 */
type ConfiguredAgent = Partial<Omit<AgentDefinition, 'rules' | 'model'>> & {
  model?: string;
  permission?: Parameters<typeof rulesOfConfig>[0];
  disable?: boolean;
};

/** The agents of a configuration: its own, and the built-in ones with what it changes in them. */
export function listAgents({ merged }: LoadedConfig): AgentDefinition[] {
  const configured = (merged.agent ?? {}) as Record<string, ConfiguredAgent>;
  // A Map keeps its order, so a changed built-in agent stays in its place and new ones follow. It
  // also finds nothing by accident under a name such as `constructor`.
  const agents = new Map(BUILT_IN.map((agent) => [agent.name, agent]));
  for (const [name, { permission, disable, model, ...fields }] of Object.entries(configured)) {
    const known = agents.get(OTHER_NAMES.get(name) ?? name);
    // A name that is not known yet begins as a subagent without a prompt, and may not call
    // plan_exit.
    const base = known ?? { name, mode: 'subagent' as const, prompt: '', rules: [deny('plan_exit')] };
    // The name is set again after the fields, because an entry may carry a `name` that differs
    // from its key.
    agents.set(base.name, {
      ...base,
      ...fields,
      name: base.name,
      ...(model && { model: splitModel(model) }),
      rules: [...base.rules, ...rulesOfConfig(permission)],
    });
    if (disable) agents.delete(base.name);
  }
  return [...agents.values()];
}

/**
 * The name is translated as in the configuration, and an unknown one is answered with status 400.
 */
export function findAgent(config: LoadedConfig, name = 'code'): AgentDefinition {
  const agents = listAgents(config);
  const agent = agents.find((candidate) => candidate.name === (OTHER_NAMES.get(name) ?? name));
  if (!agent) throw new HttpError(400, 'AgentNotFoundError', `There is no agent called ${name}.`);
  return agent;
}

/** `vorn/vorn-auto/free` is the model `vorn-auto/free` of the provider `vorn`. */
export function splitModel(text: string): { providerID: string; modelID: string } {
  const end = text.indexOf('/');
  return { providerID: text.slice(0, end), modelID: text.slice(end + 1) };
}
