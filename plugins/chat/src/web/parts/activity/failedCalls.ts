import { isFailedTerminalRun, parseTerminalResult } from '../tools/terminalResults';
import { activityKindOf } from './kinds';
import { callStatusOf, isCancelledStatus, isToolCall, type Part } from './messageParts';

/** Whether the call did not do what it was to do. What the person stopped has not failed. */
export function isFailedCall(part: Part | undefined): boolean {
  if (!isToolCall(part)) return false;
  const status = callStatusOf(part);
  if (activityKindOf(part.toolName) !== 'terminal') return status.type === 'incomplete' && !isCancelledStatus(status);
  return isFailedTerminalRun({ status, exitCode: parseTerminalResult(part.result).exitCode, isError: part.isError });
}

export const isStoppedCall = (part: Part | undefined): boolean =>
  isToolCall(part) && isCancelledStatus(callStatusOf(part));

/** Whether the tool did nothing, such as for want of a permission. A command that ends with an error, or is stopped, did run. */
export const isUndoneCall = (part: Part | undefined): boolean =>
  isToolCall(part) && part.isError === true && !(isStoppedCall(part) && activityKindOf(part.toolName) === 'terminal');

export const hasFailedCall = (parts: readonly Part[], indices: readonly number[]): boolean =>
  indices.some((index) => isFailedCall(parts[index]));
