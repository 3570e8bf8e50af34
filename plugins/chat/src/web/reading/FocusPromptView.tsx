/*
 * Splits the prompt's copy text at runs of two or more newlines and draws a paragraph for each
 * piece that is not blank, or nothing if none is left. Single newlines stay in the text and show
 * through whitespace-pre-wrap.
 */
import { useAuiState } from '@assistant-ui/react';
import { messageCopyText } from '../runtime/messages/messageContent';
import './focusPrompt.css';

/** A prompt as it reads: no box, only a line at its edge. */
export function FocusPromptView() {
  const messageId = useAuiState(({ message }) => message.id);
  const text = useAuiState(({ message }) => messageCopyText(message));
  const paragraphs = text
    .trim()
    .split(/\n{2,}/)
    .filter((paragraph) => paragraph.trim() !== '');
  if (paragraphs.length === 0) return null;
  return (
    <div data-qa-id="chat-focus-prompt" data-role="user" data-message-id={messageId}>
      <div className="focus-prompt aui-md">
        {paragraphs.map((paragraph, index) => (
          <p key={index} className="wrap-break-word whitespace-pre-wrap">
            {paragraph}
          </p>
        ))}
      </div>
    </div>
  );
}
