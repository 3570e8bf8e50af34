/*
 * Offers up to two buttons for a program that was not found: one opens its installation page, the
 * other starts a chat with a ready prompt. Each is left out when what it needs is absent, so
 * nothing at all may be drawn.
 */
import { Button } from '@vorn/ui';
import { ExternalLink, MessageSquare } from 'lucide-react';
import { runtimeInstallHint } from '../../contracts';
import { useOpenExternal, useStartChat } from '../queries/windowHooks';
import { fixInChatPrompt } from './launchCommands';

interface MissingCommandActionsProps {
  command: string;
  /**
   * At 'default' the chat button also takes the default variant and stands out from the outlined
   * one. At 'xs' both are outlined.
   */
  size?: 'default' | 'xs';
  /** Called before the chat starts. */
  onFixInChat: () => void;
}

/** The ways to a missing program: its own page, and the agent's help. */
export function MissingCommandActions({ command, size = 'xs', onFixInChat }: MissingCommandActionsProps) {
  const openExternal = useOpenExternal();
  const startChat = useStartChat();
  // Undefined for a program without a hint, which leaves out the Installation button.
  const installUrl = runtimeInstallHint(command)?.installUrl;
  return (
    <>
      {installUrl && (
        <Button
          variant="outline"
          size={size}
          onClick={() => openExternal(installUrl)}
          data-qa-id="marketplace-missing-command-installation"
        >
          <ExternalLink data-icon="inline-start" />
          Installation
        </Button>
      )}
      {startChat && (
        <Button
          variant={size === 'default' ? 'default' : 'outline'}
          size={size}
          onClick={() => {
            // Comes first, so that a dialog around these buttons can close before the chat starts.
            onFixInChat();
            startChat(fixInChatPrompt(command));
          }}
          data-qa-id="marketplace-missing-command-fix-in-chat"
        >
          <MessageSquare data-icon="inline-start" />
          Fix in chat
        </Button>
      )}
    </>
  );
}
