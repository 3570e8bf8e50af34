import { toast } from '@vorn/ui';
import type { AgentSessionController } from '../controller/AgentSessionController';

/** Takes a chat back to a message, and names the files that stayed because the person had written in them, too. */
export async function revertTo(
  controller: Pick<AgentSessionController, 'revert' | 'getState'>,
  messageId: string,
): Promise<void> {
  await controller.revert(messageId);
  const names = (controller.getState().session?.revert?.kept ?? []).map((file) =>
    file.slice(file.lastIndexOf('/') + 1),
  );
  if (names.length === 0) return;
  const list = names.length > 3 ? `${names.slice(0, 3).join(', ')} and ${names.length - 3} more` : names.join(', ');
  toast.info(names.length === 1 ? 'A file keeps your own changes' : `${names.length} files keep your own changes`, {
    description: `You also edited ${list}, so not everything there was taken back.`,
  });
}
