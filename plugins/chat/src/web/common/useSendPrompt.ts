import { useAui } from '@assistant-ui/react';
import { useCallback, useRef } from 'react';
import { flushSync } from 'react-dom';
import { useOptionalChatAgentSelection } from '../selection/agentSelection';

/**
 * Sends a prompt from anywhere in the views of a chat, past what is written in its composer. It goes the way of all
 * prompts: while the agent works it waits. With an agent it goes to that one, and so do those after it.
 */
export function useSendPrompt(): (text: string, options?: { agent?: string }) => void {
  const aui = useAui();
  const selection = useOptionalChatAgentSelection();
  const agents = useRef(selection);
  agents.current = selection;
  return useCallback(
    (text, { agent } = {}) => {
      // A prompt takes the agent that the pane has reported, which it does when it is drawn.
      if (agent !== undefined) flushSync(() => agents.current?.setAgent(agent));
      aui.thread().append({ role: 'user', content: [{ type: 'text', text }] });
    },
    [aui],
  );
}
