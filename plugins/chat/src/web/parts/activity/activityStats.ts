/*
 * Boils a run of calls down to the few facts that its label needs, and picks the wording for a run
 * that has ended. A run is given as indices into the whole list of parts, so a filtered run still
 * points at the right calls. activityStats joins the counts that all kinds share with the details
 * of one kind, and a detail that is not unique is left out, which makes the label fall back to a
 * count. pastLabel first sets aside the calls that did nothing and then has the rest counted.
 */
import type { ActivityKind } from './kinds';
import { mcpServerOfKind } from './kinds';
import { isStoppedCall, isUndoneCall } from './failedCalls';
import { activityLabelsOf, toolDisplayLabel } from './labels';
import { argumentsOf, isToolCall, type Part } from './messageParts';
import { inOneLine, pathBasename, truncateText } from '../../../shared/text';
import {
  askedQuestionsOf,
  askingSummaryOf,
  backgroundProcessVerbs,
  commandSummary,
  distinctSkillNames,
  distinctTaskSummaries,
  distinctToolFiles,
} from './toolArguments';

/** What the words about a run of calls are made of. */
export interface ActivityStats {
  /**
   * Calls, not files: two edits of one file give a count of 2 and files of 1.
   */
  count: number;
  /** How many distinct files; `file` is the name of the only one. */
  files: number;
  file?: string;
  question?: string;
  /** Of the only question. */
  answer?: string;
  commandSummary?: string;
  /**
   * Set together with the done label, for a single background_process call, and preferred to the
   * command summary by the labels.
   */
  terminalLiveLabel?: string;
  terminalDoneLabel?: string;
  skill?: string;
  task?: string;
  tool?: string;
}

/**
 * Undefined for an empty list as well as for several values, so no label names one of many.
 */
const only = <Value>(values: readonly Value[]): Value | undefined => (values.length === 1 ? values[0] : undefined);

function terminalStats(call: Part | undefined): Partial<ActivityStats> {
  const args = argumentsOf(call);
  if (isToolCall(call) && call.toolName.toLowerCase() === 'background_process') {
    const { live, done, object } = backgroundProcessVerbs(args);
    return { terminalLiveLabel: `${live} ${object}`, terminalDoneLabel: `${done} ${object}` };
  }
  // A blank summary is left out, so that the label says "1 command" instead of ending in nothing.
  const summary = commandSummary(args);
  return summary === '' ? {} : { commandSummary: summary };
}

function statsOfKind(parts: readonly Part[], kind: ActivityKind, indices: readonly number[]): Partial<ActivityStats> {
  // Details of one call are taken only from a run of one. Skills and tasks go by distinct values
  // instead, so two calls for the same skill still give its name.
  const single = only(indices);
  const call = single === undefined ? undefined : parts[single];
  if (kind === 'asking') {
    // The question is the first that any call of the run yields, but the answer needs a single
    // call with a single question, or it could stand beside the wrong one.
    const question = indices.map((index) => askingSummaryOf(parts[index])).find((summary) => summary !== undefined);
    const answer = truncateText(inOneLine(only(askedQuestionsOf(call))?.answer), 48);
    return { ...(question !== undefined && { question }), ...(answer !== '' && { answer }) };
  }
  if (kind === 'terminal') return call ? terminalStats(call) : {};
  if (kind === 'skill') {
    const skill = only(distinctSkillNames(parts, indices));
    return skill === undefined ? {} : { skill };
  }
  if (kind === 'subagent') {
    const task = only(distinctTaskSummaries(parts, indices));
    return task === undefined ? {} : { task };
  }
  return mcpServerOfKind(kind) !== undefined && isToolCall(call) ? { tool: toolDisplayLabel(call.toolName) } : {};
}

export function activityStats(
  parts: readonly Part[],
  { kind, indices }: { kind: ActivityKind; indices: readonly number[] },
): ActivityStats {
  const files = distinctToolFiles(parts, indices);
  const file = only(files);
  return {
    count: indices.length,
    files: files.length,
    ...(file !== undefined && { file: pathBasename(file) }),
    ...statsOfKind(parts, kind, indices),
  };
}

/** Their words say that something was done; those of all others only what was tried. */
const DEEDS: readonly ActivityKind[] = ['editing', 'writing', 'reading', 'terminal', 'skill'];

/** What the calls did. What did not come about is not told as done. */
export function pastLabel(
  parts: readonly Part[],
  { kind, indices }: { kind: ActivityKind; indices: readonly number[] },
): string {
  const { liveLabel, doneLabel } = activityLabelsOf(kind);
  // These kinds are counted with their failures: a failed webfetch still reads "1 web request".
  if (!DEEDS.includes(kind)) return doneLabel(activityStats(parts, { kind, indices }));
  const done = indices.filter((index) => !isUndoneCall(parts[index]));
  // Asked apart from the done calls, because a stopped command counts as done. A lone stopped bash
  // is thus told as cancelled, not as run.
  const isStopped = indices.every((index) => isStoppedCall(parts[index]));
  if (isStopped || done.length === 0) {
    return `${isStopped ? 'Cancelled' : 'Failed'}: ${liveLabel(activityStats(parts, { kind, indices }))}`;
  }
  // With a failed edit of a and a good edit of b this counts one call and one file, and the label
  // becomes "Edited 1 file".
  const stats = activityStats(parts, { kind, indices: done });
  const { count, files } = stats;
  // The only name beside the mark of a failure would be taken for what failed.
  return doneLabel(done.length < indices.length ? { count, files } : stats);
}
