/*
 * Turns the arguments of tool calls into short texts for labels: paths, edited text, commands,
 * questions, and names of skills and tasks. Nothing about the arguments is taken for granted, so
 * each reader checks the type of a value and falls back to an empty string, undefined or an empty
 * list. The readers for one call are wrapped by distinct, which applies them to many calls of a
 * message and drops repeats.
 */
import { type Arguments, argumentsOf, isToolCall, type Part } from './messageParts';
import type { ToolCallArtifact } from '../../runtime/messages/toolCalls';
import { activityKindOf } from './kinds';
import { asText, inOneLine, truncateText } from '../../../shared/text';
import { summarizeApplyPatch } from '../tools/applyPatch';

/**
 * The order is the precedence: when a call has both file_path and path, file_path wins unless its
 * text is empty.
 */
const TOOL_PATH_KEYS = ['file_path', 'filePath', 'path', 'file'];
const EDIT_OLD_KEYS = ['oldString', 'old_string', 'oldText', 'old_text'];
const EDIT_NEW_KEYS = ['newString', 'new_string', 'newText', 'new_text'];

/**
 * An empty string counts as found here, unlike in firstFilledText. An edit that deletes text has
 * an empty new text, and hasEditText must still be true for it.
 */
const firstText = (args: Arguments | undefined, keys: readonly string[]): string | undefined =>
  keys.map((key) => args?.[key]).find((value): value is string => typeof value === 'string');

const firstFilledText = (args: Arguments | undefined, keys: readonly string[]): string =>
  keys.map((key) => asText(args?.[key])).find((value) => value !== '') ?? '';

export const toolFilePath = (args: Arguments | undefined): string => firstFilledText(args, TOOL_PATH_KEYS);
/** Where a step was at work: its label has only the name of the file, or of the web site. */
export const toolPlace = (args: Arguments | undefined): string => toolFilePath(args) || asText(args?.url);
export const writeContent = (args: Arguments | undefined): string => firstFilledText(args, ['content', 'contents']);
export const editOldText = (args: Arguments | undefined): string => firstText(args, EDIT_OLD_KEYS) ?? '';
export const editNewText = (args: Arguments | undefined): string => firstText(args, EDIT_NEW_KEYS) ?? '';
export const hasEditText = (args: Arguments | undefined): boolean =>
  firstText(args, [...EDIT_OLD_KEYS, ...EDIT_NEW_KEYS]) !== undefined;

/**
 * The description wins; the command is used only where the description comes out empty.
 */
export const commandSummary = (args: Arguments | undefined): string =>
  truncateText(inOneLine(args?.description) || inOneLine(args?.command));

/** The summary tells what the agent says of the command, or only its beginning, and not where it ran. */
export function isCommandHidden(args: Arguments | undefined): boolean {
  // With the description "List files" and the command "ls" the two differ, so the result is true.
  // A command that the summary repeats in full counts as hidden only if a workdir is given.
  const command = asText(args?.command).trim();
  return command !== '' && (command !== commandSummary(args) || asText(args?.workdir) !== '');
}

function toolFilesOf(part: Part | undefined): string[] {
  const args = argumentsOf(part);
  if (!args || !isToolCall(part)) return [];
  // A patch names its files within its text and can touch several; other calls give one path at
  // most.
  if (part.toolName?.toLowerCase() === 'apply_patch') return summarizeApplyPatch(asText(args.patchText)).files;
  const path = toolFilePath(args);
  return path === '' ? [] : [path];
}

function questionSummary(args: Arguments | undefined): string | undefined {
  if (!args) return undefined;
  const summaryOf = (question: Arguments | undefined) => {
    const text = asText(question?.question) || asText(question?.header);
    return text === '' ? undefined : truncateText(text, 72);
  };
  // Anything but a list counts as no questions, and the later fallbacks take over.
  const questions = Array.isArray(args.questions) ? (args.questions as Arguments[]) : [];
  const several = questions.length > 1 ? `${questions.length} questions` : undefined;
  const prompt = truncateText(asText(args.prompt), 48) || undefined;
  // The first question speaks for all. Only if it has no text does the count follow, such as "2
  // questions", then a question or header directly in the arguments, and the prompt last.
  return summaryOf(questions[0]) ?? several ?? summaryOf(args) ?? prompt;
}

/** What a question of the agent asks, in a few words. */
export const askingSummaryOf = (part: Part | undefined): string | undefined =>
  isToolCall(part) && activityKindOf(part.toolName) === 'asking' ? questionSummary(argumentsOf(part)) : undefined;

interface AskedQuestion {
  question: string;
  /** Empty where the person gave none. */
  answer: string;
}

/** What a call asked the person, with their whole answers. */
export function askedQuestionsOf(part: Part | undefined): AskedQuestion[] {
  const { answers = [] } = ((isToolCall(part) && part.artifact) || {}) as ToolCallArtifact;
  const args = argumentsOf(part);
  // Without a list the arguments themselves are taken as the one question. A call without
  // arguments thus still gives one entry, with empty texts.
  const questions = (Array.isArray(args?.questions) ? args.questions : [args]) as (Arguments | undefined)[];
  // Answers belong to questions by position, and several answers to one question are joined: ["A",
  // "B"] becomes "A, B".
  return questions.map((question, index) => ({
    question: asText(question?.question) || asText(question?.header),
    answer: answers[index]?.join(', ') ?? '',
  }));
}

function skillNameOf(part: Part | undefined): string | undefined {
  if (!isToolCall(part) || activityKindOf(part.toolName) !== 'skill') return undefined;
  // The empty string becomes undefined so that distinct leaves the call out.
  return truncateText(asText(argumentsOf(part)?.name), 48) || undefined;
}

function taskSummaryOf(part: Part | undefined): string | undefined {
  if (!isToolCall(part) || activityKindOf(part.toolName) !== 'subagent') return undefined;
  const args = argumentsOf(part);
  const type = truncateText(asText(args?.subagent_type).trim(), 48);
  // The description comes first, and the type of the subagent only stands in for it.
  return truncateText(inOneLine(args?.description), 72) || type || undefined;
}

/**
 * Makes a reader of one call into a reader of many. Undefined adds nothing, lists are flattened,
 * and the Set keeps the order of first appearance: files a, b, a give [a, b]. Repeats are compared
 * after shortening.
 */
const distinct =
  (read: (part: Part | undefined) => readonly string[] | string | undefined) =>
  (parts: readonly Part[], indices: readonly number[]): string[] => [
    ...new Set(indices.flatMap((index) => read(parts[index]) ?? [])),
  ];

export const distinctToolFiles = distinct(toolFilesOf);
export const distinctSkillNames = distinct(skillNameOf);
export const distinctTaskSummaries = distinct(taskSummaryOf);

interface Verbs {
  live: string;
  done: string;
  object: string;
}

/** How to tell what a call of the background-process tool does. */
export function backgroundProcessVerbs(args: Arguments | undefined): Verbs {
  // Used by start, monitor and the default case; the other actions name the process by its id, or
  // speak of processes in general.
  const summary = commandSummary(args) || 'background process';
  const id = truncateText(asText(args?.id).trim(), 40);
  const named = id === '' ? 'background process' : `background process ${id}`;
  const verbs = (live: string, done: string, object: string): Verbs => ({ live, done, object });
  // Case and outer spaces do not matter: " Stop " is read as "stop". A missing or unknown action
  // ends in the default.
  switch (asText(args?.action).trim().toLowerCase()) {
    case 'start':
      return verbs('Starting', 'Started', summary);
    case 'monitor':
      return verbs('Monitoring', 'Monitored', summary);
    case 'list':
      return verbs('Listing', 'Listed', 'background processes');
    case 'status':
      return verbs('Checking', 'Checked', named);
    case 'logs':
      return verbs('Reading', 'Read', id === '' ? 'background process logs' : `logs for ${id}`);
    case 'stop':
      return verbs('Stopping', 'Stopped', named);
    case 'restart':
      return verbs('Restarting', 'Restarted', named);
    default:
      return verbs('Running', 'Ran', summary);
  }
}
