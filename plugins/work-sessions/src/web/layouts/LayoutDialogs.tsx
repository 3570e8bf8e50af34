/*
 * Draws the dialogs in which a user saves, replaces, renames, deletes or confirms the use of a
 * pane layout. They keep only what is being typed or ticked; each action goes out through a
 * callback, and its progress and failure come back through the `runner` that the caller passes in.
 * While an action is pending, requests to close are ignored and the inputs are disabled, so the
 * dialog is still there to show a failure. A dialog is open for as long as it is mounted, so the
 * caller closes it by no longer rendering it.
 */
import type { LayoutPreset } from '@vorn/plugin-work-sessions/contracts';
import {
  Alert,
  AlertDescription,
  AlertTitle,
  Button,
  Checkbox,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  Field,
  FieldLabel,
  Input,
  QuestionDialog,
  Toggle,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
} from '@vorn/ui';
import { Check, Pencil, RefreshCw, Star, Trash2, X } from 'lucide-react';
import { type FormEvent, type ReactElement, useId, useState } from 'react';
import type { ActionRunner } from './useActionRunner';

/**
 * Both name fields, for saving and for renaming, share this limit, so a name that fits in one also
 * fits in the other.
 */
const MAX_NAME = 100;

/**
 * Only `undefined` means that nothing failed; an empty text would still show the alert with its
 * title.
 */
const ActionError = ({ error }: { error: string | undefined }) =>
  error === undefined ? null : (
    <Alert variant="destructive">
      <AlertTitle>Layout action failed</AlertTitle>
      <AlertDescription>{error}</AlertDescription>
    </Alert>
  );

/**
 * A save and an update share these props; `preset` decides which of the two it is.
 */
interface SaveLayoutDialogProps {
  /** The one that is replaced. */
  preset: LayoutPreset | undefined;
  /**
   * Panes that the captured layout leaves out. An empty list hides the notice.
   */
  omittedTitles: readonly string[];
  /**
   * Only its pending flag and error are read here; the caller starts the action in `onSave`.
   */
  runner: ActionRunner;
  /**
   * The name comes trimmed and is not blank. For an update, `makeDefault` stays false, as its
   * checkbox is not rendered.
   */
  onSave: (name: string, makeDefault: boolean) => void;
  /**
   * Called when the user cancels or dismisses the dialog, not after a save: closing on success is
   * up to the caller.
   */
  onClose: () => void;
}

/**
 * With a `preset` the name field and the checkbox are left out, and the preset's own name is
 * submitted unchanged. The state takes its initial values on mounting only, so another preset
 * needs a newly mounted dialog.
 */
export function SaveLayoutDialog({ preset, omittedTitles, runner, onSave, onClose }: SaveLayoutDialogProps) {
  const id = useId();
  const { isPending, error } = runner;
  const [name, setName] = useState(preset?.name ?? '');
  const [makeDefault, setMakeDefault] = useState(false);
  // A name of spaces only counts as empty: '   ' trims to ''. For an update the name is there from
  // the start, so the button is enabled at once.
  const canSave = !isPending && name.trim() !== '';
  // Without `preventDefault` the browser would submit the form itself and load a page. `canSave`
  // is asked here too, so the rule does not rest on the disabled button alone. '  Wide ' goes out
  // as 'Wide'.
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (canSave) onSave(name.trim(), makeDefault);
  };
  // `onOpenChange` passes on a request to close only while nothing is pending; the close button is
  // hidden for that time as well.
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && !isPending && onClose()}>
      <DialogContent showCloseButton={!isPending}>
        <form onSubmit={submit} className="contents">
          <DialogHeader>
            <DialogTitle>{preset ? `Update ${preset.name}` : 'Save current layout'}</DialogTitle>
            <DialogDescription>
              {preset
                ? 'Replace the saved layout with the current pane positions. The default setting is unchanged.'
                : 'Save pane positions for reuse. Chat content and open resources are not saved.'}
            </DialogDescription>
          </DialogHeader>
          {!preset && (
            <>
              <Field>
                <FieldLabel htmlFor={id}>Layout name</FieldLabel>
                <Input
                  id={id}
                  data-qa-id="chat-layout-name"
                  autoFocus
                  maxLength={MAX_NAME}
                  disabled={isPending}
                  value={name}
                  onChange={(event) => setName(event.target.value)}
                />
              </Field>
              <label className="flex items-center gap-2">
                <Checkbox
                  data-qa-id="chat-layout-default"
                  checked={makeDefault}
                  disabled={isPending}
                  onCheckedChange={setMakeDefault}
                />
                Use as default for new sessions
              </label>
            </>
          )}
          {omittedTitles.length > 0 && (
            <Alert>
              <AlertTitle>Some panes will not be saved</AlertTitle>
              <AlertDescription>
                {omittedTitles.join(', ')} cannot be recreated in a new session and will be omitted.
              </AlertDescription>
            </Alert>
          )}
          <ActionError error={error} />
          <DialogFooter>
            <Button variant="outline" data-qa-id="chat-layout-save-cancel" disabled={isPending} onClick={onClose}>
              Cancel
            </Button>
            <Button type="submit" data-qa-id="chat-layout-save" disabled={!canSave}>
              {isPending ? 'Saving...' : preset ? 'Update layout' : 'Save layout'}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}

/**
 * The texts and callbacks for a question with a single answer besides cancelling.
 */
interface ConfirmDialogProps {
  title: string;
  description: string;
  /**
   * `pendingLabel` stands in for `label` while the action runs. Without `isDestructive` the button
   * has the default look.
   */
  confirm: { label: string; pendingLabel: string; isDestructive?: boolean };
  /** Begins the ids of its buttons. */
  qaPrefix: string;
  /**
   * Its error is shown inside the question, so the user can read it and try again.
   */
  runner: ActionRunner;
  /**
   * Starts the action and does not close the dialog; the caller does that once the action has
   * succeeded.
   */
  onConfirm: () => void;
  onClose: () => void;
}

/**
 * Turns the props into a `QuestionDialog` with one answer. `pendingLabel` is `false` while nothing
 * runs, so the plain label applies. A `qaPrefix` of 'chat-layout-delete' gives the ids
 * 'chat-layout-delete-cancel' and 'chat-layout-delete-confirm'.
 */
export const ConfirmDialog = ({
  title,
  description,
  confirm,
  qaPrefix,
  runner: { isPending, error },
  onConfirm,
  onClose,
}: ConfirmDialogProps) => (
  <QuestionDialog
    title={title}
    description={description}
    cancel={{ 'data-qa-id': `${qaPrefix}-cancel` }}
    onClose={onClose}
    answers={[
      {
        label: confirm.label,
        variant: confirm.isDestructive ? 'destructive' : 'default',
        run: onConfirm,
        pendingLabel: isPending && confirm.pendingLabel,
        'data-qa-id': `${qaPrefix}-confirm`,
      },
    ]}
  >
    <ActionError error={error} />
  </QuestionDialog>
);

/**
 * The child itself becomes the trigger through `render`, so it has to be a single element. The
 * tooltip is for the eye; the callers here set the same text as `aria-label`.
 */
const WithTooltip = ({ label, children }: { label: string; children: ReactElement }) => (
  <Tooltip>
    <TooltipTrigger render={children} />
    <TooltipContent>{label}</TooltipContent>
  </Tooltip>
);

/**
 * What a row can ask for. `ManageLayoutsDialog` hands these on with a rest spread, so an action
 * added here reaches the rows without being named in between.
 */
interface PresetActions {
  /**
   * Also called for the layout that is the default already; the receiver has to tell setting from
   * clearing.
   */
  onSetDefault: (preset: LayoutPreset) => void;
  onUpdate: (preset: LayoutPreset) => void;
  /**
   * The name comes trimmed and is not blank. `onSuccess` ends the renaming, so it must not be
   * called after a failure: the field then stays open with the typed text.
   */
  onRename: (preset: LayoutPreset, name: string, onSuccess: () => void) => void;
  onDelete: (preset: LayoutPreset) => void;
}

/**
 * `isBusy` and `isPending` differ on purpose: a rename under way blocks the update, rename and
 * delete buttons, but not the stars.
 */
interface PresetRowProps extends PresetActions {
  preset: LayoutPreset;
  isDefault: boolean;
  isRenaming: boolean;
  /** The name of this one or another is being changed, or an action runs. */
  isBusy: boolean;
  isPending: boolean;
  /**
   * Takes the id of the row to rename, or `undefined` to leave the renaming. It also clears the
   * last error.
   */
  setRenaming: (id: string | undefined) => void;
}

/**
 * Shows either the name with its buttons or a form to change it. The typed text lives in the row,
 * but whether the row is being renamed is decided by the dialog above it.
 */
function PresetRow({ preset, isDefault, isRenaming, isBusy, isPending, setRenaming, ...actions }: PresetRowProps) {
  const { id, name } = preset;
  const [text, setText] = useState(name);
  // Says what a click will do, not what the state is: the default layout offers to be cleared.
  const starLabel = isDefault ? 'Clear default layout' : `Set ${name} as default`;
  // Does nothing for a blank name or during an action. An unchanged name is still sent.
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!isPending && text.trim() !== '') actions.onRename(preset, text.trim(), () => setRenaming(undefined));
  };
  // `qaId` is the React key as well as a part of the test id, so it must differ between entries;
  // 'delete' also selects the red hover colour.
  const buttons = [
    {
      label: `Update ${name} from current layout`,
      qaId: 'update',
      Icon: RefreshCw,
      run: () => actions.onUpdate(preset),
    },
    {
      label: `Rename ${name}`,
      qaId: 'rename',
      Icon: Pencil,
      run: () => {
        // The row stays mounted after a cancelled rename and would keep the old draft: type 'B'
        // over 'A', cancel, and without this the next rename would begin with 'B'.
        setText(name);
        setRenaming(id);
      },
    },
    { label: `Delete ${name}`, qaId: 'delete', Icon: Trash2, run: () => actions.onDelete(preset) },
  ];
  // The star ignores the value that the toggle reports and follows `isDefault`, so it changes only
  // when the saved default does. The other buttons are made transparent, not removed, so the
  // keyboard can still reach them, and focus inside the row shows them.
  return (
    <li className="group/preset flex min-h-10 items-center gap-1 border-b border-border-subtle px-1.5 last:border-b-0">
      <WithTooltip label={starLabel}>
        <Toggle
          size="sm"
          pressed={isDefault}
          disabled={isPending}
          aria-label={starLabel}
          data-qa-id={`chat-layout-set-default-${id}`}
          onPressedChange={() => actions.onSetDefault(preset)}
          className="size-control-sm min-w-0 p-0 text-muted-foreground data-pressed:bg-transparent"
        >
          <Star className={isDefault ? 'fill-current text-foreground' : ''} />
        </Toggle>
      </WithTooltip>
      {isRenaming ? (
        <form onSubmit={submit} className="flex min-w-0 flex-1 items-center gap-1">
          <Input
            autoFocus
            aria-label="Layout name"
            data-qa-id="chat-layout-name"
            maxLength={MAX_NAME}
            disabled={isPending}
            value={text}
            onFocus={({ currentTarget }) => currentTarget.select()}
            onChange={(event) => setText(event.target.value)}
            onKeyDown={(event) => {
              // Other keys go their normal way, so Enter still submits the form.
              if (event.key !== 'Escape') return;
              // The dialog stays open.
              event.preventDefault();
              event.stopPropagation();
              // Leaving is refused while the action runs, just as the cancel button is disabled
              // then.
              if (!isPending) setRenaming(undefined);
            }}
            className="h-control-sm flex-1"
          />
          <Button
            type="submit"
            variant="ghost"
            size="icon-sm"
            aria-label="Save name"
            data-qa-id="chat-layout-rename-save"
            disabled={isPending || text.trim() === ''}
          >
            <Check />
          </Button>
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label="Cancel rename"
            data-qa-id="chat-layout-rename-cancel"
            disabled={isPending}
            onClick={() => setRenaming(undefined)}
          >
            <X />
          </Button>
        </form>
      ) : (
        <>
          <span className="min-w-0 flex-1 truncate">{name}</span>
          <span className="flex opacity-0 group-focus-within/preset:opacity-100 group-hover/preset:opacity-100">
            {buttons.map(({ label, qaId, Icon, run }) => (
              <WithTooltip key={qaId} label={label}>
                <Button
                  variant="ghost"
                  size="icon-sm"
                  aria-label={label}
                  data-qa-id={`chat-layout-${qaId}-${id}`}
                  disabled={isBusy}
                  onClick={run}
                  className={
                    qaId === 'delete' ? 'text-muted-foreground hover:text-destructive' : 'text-muted-foreground'
                  }
                >
                  <Icon />
                </Button>
              </WithTooltip>
            ))}
          </span>
        </>
      )}
    </li>
  );
}

interface ManageLayoutsDialogProps extends PresetActions {
  presets: readonly LayoutPreset[];
  /**
   * With `null` no star is filled.
   */
  defaultPresetId: string | null;
  runner: ActionRunner;
  onClose: () => void;
}

/**
 * Lists the layouts and keeps track of which one is being renamed. "Done" stays usable during a
 * rename; closing then drops the typed name, since it was never sent.
 */
export function ManageLayoutsDialog({
  presets,
  defaultPresetId,
  runner,
  onClose,
  ...actions
}: ManageLayoutsDialogProps) {
  const { isPending, error, setError } = runner;
  // One id instead of a flag in each row, so starting a rename in one row cannot leave another row
  // open. `undefined` means that none is being renamed.
  const [renaming, setRenaming] = useState<string>();
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && !isPending && onClose()}>
      <DialogContent showCloseButton={!isPending}>
        <DialogHeader>
          <DialogTitle>Manage layouts</DialogTitle>
          <DialogDescription>
            The default layout is used for new sessions. Existing sessions are unchanged.
          </DialogDescription>
        </DialogHeader>
        {presets.length === 0 ? (
          <p className="py-6 text-center text-muted-foreground">No layouts yet</p>
        ) : (
          <ul className="max-h-80 overflow-y-auto rounded-lg border border-border-subtle">
            {presets.map((preset) => (
              <PresetRow
                key={preset.id}
                {...actions}
                preset={preset}
                isDefault={preset.id === defaultPresetId}
                isRenaming={preset.id === renaming}
                isBusy={isPending || renaming !== undefined}
                isPending={isPending}
                setRenaming={(id) => {
                  // The message of a failed rename would otherwise stay after the user has
                  // cancelled it or begun another.
                  setError(undefined);
                  setRenaming(id);
                }}
              />
            ))}
          </ul>
        )}
        <ActionError error={error} />
        <DialogFooter>
          {isPending && (
            <span role="status" className="mr-auto self-center text-muted-foreground">
              Updating layouts...
            </span>
          )}
          <Button data-qa-id="chat-layout-manage-close" disabled={isPending} onClick={onClose}>
            Done
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
