import type { Attachment } from '@assistant-ui/react';
import { toast } from '@vorn/ui';
import type { PartWithFile } from '../runtime/attachments/largeFiles';

/** Of files, with one prompt. The agent server takes requests of 256 MiB, in which they need a third more room. */
const MOST_MEGABYTES = 200;

/** A large picture comes down to what models see of it before it is sent. */
function sentBytes({ type, file, content }: Attachment): number {
  const { file: copy } = (content?.[0] ?? {}) as PartWithFile;
  return (copy ?? (type === 'image' ? undefined : file))?.size ?? 0;
}

/** Whether the agent would refuse the files of a prompt, as they are too large together. The person is told what helps. */
export function refuseFiles(attachments: readonly Attachment[]): boolean {
  const bytes = attachments.reduce((sum, attachment) => sum + sentBytes(attachment), 0);
  const megabytes = Math.ceil(bytes / 1_000_000);
  if (megabytes <= MOST_MEGABYTES) return false;
  toast.error('These files are too large for one message', {
    description: `They have ${megabytes} MB, and a message can take ${MOST_MEGABYTES} MB. Remove some, and send them with the next one.`,
  });
  return true;
}
