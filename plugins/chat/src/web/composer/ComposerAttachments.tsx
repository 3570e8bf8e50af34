/*
 * Shows the files of the composer as a row of tiles, each with a button that removes its file by
 * id. The list is read from the composer's state, so a removed file leaves the row when that state
 * changes.
 */
import { type Attachment, useAui, useAuiState } from '@assistant-ui/react';
import { X } from 'lucide-react';
import { memo } from 'react';
import { AttachmentTile } from '../parts/attachments/AttachmentTile';
import { onFirstClick } from '../common/onFirstClick';
import { TooltipIconButton } from '../common/TooltipIconButton';

/** Drawn again only when its own file changes: of forty photos each is read in its own time. */
const ComposerAttachment = memo(function ComposerAttachment({ attachment }: { attachment: Attachment }) {
  // Taken from the hook and not handed down by the list: a callback made anew with each draw of
  // the list would defeat the `memo`.
  const aui = useAui();
  return (
    <AttachmentTile isInGallery={false} {...{ attachment }}>
      <TooltipIconButton
        tooltip="Remove file"
        side="top"
        aria-label={`Remove ${attachment.name}`}
        className="aui-attachment-tile-remove absolute -top-1.5 -right-1.5 size-4.5 rounded-full bg-foreground text-background before:absolute before:-inset-1 hover:bg-foreground/80"
        onClick={onFirstClick(() => void aui.composer().attachment({ id: attachment.id }).remove())}
      >
        <X className="size-3" />
      </TooltipIconButton>
    </AttachmentTile>
  );
});

/** The files that go along with the next prompt. */
export function ComposerAttachments() {
  const attachments = useAuiState(({ composer }) => composer.attachments);
  // Without files there is no row at all, so its padding takes up no room.
  if (attachments.length === 0) return null;
  return (
    <div
      data-qa-id="vorn-composer-attachments"
      className="aui-composer-attachments flex gap-2 overflow-x-auto px-3 pt-3"
    >
      {attachments.map((attachment) => (
        <ComposerAttachment key={attachment.id} {...{ attachment }} />
      ))}
    </div>
  );
}
