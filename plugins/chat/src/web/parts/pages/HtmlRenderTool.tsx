import { parseHtmlRenderInput, type ToolCall } from '@vorn/plugin-chat/contracts';
import { useIsInsideTurnWork } from '../media/insideTurnWork';
import { HtmlRenderPart } from './HtmlRenderPart';

/** A call that shows a page. Once complete, the page stands below the work. */
export function HtmlRenderTool(call: ToolCall) {
  const isShownBelow = useIsInsideTurnWork() && call.status.type === 'complete' && parseHtmlRenderInput(call.args);
  return isShownBelow ? null : <HtmlRenderPart {...call} />;
}
