import { isHtmlRenderTool, parseHtmlRenderInput } from '@vorn/plugin-chat/contracts';
import { isMcpAppCall } from '../mcp-app/mcpApps';
import { signInMarkerOf } from '../sign-in/signInMarker';
import { isStandaloneTool } from '../tools/toolTraits';
import { isTaskTool, isTodoTool } from './kinds';
import { isBlank, isToolCall, type Part, planRoleOf } from './messageParts';

/** Marks of the agent server that nobody needs to see. */
const HIDDEN_DATA = new Set([
  'vazureza-step-start',
  'vazureza-step-finish',
  'vazureza-patch',
  'vazureza-subtask',
  'vazureza-snapshot-progress',
]);

export const isHiddenDataPart = (name: string): boolean => HIDDEN_DATA.has(name);

export const isTaskCall = (part: Part): boolean => isToolCall(part) && isTaskTool(part.toolName);

const isTodoCall = (part: Part) => isToolCall(part) && isTodoTool(part.toolName);

export const isHiddenPart = (part: Part): boolean =>
  (part.type === 'data' && isHiddenDataPart(part.name)) || isTodoCall(part) || planRoleOf(part) === 'hidden';

export const isActivityPart = (part: Part): boolean => part.type === 'reasoning' || isToolCall(part);

/** Nothing that a reader would see between two parts. */
export const isSkippablePart = (part: Part): boolean =>
  isHiddenPart(part) || ((part.type === 'text' || part.type === 'reasoning') && isBlank(part.text));

/** Whether words come next to a group. Blank ones part it from what is seen behind them, if anything is. */
export function beginsWithText(parts: readonly Part[], start = 0): boolean {
  const first = parts.findIndex(({ type }, index) => index >= start && type !== 'data');
  return parts[first]?.type === 'text' && parts.some((part, index) => index >= first && !isSkippablePart(part));
}

/** A picture or a page that stands in the reply. */
export const isInlineMedia = (part: Part): boolean =>
  part.type === 'image' || (isToolCall(part) && isHtmlRenderTool(part.toolName));

export const isCompleteHtmlPage = (part: Part): boolean =>
  isToolCall(part) &&
  isHtmlRenderTool(part.toolName) &&
  part.status?.type === 'complete' &&
  parseHtmlRenderInput(part.args) !== undefined;

/** A call that is shown as a block of its own. */
export const isStandaloneToolCall = (part: Part): boolean =>
  isToolCall(part) &&
  (isTodoCall(part) ||
    planRoleOf(part) !== undefined ||
    signInMarkerOf(part) !== undefined ||
    isMcpAppCall(part) ||
    isStandaloneTool(part));

/** Work that a finished turn folds away. */
export const isVisibleWork = (part: Part): boolean =>
  part.type === 'reasoning'
    ? !isBlank(part.text)
    : isToolCall(part) && !isInlineMedia(part) && !isStandaloneToolCall(part);
