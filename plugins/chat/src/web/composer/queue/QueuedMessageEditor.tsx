/*
 * Draws the field in which a queued prompt is changed, with buttons to save and to cancel. It
 * holds no text itself: each change goes to the caller and comes back as `draft`. Keys and buttons
 * lead to the same callbacks, and either way a save is held back while there is nothing to send.
 */
import { Button, Textarea } from '@vorn/ui';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { isSubmitKey, sendKeyMode, useSendChord } from '../sendKey';

interface QueuedMessageEditorProps {
  draft: string;
  /** There is something to send besides the words. */
  canSaveEmpty: boolean;
  onDraftChange: (text: string) => void;
  onSave: () => void;
  onCancel: () => void;
}

export function QueuedMessageEditor({
  draft,
  canSaveEmpty,
  onDraftChange,
  onSave,
  onCancel,
}: QueuedMessageEditorProps) {
  const field = useRef<HTMLTextAreaElement>(null);
  // Enter with a modifier always saves.
  const saveModes = [sendKeyMode(useSendChord()), 'ctrlEnter'] as const;
  // A draft of blanks alone counts as empty.
  const canSave = canSaveEmpty || draft.trim() !== '';

  useEffect(() => {
    const { current } = field;
    current?.focus();
    // Start and end are equal, so nothing is selected and the caret stands after the last
    // character. This runs once, on mount; later it would pull the caret away from where the
    // person types.
    current?.setSelectionRange(current.value.length, current.value.length);
  }, []);

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Escape') {
      event.preventDefault();
      // Keeps Escape from handlers further up, which could close or stop something else with the
      // same press.
      event.stopPropagation();
      onCancel();
    } else if (event.key === 'Enter' && saveModes.some((mode) => isSubmitKey(event.nativeEvent, mode))) {
      // Prevented even when the draft cannot be saved, as the key would otherwise put a line break
      // into it. An Enter that fits neither mode gets here not at all and makes a new line.
      event.preventDefault();
      if (canSave) onSave();
    }
  };

  return (
    <div className="grid gap-1.5 p-1.5">
      <Textarea
        ref={field}
        rows={1}
        value={draft}
        aria-label="Edit queued message"
        data-qa-id="vorn-composer-queue-edit-input"
        className="field-sizing-content max-h-24 min-h-8 resize-none overflow-y-auto py-1.5"
        onChange={(event) => onDraftChange(event.target.value)}
        onKeyDown={onKeyDown}
      />
      <div className="flex justify-end gap-1">
        <Button variant="ghost" size="xs" data-qa-id="vorn-composer-queue-edit-cancel" onClick={onCancel}>
          Cancel
        </Button>
        <Button size="xs" disabled={!canSave} data-qa-id="vorn-composer-queue-edit-save" onClick={onSave}>
          Save
        </Button>
      </div>
    </div>
  );
}
