import type { DomainObjectHandle } from '@vorn/kernel';
import type { promptQueuesObject, QueuedPrompt } from '@vorn/plugin-chat/contracts';

/** Letters of a file that go to the main process at once: with more the window would miss frames. */
const PIECE = 1_000_000;

/** Brings large files to the main process, piece by piece. In the prompt their names are left in place of them. */
export async function bringFiles(
  prompt: QueuedPrompt,
  queues: DomainObjectHandle<typeof promptQueuesObject> | undefined,
): Promise<QueuedPrompt> {
  const attachmentParts = [...prompt.attachmentParts];
  for (const [index, part] of attachmentParts.entries()) {
    if (part.type !== 'file' || part.url.length <= PIECE || !queues) continue;
    const fileId = crypto.randomUUID();
    for (let start = 0; start < part.url.length; start += PIECE) {
      await queues.methods.bringFile({ fileId, piece: part.url.slice(start, start + PIECE) });
    }
    attachmentParts[index] = { ...part, url: `brought:${fileId}` };
  }
  return { ...prompt, attachmentParts };
}
