import { createId } from '../../ids';
import type { ConversationEntry, TokenCounts, ToolCall } from '../model';
import type { AgentError } from '@vorn/agent-client';
import { SCENES } from './scenes';

export type ScriptedCall = Omit<ToolCall, 'callID'>;

/** What the scripted model does at once. */
export type ScriptStep = {
  thought?: string;
  text?: string;
  /** The `data:` address of a picture that follows the text. */
  picture?: string;
  calls?: ScriptedCall[];
  /** Milliseconds before anything is said. */
  wait?: number;
  /** Milliseconds between two words. */
  pace?: number;
  /** How often the endpoint is busy before it answers. */
  busy?: number;
  fail?: AgentError['data'];
  /** What the answer used. */
  tokens?: TokenCounts;
};

/**
 * The model's messages, each of one step or of several one after the other. A step may depend on what the tools answered,
 * and on the names of those that there are.
 */
export type Script = (
  | ScriptStep
  | ScriptStep[]
  | ((conversation: ConversationEntry[], tools: string[]) => ScriptStep)
)[];

const COMMANDS: Record<string, (argument: string) => ScriptStep> = {
  tool: (argument) => {
    const [, tool = '', input = ''] = /^(\S+)\s*(.*)$/s.exec(argument) ?? [];
    return { calls: [{ tool, input: parse(input) }] };
  },
  play: (argument) => {
    const [, tool = '', rest = ''] = /^(\S+)\s*(.*)$/s.exec(argument) ?? [];
    const { answer = 'Done.', ...input } = parse(rest);
    return { calls: [{ tool, input, answer: typeof answer === 'string' ? answer : JSON.stringify(answer) }] };
  },
  ask: (argument) => ({ calls: [{ tool: 'question', input: { questions: [questionOf(argument)] } }] }),
  task: (argument) => ({ calls: [{ tool: 'task', input: taskOf(argument) }] }),
  say: (argument) => {
    const { text, times = 1 } = parse(argument);
    return { text: String(text).repeat(Number(times)) };
  },
  think: (argument) => ({ thought: argument }),
  sleep: (argument) => ({ wait: Number(argument) }),
  pace: (argument) => ({ pace: Number(argument) }),
  busy: (argument) => ({ busy: Number(argument) || 1 }),
  tokens: (argument) => {
    const { text, ...counts } = parse(argument);
    const none = { input: Number(text) || 0, output: 0, reasoning: 0, cacheRead: 0, cacheWrite: 0 };
    return { tokens: { ...none, ...counts } };
  },
  fail: (argument) => ({ fail: { message: 'The model failed.', ...parse(argument) } }),
};

/** What the agent is told when its plan is to be carried out. */
export const CARRY_OUT = 'Implement the plan above.';

/** What every model is told when a conversation goes on from its summary. */
export const SUM_UP = `The conversation gets too long, so it goes on from a summary. Write that summary now: what the user wants
and has decided, what was done, with all files and commands that matter, what is open, and what comes next. Everything
that you leave out is lost.`;

/**
 * What the scripted model does for a prompt. Lines such as `!tool bash {"command":"ls"}` are carried out in their
 * order, a block without an empty line at once. A word such as `!editing` plays a scene. Undefined for plain words.
 */
export function scriptOf(prompt: string): Script | undefined {
  if (prompt.trim() === CARRY_OUT) return SCENES['plan-done'];
  const words = [...prompt.matchAll(/(?:^|\s)!([\w-]+)/g)].map(([, word]) => word!);
  const scene = words.filter((word) => Object.hasOwn(SCENES, word)).map((word) => SCENES[word])[0];
  if (scene) return scene;
  const blocks = prompt.split(/\n\s*\n/).map((block) => block.split('\n').flatMap(readLine));
  const steps = blocks.filter((block) => block.length > 0).map((block) => block.reduce(join));
  return steps.length > 0 ? messagesOf(steps) : undefined;
}

/** A message without calls ends the turn, so it takes in what comes after it. */
function messagesOf(steps: ScriptStep[]): ScriptStep[][] {
  const end = steps.findIndex(({ calls = [] }) => calls.length > 0) + 1;
  return end === 0 ? [steps] : [steps.slice(0, end), ...messagesOf(steps.slice(end))];
}

function readLine(line: string): ScriptStep[] {
  const [, name = '', argument = ''] = /^\s*!(\w+)\s*(.*)$/.exec(line) ?? [];
  const command = Object.hasOwn(COMMANDS, name) ? COMMANDS[name] : undefined;
  return command ? [command(argument.trim())] : [];
}

const join = (left: ScriptStep, right: ScriptStep): ScriptStep => ({
  ...left,
  ...right,
  calls: [...(left.calls ?? []), ...(right.calls ?? [])],
});

function parse(text: string): Record<string, unknown> {
  if (text === '') return {};
  try {
    const value = JSON.parse(text) as unknown;
    return typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : { text };
  } catch {
    return { text };
  }
}

/** `!ask Red or blue?` or `!ask {"question":"Which?","options":["Red","Blue"]}` */
function questionOf(argument: string): Record<string, unknown> {
  const { text, options = ['Yes', 'No'], ...question } = parse(argument) as { text?: string; options?: unknown[] };
  const labels = options.map((option) => (typeof option === 'string' ? { label: option } : option));
  return { question: text ?? 'Shall I go on?', header: 'Question', options: labels, ...question };
}

/** `!task Count the files` or `!task {"description":"Count","prompt":"!tool glob {\"pattern\":\"*\"}"}` */
function taskOf(argument: string): Record<string, unknown> {
  const { text = 'Look around', ...task } = parse(argument) as { text?: string };
  return { description: text, prompt: text, subagent_type: 'general', ...task };
}

export const withCallID = (call: ScriptedCall): ToolCall => ({ ...call, callID: createId('call') });
