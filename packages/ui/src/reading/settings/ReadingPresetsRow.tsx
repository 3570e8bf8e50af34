/*
 * Draws the row for named presets: a menu to apply, rename or delete one, and buttons to save the
 * present settings as a preset or update the one in use. Data comes from useReadingPreferences,
 * while changes go through the methods in reading.preferences.presets. ReadingPresetsRow owns the
 * naming form and the delete question, and PresetsMenu owns the renaming inside the menu. The
 * surrounding popover is told through onAsk when the question begins and ends, so that it can stay
 * open meanwhile.
 */
import { Check, ChevronDown, Pencil, Trash } from 'lucide-react';
import { useState } from 'react';
import { Button } from '../../button/Button';
import { QuestionDialog } from '../../dialogs/QuestionDialog';
import { type DialogFrame, useDialog } from '../../dialogs/useDialog';
import { toast } from '../../display/Toaster';
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '../../menus/DropdownMenu';
import { activeReadingPreset, READING_PRESETS_LIMIT, readingDiffersFromPreset, type ReadingPreset } from '../../themes';
import { useFocusPortalContainer } from '../readingContext';
import type { ReadingService } from '../service';
import { reportUnsavedSetting, useReadingPreferences } from './useReadingPreferences';
import { PresetNameForm } from './PresetNameForm';

interface ReadingPresetsRowProps {
  reading: ReadingService;
  qaId: string;
  /** The person is asked whether a preset may go, or has answered. */
  onAsk: (isAsking: boolean) => void;
}

/** Named sets of reading settings: which one is in use, and what can be done with it. */
export function ReadingPresetsRow({ reading, qaId, onAsk }: ReadingPresetsRowProps) {
  const { settings, appMode, presets: state } = useReadingPreferences(reading);
  const methods = reading.preferences.presets;
  const [isNaming, setNaming] = useState(false);
  const removal = useDialog<ReadingPreset>();
  // Either can be undefined when nobody keeps presets, and then the row is left out. The hooks
  // stand above this return because React needs them called in the same order on each render.
  if (!state || !methods) return null;
  const { presets } = state;
  const active = activeReadingPreset(state);
  // Together with active this picks the buttons. A changed active preset gets "Create new" and
  // "Update", an unchanged one gets a disabled "Save", and without an active preset "Save" is
  // enabled unless the list is full.
  const isChanged = readingDiffersFromPreset(settings, state, appMode);
  // Blocks new presets at the limit. Updating, renaming and deleting stay possible, since they add
  // nothing to the list.
  const isFull = presets.length >= READING_PRESETS_LIMIT;
  // For actions without a form of their own: a rejection is reported here instead of staying
  // unhandled. Saving and renaming skip it, because PresetNameForm awaits them and shows the
  // failure next to the field.
  const run = (action: Promise<unknown>) => void action.catch(reportUnsavedSetting);

  // The form takes the place of the whole row, menu included, until it calls onClose.
  if (isNaming) {
    return (
      <PresetNameForm
        presets={presets}
        label="Preset name"
        qaIds={{ field: `${qaId}-preset-name`, save: `${qaId}-preset-save-confirm`, error: `${qaId}-preset-error` }}
        onSave={async (name) => {
          // A rejection leaves this function before the toast and reaches PresetNameForm, which
          // stays open with the message.
          await methods.save({ name, fallbackBackground: appMode });
          toast.success(`Saved “${name}”`);
        }}
        onClose={() => setNaming(false)}
      />
    );
  }
  return (
    <div className="flex min-h-8 items-center justify-between gap-2">
      <PresetsMenu
        {...{ presets, active, qaId }}
        isChanged={active !== undefined && isChanged}
        onApply={(id) => run(methods.apply({ id }))}
        onRename={(id, name) => methods.rename({ id, name })}
        onRemove={(preset) => {
          // Told before the dialog shows, so that the popover already refuses to close if opening
          // the dialog makes it ask to.
          onAsk(true);
          removal.show(preset);
        }}
      />
      {active && isChanged ? (
        <span className="-mr-2.5 flex flex-none items-center">
          <Button
            variant="ghost"
            size="sm"
            data-qa-id={`${qaId}-preset-create-new`}
            disabled={isFull}
            onClick={() => setNaming(true)}
          >
            Create new
          </Button>
          <Button
            variant="ghost"
            size="sm"
            aria-label={`Update “${active.name}”`}
            data-qa-id={`${qaId}-preset-update`}
            onClick={() => run(methods.update({ id: active.id }))}
          >
            Update
          </Button>
        </span>
      ) : (
        <Button
          variant="ghost"
          size="sm"
          data-qa-id={`${qaId}-preset-save`}
          className="-mr-2.5"
          disabled={active !== undefined || isFull}
          onClick={() => setNaming(true)}
        >
          Save
        </Button>
      )}
      {removal.subject && (
        <RemovePresetDialog
          {...removal.frame}
          preset={removal.subject}
          qaId={qaId}
          onClose={() => {
            // Runs for a cancelled question as well as an answered one. Without it the popover
            // would go on refusing to close.
            onAsk(false);
            removal.frame.onClose();
          }}
          onConfirm={(id) => run(methods.remove({ id }))}
        />
      )}
    </div>
  );
}

/**
 * What the row hands to its menu. Applying and removing return nothing because the row deals with
 * their outcome.
 */
interface PresetsMenuProps {
  presets: readonly ReadingPreset[];
  active: ReadingPreset | undefined;
  /**
   * Already false when no preset is active, so the dot for unsaved changes stands beside a
   * preset's name and not beside the word "Presets".
   */
  isChanged: boolean;
  qaId: string;
  onApply: (id: string) => void;
  /**
   * Returns the promise so that the name form can wait for it and show a failure.
   */
  onRename: (id: string, name: string) => Promise<unknown>;
  onRemove: (preset: ReadingPreset) => void;
}

/**
 * Lists the presets and swaps the row being renamed for a PresetNameForm. A row is marked as
 * active by comparing objects, so active has to be the very object in presets and not a copy with
 * the same id.
 */
function PresetsMenu({ presets, active, isChanged, qaId, onApply, onRename, onRemove }: PresetsMenuProps) {
  const container = useFocusPortalContainer();
  // A single id, so one row at a time can be a form. It is cleared when the menu opens or closes,
  // which drops an unfinished name.
  const [renamedId, setRenamedId] = useState<string>();
  return (
    <DropdownMenu onOpenChange={() => setRenamedId(undefined)}>
      <DropdownMenuTrigger
        render={
          <Button
            variant="ghost"
            size="sm"
            aria-label="Reading presets"
            data-qa-id={`${qaId}-presets-trigger`}
            className="-ml-2.5 min-w-0 shrink"
          >
            <span className="truncate">{active?.name ?? 'Presets'}</span>
            {isChanged && (
              <span
                role="img"
                aria-label="Unsaved reading changes"
                data-qa-id={`${qaId}-presets-unsaved`}
                className="size-1.25 flex-none rounded-full bg-current"
              />
            )}
            <ChevronDown data-icon="inline-end" className="size-3" />
          </Button>
        }
      />
      <DropdownMenuContent
        aria-label="Saved reading presets"
        data-qa-id={`${qaId}-presets-menu`}
        sideOffset={6}
        {...(container && { container })}
        className="w-60 max-w-none supports-backdrop-filter:bg-popover"
      >
        {presets.length === 0 && <DropdownMenuItem disabled>No presets saved yet</DropdownMenuItem>}
        {presets.map((preset) =>
          preset.id === renamedId ? (
            <div key={preset.id} className="p-1">
              <PresetNameForm
                presets={presets}
                renamed={preset}
                label={`New name for ${preset.name}`}
                qaIds={{
                  form: `${qaId}-preset-rename-row-${preset.id}`,
                  field: `${qaId}-preset-rename-input`,
                  save: `${qaId}-preset-rename-save`,
                }}
                onSave={(name) => onRename(preset.id, name)}
                onClose={() => setRenamedId(undefined)}
              />
            </div>
          ) : (
            <PresetRow
              key={preset.id}
              {...{ preset, qaId }}
              isActive={preset === active}
              onApply={() => onApply(preset.id)}
              onRename={() => setRenamedId(preset.id)}
              onRemove={() => onRemove(preset)}
            />
          ),
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

interface PresetRowProps {
  preset: ReadingPreset;
  isActive: boolean;
  qaId: string;
  onApply: () => void;
  onRename: () => void;
  onRemove: () => void;
}

/**
 * Three menu items side by side, so that applying, renaming and deleting are all reached as items
 * of the menu. Renaming sets closeOnClick to false because its form appears inside the menu, which
 * has to stay open for it.
 */
const PresetRow = ({ preset: { id, name }, isActive, qaId, onApply, onRename, onRemove }: PresetRowProps) => {
  // On rows that are not active the two buttons are transparent until the row is hovered or holds
  // focus. Opacity keeps their space and lets the keyboard reach them, which removing them would
  // not.
  const buttonClass = isActive
    ? 'px-1.5'
    : 'px-1.5 opacity-0 group-focus-within/preset:opacity-100 group-hover/preset:opacity-100';
  return (
    <div data-qa-id={`${qaId}-preset-row-${id}`} className="group/preset flex items-center">
      <DropdownMenuItem
        aria-label={`Apply ${name}`}
        aria-current={isActive || undefined}
        className="min-w-0 flex-1"
        onClick={onApply}
      >
        <Check className={isActive ? undefined : 'invisible'} />
        <span className="truncate">{name}</span>
      </DropdownMenuItem>
      <DropdownMenuItem
        aria-label={`Rename ${name}`}
        data-qa-id={`${qaId}-preset-rename-${id}`}
        className={buttonClass}
        closeOnClick={false}
        onClick={onRename}
      >
        <Pencil />
      </DropdownMenuItem>
      <DropdownMenuItem
        aria-label={`Delete ${name}`}
        data-qa-id={`${qaId}-preset-delete-${id}`}
        className={buttonClass}
        onClick={onRemove}
      >
        <Trash />
      </DropdownMenuItem>
    </div>
  );
};

interface RemovePresetDialogProps extends DialogFrame {
  preset: ReadingPreset;
  qaId: string;
  onConfirm: (id: string) => void;
}

/**
 * The rest of the props is the dialog's frame. Its onClose is the one from ReadingPresetsRow,
 * which also calls onAsk(false).
 */
function RemovePresetDialog({ preset, qaId, onConfirm, ...frame }: RemovePresetDialogProps) {
  const container = useFocusPortalContainer();
  return (
    <QuestionDialog
      {...frame}
      size="sm"
      title={`Delete ${preset.name}?`}
      description="This removes the saved reading preset. This cannot be undone."
      cancel={{ 'data-qa-id': `${qaId}-preset-delete-cancel` }}
      answers={[
        {
          label: 'Delete',
          variant: 'destructive',
          run() {
            // Starts the removal and closes without waiting for it. A failure is reported by the
            // row's run, after the question is gone.
            onConfirm(preset.id);
            frame.onClose();
          },
          'data-qa-id': `${qaId}-preset-delete-confirm`,
        },
      ]}
      data-qa-id={`${qaId}-preset-delete-dialog`}
      {...(container && { container })}
    />
  );
}
