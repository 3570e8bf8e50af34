import { useAui, useAuiState } from '@assistant-ui/react';
import { Spinner } from '@vorn/ui';
import { FileText, X } from 'lucide-react';
import { TooltipIconButton } from './TooltipIconButton';

function AttachmentIcon({ image, isBeingRead }: { image: string | undefined; isBeingRead: boolean }) {
  if (isBeingRead) return <Spinner />;
  if (image) return <img src={image} alt="" className="size-5 rounded-xs object-cover" />;
  return <FileText className="text-muted-foreground" />;
}

/** The files that go along with the next prompt. */
export function ComposerAttachments() {
  const aui = useAui();
  const attachments = useAuiState(({ composer }) => composer.attachments);
  if (attachments.length === 0) return null;
  return (
    <ul data-qa-id="vorn-composer-attachments" className="flex flex-wrap gap-1.5 px-2 pt-2">
      {attachments.map(({ id, name, content, status }) => {
        const image = content?.find((part) => part.type === 'image')?.image;
        return (
          <li
            key={id}
            className="flex h-8 max-w-56 items-center gap-2 rounded-md border border-border-subtle bg-background pr-1 pl-1.5 text-xs"
          >
            <AttachmentIcon image={image} isBeingRead={status.type === 'running'} />
            <span className="truncate" title={name}>
              {name}
            </span>
            <TooltipIconButton
              tooltip="Remove attachment"
              aria-label={`Remove ${name}`}
              className="size-5 text-muted-foreground"
              onClick={() => void aui.composer().attachment({ id }).remove()}
            >
              <X className="size-3" />
            </TooltipIconButton>
          </li>
        );
      })}
    </ul>
  );
}
