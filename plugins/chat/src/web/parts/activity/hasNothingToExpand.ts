import {
  isFailedTerminalRun,
  isTaskError,
  parseTerminalResult,
  taskResultText,
  toolResultOutput,
} from '../tools/terminalResults';
import type { ActivityKind } from './kinds';
import { isCancelledStatus, isOpen, isToolCall, type Part } from './messageParts';

/** Whether a single call has nothing to show besides what its header says. */
export function hasNothingToExpand(kind: ActivityKind, part: Part | undefined): boolean {
  if (!isToolCall(part)) return false;
  const { result, isError, status } = part;
  if (kind === 'terminal') {
    if (isCancelledStatus(status)) return false;
    const { stdout, stderr, exitCode } = parseTerminalResult(result);
    return !isFailedTerminalRun({ status, exitCode, isError }) && !stdout && !stderr;
  }
  if (kind === 'subagent') {
    const output = toolResultOutput(result);
    const hasReport = status !== undefined && !isOpen(status) && taskResultText(output) !== '';
    return !isTaskError(output) && !hasReport;
  }
  return false;
}
