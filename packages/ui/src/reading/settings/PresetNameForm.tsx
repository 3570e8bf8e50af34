/*
 * Shows a one-field form that checks a preset's name while it is typed and hands the accepted name
 * to onSave. It serves both new presets and renaming, where the field starts with the old name.
 * The form closes itself through onClose after a save, and stays open with a message when the save
 * rejects.
 */
import { type FormEvent, type KeyboardEvent, useState } from 'react';
import { Button } from '../../button/Button';
import { Input } from '../../forms/Input';
import { normalizePresetName, presetNameTaken, READING_PRESET_NAME_LENGTH, type ReadingPreset } from '../../themes';

interface PresetNameFormProps {
  presets: readonly ReadingPreset[];
  /** The preset that gets another name. */
  renamed?: ReadingPreset | undefined;
  label: string;
  /** Test ids of the field, its button and the message below. */
  qaIds: { form?: string; field: string; save: string; error?: string };
  /** Rejects when the name could not be kept. */
  onSave: (name: string) => Promise<unknown>;
  onClose: () => void;
}

/** Asks for a name that no other preset has. */
export function PresetNameForm({ presets, renamed, label, qaIds, onSave, onClose }: PresetNameFormProps) {
  const [draft, setDraft] = useState(renamed?.name ?? '');
  const [failure, setFailure] = useState<string>();
  const [isSaving, setSaving] = useState(false);
  // Undefined when the draft gives no usable name, which keeps Save disabled without showing a
  // message.
  const name = normalizePresetName(draft);
  // The id of the renamed preset goes along so that its own present name does not count as taken.
  const isTaken = presetNameTaken(presets, draft, renamed?.id);
  const error = isTaken ? 'A preset with this name already exists.' : failure;
  const canSave = name !== undefined && !isTaken && !isSaving;

  const save = async (event: FormEvent) => {
    event.preventDefault();
    if (!canSave) return;
    // An unchanged name has nothing to save, so the form closes without calling onSave.
    if (name === renamed?.name) return onClose();
    setSaving(true);
    setFailure(undefined);
    try {
      await onSave(name);
      onClose();
    } catch (reason) {
      // An Error with an empty message, or a rejection with something else, falls back to the
      // general sentence.
      setFailure((reason instanceof Error && reason.message) || 'Could not save reading preset.');
      // Reset after a failure alone: after a save, onClose takes the form away, and until then the
      // button must stay disabled.
      setSaving(false);
    }
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // Neither the menu around the field nor the popover hears what is written, or the Escape that ends it.
    event.stopPropagation();
    // While an input method is composing, Escape belongs to the composition and must not close the
    // form.
    if (event.key !== 'Escape' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    onClose();
  };

  return (
    <form data-qa-id={qaIds.form} className="flex w-full flex-col gap-1" onSubmit={(event) => void save(event)}>
      <div className="flex items-center gap-1.5">
        <Input
          autoFocus
          aria-label={label}
          placeholder="Preset name"
          maxLength={READING_PRESET_NAME_LENGTH}
          data-qa-id={qaIds.field}
          className="h-control-sm"
          aria-invalid={error !== undefined || undefined}
          value={draft}
          onChange={(event) => {
            setDraft(event.target.value);
            // The message of the last failed save no longer fits the new draft. The check for a
            // taken name needs no reset, as it is worked out anew on rendering.
            setFailure(undefined);
          }}
          onKeyDown={onKeyDown}
        />
        <Button type="submit" size="sm" variant="secondary" data-qa-id={qaIds.save} disabled={!canSave}>
          Save
        </Button>
      </div>
      {error !== undefined && (
        <p role="alert" data-qa-id={qaIds.error} className="text-xs text-destructive-text">
          {error}
        </p>
      )}
    </form>
  );
}
