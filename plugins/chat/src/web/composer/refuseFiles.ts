import type { Attachment } from '@assistant-ui/react';
import { toast } from '@vorn/ui';

/** Of files, with one prompt. The agent server takes requests of 256 MiB, in which they need a third more room. */
const MOST_MEGABYTES = 200;

/** Whether the agent would refuse the files of a prompt, as they are too large together. The person is told what helps. */
export function refuseFiles(attachments: readonly Attachment[]): boolean {
  const bytes = attachments.reduce((sum, { file }) => sum + (file?.size ?? 0), 0);
  const megabytes = Math.ceil(bytes / 1_000_000);
  if (megabytes <= MOST_MEGABYTES) return false;
  toast.error('These files are too large for one message', {
    description: `They have ${megabytes} MB, and a message can take ${MOST_MEGABYTES} MB. Remove some, and send them with the next one.`,
  });
  return true;
}
