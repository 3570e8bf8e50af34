import { useAui } from '@assistant-ui/react';
import { messageOf } from '@vorn/kernel';
import { useContributions, useKernel } from '@vorn/kernel/react';
import { clientSlashCommandPoint } from '@vorn/plugin-chat/contracts';
import { toast } from '@vorn/ui';
import { useRef } from 'react';
import { useComposerContext } from '../../common/composerContext';
import { useOpenTriggers } from '../triggers/openTriggers';
import { refuseFiles } from '../refuseFiles';
import { resolveSlashCommand, type SlashCommandItem } from './commandList';
import { isSlashWord, parseSlashCommand } from '../../runtime/queue/slashCommands';

/** Runs a command of the program, which finds in its input where it was typed. */
export function useRunClientSlashCommand(): (key: string, options?: { clearAttachments?: boolean }) => void {
  const aui = useAui();
  const { commands } = useKernel();
  const contributions = useContributions(clientSlashCommandPoint);
  const context = useComposerContext();
  return (key, { clearAttachments = false } = {}) => {
    const contribution = contributions.find((candidate) => candidate.key === key);
    if (!contribution) return;
    const { command, name } = contribution.metadata;
    const composer = aui.composer();
    composer.setText('');
    // Should a file stay attached, the person sees it there.
    if (clearAttachments) void composer.clearAttachments().catch(() => {});
    commands.execute(command, context).catch((error: unknown) => {
      console.error(`[vorn.chat] /${name} failed`, error);
      toast.error(`/${name} failed`, { description: messageOf(error, '') || null });
    });
  };
}

/**
 * What happens before a composer sends. Answers true when there is nothing left to send: the words were a command of the
 * program, or the agent cannot take the files.
 */
export function useCommandSubmit(items: readonly SlashCommandItem[]): (how: { fromEnter: boolean }) => boolean {
  const aui = useAui();
  const triggers = useOpenTriggers();
  const runClientCommand = useRunClientSlashCommand();
  const latest = useRef({ items, runClientCommand });
  latest.current = { items, runClientCommand };
  return ({ fromEnter }) => {
    const { text, attachments } = aui.composer().getState();
    const command = parseSlashCommand(text);
    const item = command && resolveSlashCommand(command.name, latest.current.items);
    if (!item) return !(fromEnter && triggers.isOffering) && refuseFiles(attachments);
    // The key chooses from the open list.
    if (fromEnter && triggers.isOffering && isSlashWord(text)) return false;
    if (item.clientKey !== undefined) {
      latest.current.runClientCommand(item.clientKey, { clearAttachments: true });
      return true;
    }
    if (attachments.length === 0) return false;
    toast.error(`/${item.id} takes no files`, { description: 'Remove the files, or write without the command.' });
    return true;
  };
}
