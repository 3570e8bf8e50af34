/*
 * Decides from a call's state, its kind and its result whether opening it would show more than its
 * header does.
 */
import { fileChangesOf } from '../tools/fileChanges';
import { parseTerminalResult } from '../tools/terminalResults';
import { isFailedCall } from './failedCalls';
import type { ActivityKind } from './kinds';
import { argumentsOf, callStatusOf, isCancelledStatus, isOpen, isToolCall, type Part } from './messageParts';
import { isCommandHidden } from './toolArguments';

/** Whether a single call has nothing to show besides what its header says. */
export function hasNothingToExpand(kind: ActivityKind, part: Part | undefined, serverParts?: unknown): boolean {
  if (!isToolCall(part)) return false;
  const status = callStatusOf(part);
  // Comes before the look at the kind, so that a failed, stopped or still open call stays
  // expandable even where its kind has nothing to show.
  if (isFailedCall(part) || isCancelledStatus(status) || isOpen(status)) return false;
  switch (kind) {
    case 'terminal': {
      const { stdout, stderr } = parseTerminalResult(part.result);
      // Without output a hidden command is still worth opening.
      return !stdout && !stderr && !isCommandHidden(argumentsOf(part));
    }
    case 'editing':
    case 'writing':
      return fileChangesOf(part, serverParts).length === 0;
    case 'reading':
    case 'skill':
    case 'planning':
      // Returned without a look at the result, whatever the call brought back.
      return true;
    default:
      return false;
  }
}
