import { useLexicalComposerContext } from '@lexical/react/LexicalComposerContext';
import { COMMAND_PRIORITY_CRITICAL, KEY_ESCAPE_COMMAND } from 'lexical';
import { useEffect } from 'react';

/** An Escape this soon after another one is what is left of a double press. */
const DOUBLE_PRESS_MS = 400;

/** Escape ends the agent's turn. One that is held, or pressed twice, to close a menu does no more than that. */
export function EscapePlugin() {
  const [editor] = useLexicalComposerContext();
  useEffect(() => {
    let pressedAt = -Infinity;
    let isRest = false;
    const onKeyDown = ({ key, repeat, timeStamp }: KeyboardEvent) => {
      if (key !== 'Escape') return;
      isRest = repeat || timeStamp - pressedAt < DOUBLE_PRESS_MS;
      // Who goes on pressing wants the agent to stop.
      if (!isRest) pressedAt = timeStamp;
    };
    // Also where a menu has the keyboard.
    window.addEventListener('keydown', onKeyDown, true);
    const unregister = editor.registerCommand(KEY_ESCAPE_COMMAND, () => isRest, COMMAND_PRIORITY_CRITICAL);
    return () => {
      window.removeEventListener('keydown', onKeyDown, true);
      unregister();
    };
  }, [editor]);
  return null;
}
