import { mergeClasses } from '@vorn/ui';
import { memo, type ReactNode } from 'react';
import { useChatInteractions } from '../../pending/ChatInteractionsProvider';
import { resolveToolCallStatus } from '../../pending/resolveToolCallStatus';
import { toolDisplayLabel } from '../activity/labels';
import {
  argumentsOf,
  callStatusOf,
  isCancelledStatus,
  type PartStatus,
  type ToolCallPart,
} from '../activity/messageParts';
import { asText, truncateText } from '../../../shared/text';
import { isFailedCall } from '../activity/failedCalls';
import { toolResultOutput } from './terminalResults';
import { ToolStatusIcon } from './ToolStatusIcon';

const SUMMARY_KEYS = ['file_path', 'path', 'pattern', 'command', 'query', 'glob', 'url', 'filePath', 'description'];

const LONGEST_DETAILS = 1000;

interface ToolCallRowProps {
  toolName: string;
  status: PartStatus;
  /** What was asked of the tool, for who points at the row. */
  details?: string;
  children?: ReactNode;
}

export function ToolCallRow({ toolName, status, details, children }: ToolCallRowProps) {
  return (
    <div
      data-qa-id="chat-tool-call"
      className="flex min-h-6.5 items-center gap-2 text-[calc(var(--text-sm)-1px)] text-muted-foreground"
    >
      <ToolStatusIcon status={status} />
      <span
        title={details}
        className={mergeClasses('min-w-0 truncate', isCancelledStatus(status) && 'text-muted-foreground line-through')}
      >
        <span className="font-medium">{toolDisplayLabel(toolName)}</span>
        {children}
      </span>
    </div>
  );
}

/** One line for a call that has no view of its own. */
export const ToolCallFallback = memo(function ToolCallFallback({ part }: { part: ToolCallPart }) {
  const { toolName, toolCallId } = part;
  const status = resolveToolCallStatus(callStatusOf(part), toolCallId, useChatInteractions());
  const args = argumentsOf(part);
  const summary = SUMMARY_KEYS.map((key) => asText(args?.[key])).find((text) => text !== '');
  // Of a tool from elsewhere the row alone does not tell what it did, or why it failed.
  const failure = isFailedCall(part) ? toolResultOutput(part.result) : '';
  const details = truncateText([failure, JSON.stringify(args, null, 1)].filter(Boolean).join('\n'), LONGEST_DETAILS);
  return (
    <ToolCallRow {...{ toolName, status, details }}>
      {summary && <span className="text-muted-foreground"> {truncateText(summary)}</span>}
    </ToolCallRow>
  );
});
