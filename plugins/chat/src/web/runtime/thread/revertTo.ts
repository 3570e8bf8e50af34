import { toast } from '@vorn/ui';
import type { AgentSessionController } from '../controller/AgentSessionController';

function namesOf(files: readonly string[]): string {
  const names = files.map((file) => file.slice(file.lastIndexOf('/') + 1));
  return names.length > 3 ? `${names.slice(0, 3).join(', ')} and ${names.length - 3} more` : names.join(', ');
}

/** Takes a chat back to a message, and names the files that stayed as they are. */
export async function revertTo(
  controller: Pick<AgentSessionController, 'revert' | 'getState'>,
  messageId: string,
): Promise<void> {
  await controller.revert(messageId);
  const { kept = [], uncopied = [] } = controller.getState().session?.revert ?? {};
  if (kept.length > 0) {
    toast.info(kept.length === 1 ? 'A file keeps your own changes' : `${kept.length} files keep your own changes`, {
      description: `You also edited ${namesOf(kept)}, so not everything there was taken back.`,
    });
  }
  if (uncopied.length > 0) {
    toast.warning(
      uncopied.length === 1 ? 'A file was not taken back' : `${uncopied.length} files were not taken back`,
      {
        description: `No copies are made of files that git ignores, that lie outside the repository or that are over 100 MB: ${namesOf(uncopied)}`,
      },
    );
  }
}
