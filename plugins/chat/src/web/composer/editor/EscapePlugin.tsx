import { useLexicalComposerContext } from '@lexical/react/LexicalComposerContext';
import { isRestOfPress } from '@vorn/ui';
import { COMMAND_PRIORITY_CRITICAL, KEY_ESCAPE_COMMAND } from 'lexical';
import { useEffect } from 'react';

/** Escape ends the agent's turn. One that is held, or pressed twice, to close a menu does no more than that. */
export function EscapePlugin() {
  const [editor] = useLexicalComposerContext();
  useEffect(() => editor.registerCommand(KEY_ESCAPE_COMMAND, isRestOfPress, COMMAND_PRIORITY_CRITICAL), [editor]);
  return null;
}
