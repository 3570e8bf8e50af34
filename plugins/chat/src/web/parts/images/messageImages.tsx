/*
 * Places pictures in a message of the agent: those of the reply itself, those a tool call answered
 * and those the turn saved. For the last two, the message's server parts go through the functions
 * of turnImages, which choose the pictures, and ChatImage draws each. A picture that is both
 * answered and saved appears only among the saved ones.
 */
import { type ImageMessagePart, useAuiState } from '@assistant-ui/react';
import { memo } from 'react';
import type { PartWithFile } from '../../runtime/attachments/largeFiles';
import { serverPartsOf, useServerMessageParts } from '../activity-view/useMessageWork';
import { baseNameOf } from './imageFiles';
import { ChatImage } from './ChatImage';
import { attachmentsOf, imagesSavedInTurn, toolImageAttachments } from './turnImages';

/** A picture that the agent put into its reply. */
export const AssistantImage = ({ image, filename, file }: ImageMessagePart & PartWithFile) => (
  <div data-qa-id="chat-assistant-image" className="my-3">
    <ChatImage source={{ url: image, file }} filename={filename} />
  </div>
);

/** The pictures that a call of the agent answered. Most have none, and need not be drawn anew with each step. */
export const ToolImages = memo(function ToolImages({ toolCallId }: { toolCallId: string }) {
  // The selector yields a boolean, so other changes to the message do not draw this again.
  const hasFiles = useAuiState(({ message }) => attachmentsOf(serverPartsOf(message), toolCallId) !== undefined);
  return hasFiles && <ImagesOfCall toolCallId={toolCallId} />;
});

/**
 * Stands apart because hooks cannot be called conditionally: only calls with attachments follow
 * all the server parts.
 */
function ImagesOfCall({ toolCallId }: { toolCallId: string }) {
  const images = toolImageAttachments(useServerMessageParts(), toolCallId);
  // Attachments may hold no picture at all, or only ones shown as saved.
  if (images.length === 0) return null;
  return (
    <div data-qa-id="chat-tool-images" className="my-3 flex flex-wrap gap-2">
      {images.map(({ url, filename, file }, index) => (
        <ChatImage key={`${index}:${url.slice(0, 64)}`} source={{ url, file }} filename={filename} size="sm" />
      ))}
    </div>
  );
}

/** The pictures that the turn left in the workspace. */
export function SavedTurnImages() {
  const { images, more } = imagesSavedInTurn(useServerMessageParts());
  if (images.length === 0) return null;
  // Pictures that cannot be had draw nothing, so the group can end up empty, and its class then
  // hides it along with its margin. Paths are unique here and serve as keys, so a new revision
  // updates the picture in place.
  return (
    <div
      role="group"
      aria-label="Images saved in this turn"
      data-qa-id="chat-saved-images"
      className="my-3 flex flex-wrap items-end gap-2 empty:hidden"
    >
      {images.map((image) => (
        <ChatImage key={image.path} source={image} alt={baseNameOf(image.path)} size="sm" hideWhenUnavailable />
      ))}
      {more > 0 && <span className="text-xs text-muted-foreground">+{more} more</span>}
    </div>
  );
}
