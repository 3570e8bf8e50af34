/*
 * Lists the attachments of the current message as tiles that open in the gallery, and renders
 * nothing when there are none.
 */
import { useAuiState } from '@assistant-ui/react';
import { AttachmentTile } from './AttachmentTile';

/** The files that went along with a prompt. */
export function MessageAttachments() {
  const attachments = useAuiState(({ message }) => message.attachments);
  if (!attachments?.length) return null;
  // One picture on its own gets the large tile; two pictures, or a single document, get the normal
  // size.
  const isLonePicture = attachments.length === 1 && attachments[0]?.type === 'image';
  return (
    <div className="aui-user-message-attachments-end col-span-full flex flex-wrap justify-end gap-2 pb-1.5">
      {attachments.map((attachment) => (
        <AttachmentTile key={attachment.id} isInGallery isLarge={isLonePicture} {...{ attachment }} />
      ))}
    </div>
  );
}
