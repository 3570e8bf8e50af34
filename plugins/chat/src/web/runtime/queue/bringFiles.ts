import type { DomainObjectHandle } from '@vorn/kernel';
import type { promptQueuesObject, QueuedPrompt } from '@vorn/plugin-chat/contracts';
import type { PartWithFile } from '../attachments/largeFiles';

/** Bytes that go to the main process at once: with more the window would miss frames. Three make four letters. */
const PIECE = 750_000;

/** The types are older than this. */
type Bytes = Uint8Array & { toBase64(): string };

/** Brings large files to the main process, piece by piece. In the prompt their names are left in place of them. */
export async function bringFiles(
  prompt: QueuedPrompt,
  queues: DomainObjectHandle<typeof promptQueuesObject> | undefined,
): Promise<QueuedPrompt> {
  const attachmentParts = [...prompt.attachmentParts];
  for (const [index, part] of attachmentParts.entries()) {
    const { file, ...rest } = part as typeof part & PartWithFile;
    if (rest.type !== 'file' || !file) continue;
    // Without its bytes the prompt would go out with a name that nobody else knows.
    if (!queues) throw new Error("The prompt couldn't be queued.");
    const fileId = crypto.randomUUID();
    await queues.methods.bringFile({ fileId, piece: `data:${rest.mime};base64,` });
    for (let start = 0; start < file.size; start += PIECE) {
      const bytes = new Uint8Array(await file.slice(start, start + PIECE).arrayBuffer()) as Bytes;
      await queues.methods.bringFile({ fileId, piece: bytes.toBase64() });
    }
    attachmentParts[index] = { ...rest, url: `brought:${fileId}` };
  }
  return { ...prompt, attachmentParts };
}
