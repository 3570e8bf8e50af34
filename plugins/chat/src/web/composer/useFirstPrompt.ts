import { useAuiState } from '@assistant-ui/react';
import { useState } from 'react';
import { contentTextOf } from '../runtime/state/contentText';

/** What has been sent from a composer that begins a chat, until its page gives way to the chat. */
export function useFirstPrompt(): string {
  const text = useAuiState(({ thread }) => contentTextOf(thread.messages[0]?.content ?? []));
  const isBegun = useAuiState(({ threadListItem }) => threadListItem.status !== 'new');
  const [prompt, setPrompt] = useState(text);
  // The chat that has just come to be has no messages for a moment.
  if (text !== prompt && (text !== '' || !isBegun)) setPrompt(text);
  return prompt;
}
