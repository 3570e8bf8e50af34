import { type AgentSession, copiesOf } from '@vorn/agent-client';
import { kernelOsObject, type PluginSdk } from '@vorn/kernel';
import { type ChatFolder, metadataWorkspaceFolders } from '@vorn/plugin-core/contracts';
import { runAction } from '@vorn/plugin-shell/contracts';
import { toast } from '@vorn/ui';
import type { KeptPrompt } from '../../composer/service/SentPrompts';
import type { AgentSessionController } from '../controller/AgentSessionController';
import type { MessageContent } from '../queue/preparePrompt';

const baseOf = (path: string): string => path.slice(path.lastIndexOf('/') + 1);

function nameOf(file: string, folders: readonly ChatFolder[]): string {
  const folder = folders.length > 1 && folders.find(({ path }) => file.startsWith(`${path}/`));
  return folder ? `${baseOf(file)} in ${baseOf(folder.path)}` : baseOf(file);
}

function listFiles(session: AgentSession | null, files: readonly string[], count = files.length): string {
  const folders = metadataWorkspaceFolders(session?.metadata);
  const names = files.map((file) => nameOf(file, folders));
  return count > 3 ? `${names.slice(0, 3).join(', ')} and ${count - 3} more` : names.join(', ');
}

/** Says which copies go with a chat. */
export function describeCopies(session: AgentSession): string | undefined {
  const copies = copiesOf(session);
  if (!copies) return undefined;
  return `The copies that a revert kept of ${listFiles(session, copies.files, copies.count)} will be lost.`;
}

type Controller = Pick<AgentSessionController, 'revert' | 'getState'>;

/** By then a page that is being left has gone. */
const LEAVING_MS = 100;

/**
 * A page that is left breaks off its requests first, and the agent carries them out all the same. So this fails only where
 * the page stays: what is kept for the next one is still there then.
 */
export async function unlessLeft(request: Promise<void>): Promise<void> {
  try {
    await request;
  } catch (error) {
    await new Promise((resolve) => setTimeout(resolve, LEAVING_MS));
    throw error;
  }
}

/** Takes a chat back to a prompt, which then stands in its draft. Should the page go meanwhile, the next one puts it there. */
export async function takeBack(
  controller: Controller,
  prompt: MessageContent & { id: string },
  keepSent: (message: MessageContent) => Pick<KeptPrompt, 'giveBack' | 'drop'>,
  sdk: PluginSdk,
): Promise<void> {
  const words = keepSent(prompt);
  try {
    await revertTo(controller, prompt.id, sdk);
  } catch (error) {
    words.drop();
    throw error;
  }
  words.giveBack();
}

function tellNotBack(session: AgentSession | null): void {
  const { notBack = [] } = session ?? {};
  if (notBack.length === 0) return;
  toast.warning(
    notBack.length === 1 ? 'A file was not brought back' : `${notBack.length} files were not brought back`,
    {
      description: `Changed since the revert, so left as it is: ${listFiles(session, notBack)}`,
    },
  );
}

/** Brings back all that was taken back, and names the files that did not come along. */
export async function bringBack(controller: Pick<AgentSessionController, 'unrevert' | 'getState'>): Promise<void> {
  await unlessLeft(controller.unrevert());
  tellNotBack(controller.getState().session);
}

/** Takes a chat back to a message, and names the files that stayed as they are, or that perhaps should have. */
export async function revertTo(controller: Controller, messageId: string, sdk: PluginSdk): Promise<void> {
  await unlessLeft(controller.revert(messageId));
  const { session } = controller.getState();
  tellNotBack(session);
  const namesOf = (files: readonly string[], count?: number) => listFiles(session, files, count);
  const { kept = [], uncopied = [], unwritable = [], copies } = session?.revert ?? {};
  if (copies) {
    const { folder: path, files, count } = copies;
    const show = (event: Pick<Event, 'preventDefault'>) => {
      // The notice stays: what the person wrote is nowhere else.
      event.preventDefault();
      void runAction(sdk, 'Could not show the copies', () =>
        sdk.domainObjects.get(kernelOsObject)?.methods.showItemInFolder({ path }),
      );
    };
    toast.info(count === 1 ? 'A copy of a file is kept' : `Copies of ${count} files are kept`, {
      // All copies of a chat lie side by side, so one notice is enough.
      id: `copies ${session?.id}`,
      duration: Infinity,
      description: `Changed while a command ran or files went back, perhaps by your hand: ${namesOf(files, count)}`,
      action: { label: 'Show', onClick: show },
    });
  }
  if (kept.length > 0) {
    toast.info(kept.length === 1 ? 'A file keeps other changes' : `${kept.length} files keep other changes`, {
      description: `You or others also edited ${namesOf(kept)}, so not everything there was taken back.`,
    });
  }
  const warn = (files: readonly string[], reason: string) => {
    if (files.length === 0) return;
    const title = files.length === 1 ? 'A file was not taken back' : `${files.length} files were not taken back`;
    toast.warning(title, { description: `${reason}: ${namesOf(files)}` });
  };
  warn(uncopied, "Changed again since the agent's edit, or over 100 MB");
  warn(unwritable, 'Open in a program or left half written by one, or without permission or room to write');
}
