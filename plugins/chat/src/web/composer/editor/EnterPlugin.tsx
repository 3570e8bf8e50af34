import { useAui, useAuiEvent } from '@assistant-ui/react';
import { useLexicalComposerContext } from '@lexical/react/LexicalComposerContext';
import {
  COMMAND_PRIORITY_CRITICAL,
  COMMAND_PRIORITY_LOW,
  INSERT_LINE_BREAK_COMMAND,
  KEY_ARROW_DOWN_COMMAND,
  KEY_ARROW_UP_COMMAND,
  KEY_ENTER_COMMAND,
  KEY_TAB_COMMAND,
  mergeRegister,
} from 'lexical';
import { useEffect, useRef } from 'react';
import { isSubmitKey, sendKeyMode, useSendChord } from '../sendKey';
import { useOpenTriggers } from '../triggers/openTriggers';

export interface EnterPluginProps {
  /** Hears the send key before an open popover does. Answers whether that was all. */
  onEnter?: (() => boolean) | undefined;
  /** What the send key does, when it does not send. */
  onSubmit?: (() => void) | undefined;
}

/** An Enter this soon after a prompt was sent, by key or by click, was not meant for the next one. */
const JUST_SENT_MS = 500;

/**
 * What Enter does, in this order: the first waiting prompt goes out, a command runs, an open popover chooses, the prompt
 * is sent, a line begins. A popover with nothing in it lets the keys pass.
 */
export function EnterPlugin({ onEnter, onSubmit }: EnterPluginProps) {
  const [editor] = useLexicalComposerContext();
  const aui = useAui();
  const triggers = useOpenTriggers();
  const mode = sendKeyMode(useSendChord());
  const latest = useRef({ onEnter, onSubmit });
  latest.current = { onEnter, onSubmit };
  const sentAt = useRef(-Infinity);
  useAuiEvent('composer.send', () => {
    sentAt.current = performance.now();
  });
  useEffect(() => {
    /** Sending the waiting prompt at once ends the running turn, so it must be meant. */
    const steerFirst = (event: KeyboardEvent): boolean => {
      const composer = aui.composer();
      const { isEmpty, queue } = composer.getState();
      const [first] = queue;
      if (!isEmpty || !first || latest.current.onSubmit) return false;
      const isMeant = event.timeStamp - sentAt.current > JUST_SENT_MS;
      if (isMeant) composer.queueItem({ id: first.id }).move({ lane: 'steer', insertAfter: null });
      return true;
    };
    const send = () => {
      const composer = aui.composer();
      if (latest.current.onSubmit) latest.current.onSubmit();
      else if (composer.getState().canSend) composer.send();
    };
    const beforePopover = (event: KeyboardEvent | null): boolean => {
      if (!event || event.shiftKey || event.isComposing) return false;
      const isSubmit = isSubmitKey(event, mode);
      // One that is still held has done what it was pressed for.
      if (isSubmit && (event.repeat || steerFirst(event) || latest.current.onEnter?.())) {
        event.preventDefault();
        return true;
      }
      if (!triggers.isEmpty) return false;
      event.preventDefault();
      if (isSubmit) send();
      else editor.dispatchCommand(INSERT_LINE_BREAK_COMMAND, false);
      return true;
    };
    const afterPopover = (event: KeyboardEvent | null): boolean => {
      if (!event || !isSubmitKey(event, mode)) return false;
      event.preventDefault();
      send();
      return true;
    };
    const passEmptyPopover = () => triggers.isEmpty;
    return mergeRegister(
      editor.registerCommand(KEY_ENTER_COMMAND, beforePopover, COMMAND_PRIORITY_CRITICAL),
      editor.registerCommand(KEY_ENTER_COMMAND, afterPopover, COMMAND_PRIORITY_LOW),
      ...[KEY_TAB_COMMAND, KEY_ARROW_UP_COMMAND, KEY_ARROW_DOWN_COMMAND].map((command) =>
        editor.registerCommand(command, passEmptyPopover, COMMAND_PRIORITY_CRITICAL),
      ),
    );
  }, [editor, aui, triggers, mode]);
  return null;
}
