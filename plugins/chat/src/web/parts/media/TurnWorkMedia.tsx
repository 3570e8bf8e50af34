/*
 * Draws the media among the message parts at the given indices, in the order of those indices.
 * Images are drawn directly, tool calls by their tool: HTML render tools as a page, others through
 * ToolImages.
 */
import { useAuiState } from '@assistant-ui/react';
import { isHtmlRenderTool } from '@vorn/plugin-chat/contracts';
import { callStatusOf, isToolCall, type Part, type ToolCallPart } from '../activity/messageParts';
import { isCompleteHtmlPage } from '../activity/partClasses';
import { AssistantImage, ToolImages } from '../images/messageImages';
import { HtmlRenderPart } from '../pages/HtmlRenderPart';

const PagePart = ({ part }: { part: ToolCallPart }) => (
  <HtmlRenderPart toolCallId={part.toolCallId} args={part.args} status={callStatusOf(part)} result={part.result} />
);

function mediaOf(part: Part, index: number) {
  // An image is keyed by its place in the message, a tool call by its id.
  if (part.type === 'image') return <AssistantImage key={index} {...part} />;
  if (!isToolCall(part)) return null;
  if (!isHtmlRenderTool(part.toolName)) return <ToolImages key={part.toolCallId} toolCallId={part.toolCallId} />;
  // A page that is still being written is left out until its HTML is complete.
  return isCompleteHtmlPage(part) ? <PagePart key={part.toolCallId} part={part} /> : null;
}

/** The pictures and pages of a turn's work. They stay when the work is folded. */
export function TurnWorkMedia({ indices }: { indices: readonly number[] }) {
  const parts = useAuiState(({ message }) => message.parts);
  return indices.map((index) => {
    const part = parts[index];
    // An index may point past the parts that the message has now.
    return part ? mediaOf(part, index) : null;
  });
}
