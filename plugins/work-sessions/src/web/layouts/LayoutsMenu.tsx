/*
 * Offers the saved layouts of a session in a menu and carries out what is picked there or in the
 * dialogs. A choice either starts its action at once or stores what a dialog needs in `shown`;
 * `renderDialog` draws that dialog, and its confirmation starts the action. Panes are captured and
 * rearranged through `useSessionTemplates`, while saved layouts are changed through the methods of
 * their domain object. All actions share one runner, so one pending flag disables the controls and
 * one error goes to the open dialog or, without one, to a toast.
 */
import { messageOf, type StateOf, trackEvent } from '@vorn/kernel';
import { useDomainObject, useDomainState, useSdk } from '@vorn/kernel/react';
import { showToast } from '@vorn/plugin-shell/contracts';
import {
  type LayoutPreset,
  layoutPresetsObject,
  type Pane,
  type WorkSession,
} from '@vorn/plugin-work-sessions/contracts';
import {
  Badge,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
  lateView,
  TipButton,
} from '@vorn/ui';
import { LayoutTemplate as LayoutIcon } from 'lucide-react';
import { useEffect, useState } from 'react';
import { closingWarning } from './closingWarning';
import type { captureLayoutTemplate } from './templates';
import { useActionRunner } from './useActionRunner';
import { useSessionTemplates } from './useSessionTemplates';

/**
 * The dynamic import defers loading the dialogs until one is needed. The module is cached after
 * the first import, so the three views below share it.
 */
const loadDialogs = () => import('./LayoutDialogs');
const SaveLayoutDialog = lateView(async () => (await loadDialogs()).SaveLayoutDialog);
const ManageLayoutsDialog = lateView(async () => (await loadDialogs()).ManageLayoutsDialog);
const ConfirmDialog = lateView(async () => (await loadDialogs()).ConfirmDialog);

/**
 * Derived from the domain object, so it follows the contract when that changes.
 */
type LayoutPresets = StateOf<typeof layoutPresetsObject>;

interface LayoutsDropdownProps extends LayoutPresets {
  isPending: boolean;
  onApply: (preset: LayoutPreset) => void;
  onSave: () => void;
  onManage: () => void;
}

/**
 * Without layouts it shows a disabled entry, and saving and managing stay within reach. The
 * default is marked twice: `aria-label` replaces the item's content for a screen reader, badge
 * included, so `aria-description` has to say it again.
 */
const LayoutsDropdown = ({ presets, defaultPresetId, isPending, onApply, onSave, onManage }: LayoutsDropdownProps) => (
  <DropdownMenu>
    <DropdownMenuTrigger
      disabled={isPending}
      render={<TipButton size="icon-sm" side="bottom" aria-label="Layouts" data-qa-id="chat-layouts-menu" />}
    >
      <LayoutIcon />
    </DropdownMenuTrigger>
    <DropdownMenuContent align="end" className="w-60">
      {presets.length === 0 && <DropdownMenuItem disabled>No layouts yet</DropdownMenuItem>}
      {presets.map((preset) => (
        <DropdownMenuItem
          key={preset.id}
          aria-label={`Apply ${preset.name}`}
          {...(preset.id === defaultPresetId && { 'aria-description': 'Default layout for new sessions' })}
          data-qa-id={`chat-layout-apply-${preset.id}`}
          disabled={isPending}
          onClick={() => onApply(preset)}
        >
          <span className="min-w-0 flex-1 truncate">{preset.name}</span>
          {preset.id === defaultPresetId && <Badge variant="secondary">Default</Badge>}
        </DropdownMenuItem>
      ))}
      <DropdownMenuSeparator />
      <DropdownMenuItem data-qa-id="chat-layout-save-current" disabled={isPending} onClick={onSave}>
        Save current layout
      </DropdownMenuItem>
      <DropdownMenuItem data-qa-id="chat-layout-manage" disabled={isPending} onClick={onManage}>
        Manage layouts
      </DropdownMenuItem>
    </DropdownMenuContent>
  </DropdownMenu>
);

/**
 * The dialog in view with the data it was opened with. The 'save' variant holds the captured
 * template, so panes moved while the dialog is open do not change what is saved. The managing
 * dialog has its own flag instead.
 */
type Shown =
  | ({ dialog: 'save'; preset?: LayoutPreset } & ReturnType<typeof captureLayoutTemplate>)
  | { dialog: 'apply'; preset: LayoutPreset; closing: readonly Pane[]; warning: string }
  | { dialog: 'delete'; preset: LayoutPreset };

/** Applies saved layouts to a session, and saves its own. */
export function LayoutsMenu({ workSession }: { workSession: WorkSession }) {
  const presets = useDomainObject(layoutPresetsObject);
  const state = useDomainState(layoutPresetsObject, (current) => current);
  // `Menu` is mounted only once both are there, so it needs no checks for them and can call its
  // hooks unconditionally.
  return presets && state ? <Menu workSession={workSession} presets={presets} state={state} /> : null;
}

interface MenuProps {
  workSession: WorkSession;
  /**
   * `LayoutsMenu` has ruled out the missing object before it passes this on.
   */
  presets: NonNullable<ReturnType<typeof useDomainObject<typeof layoutPresetsObject>>>;
  state: LayoutPresets;
}

/**
 * Holds the state of the menu and its dialogs, and connects both to the actions.
 */
function Menu({ workSession, presets: { methods }, state: { presets, defaultPresetId } }: MenuProps) {
  const sdk = useSdk();
  // It can be missing, so `openSave`, `requestApply` and `apply` each check it before use.
  const session = useSessionTemplates(workSession);
  const runner = useActionRunner();
  const { isPending, error, setError, run } = runner;
  const [shown, setShown] = useState<Shown>();
  // Kept apart from `shown`, so that the managing dialog comes back when an update or delete that
  // began there is closed.
  const [isManaging, setManaging] = useState(false);
  const isDialogOpen = shown !== undefined || isManaging;
  // An open dialog shows the error itself. Otherwise it becomes a toast and is cleared at once, so
  // that it is not shown again in the next dialog. Clearing runs the effect once more, which then
  // ends at its first line.
  useEffect(() => {
    if (error === undefined || isDialogOpen) return;
    showToast(sdk, { level: 'error', title: 'Layout action failed', description: error });
    setError(undefined);
  }, [sdk, error, isDialogOpen, setError]);

  // Leaves `isManaging` alone. The error has to go too: with no dialog left, the effect above
  // would repeat it as a toast.
  const close = () => {
    setShown(undefined);
    setError(undefined);
  };

  // Captures first and opens the dialog only if there is something to save. With a `preset` that
  // layout is replaced, otherwise a new one is made. A failure here appears in the managing dialog
  // if that is open, else as a toast.
  const openSave = (preset?: LayoutPreset) => {
    setError(undefined);
    if (!session) return setError("This session's panes are unavailable.");
    try {
      const captured = session.capture();
      // If every pane is of a kind that cannot be made anew, no slot is left and the layout would
      // restore nothing.
      if (captured.template.slots.length === 0) {
        setError('No reusable panes to save. Open a pane with + first.');
      } else setShown({ dialog: 'save', ...captured, ...(preset && { preset }) });
    } catch (reason) {
      setError(messageOf(reason, 'Could not capture the current layout.'));
    }
  };
  // `closing` is the list that the question named, so a pane opened while the user was deciding is
  // not added to it.
  const apply = ({ template }: LayoutPreset, closing: readonly Pane[]) => {
    if (!session) return;
    run(
      () => session.apply(template, closing),
      () => {
        close();
        trackEvent(sdk, 'layout-preset-applied');
      },
    );
  };
  // Asks only if panes would be closed. With three panes and a layout that has a place for two,
  // the third is named in the question; with a place for all three, the layout is applied at once.
  const requestApply = (preset: LayoutPreset) => {
    if (!session) return;
    const closing = session.unplacedIn(preset.template);
    if (closing.length === 0) apply(preset, closing);
    else setShown({ dialog: 'apply', preset, closing, warning: closingWarning(closing, session.canReopen) });
  };

  // Draws one dialog at most. `shown` goes before `isManaging`, so a save or delete dialog takes
  // the place of the managing dialog until it is closed.
  const renderDialog = () => {
    if (shown?.dialog === 'save') {
      const { preset, template, omittedTitles } = shown;
      // An update sends the id and leaves out `makeDefault`, which keeps the default setting as it
      // was. A new layout sends `makeDefault` and no id.
      const save = (name: string, makeDefault: boolean) =>
        run(
          () => methods.save({ name, template, ...(preset ? { id: preset.id } : { makeDefault }) }),
          () => {
            close();
            const details = { isUpdate: preset !== undefined, makeDefault, paneCount: template.slots.length };
            trackEvent(sdk, 'layout-preset-saved', details);
          },
        );
      return <SaveLayoutDialog {...{ preset, omittedTitles, runner }} onSave={save} onClose={close} />;
    }
    if (shown?.dialog === 'apply') {
      const { preset, closing, warning } = shown;
      return (
        <ConfirmDialog
          title={`Apply ${preset.name}?`}
          description={warning}
          confirm={{ label: 'Apply layout', pendingLabel: 'Applying...' }}
          qaPrefix="chat-layout-apply"
          runner={runner}
          onConfirm={() => apply(preset, closing)}
          onClose={close}
        />
      );
    }
    if (shown?.dialog === 'delete') {
      const { id, name } = shown.preset;
      return (
        <ConfirmDialog
          title={`Delete ${name}?`}
          description="This removes the saved layout, not its sessions or resources. This cannot be undone."
          confirm={{ label: 'Delete layout', pendingLabel: 'Deleting...', isDestructive: true }}
          qaPrefix="chat-layout-delete"
          runner={runner}
          onConfirm={() =>
            run(
              () => methods.remove({ id }),
              () => {
                // The managing dialog appears again, as `isManaging` is still set.
                close();
                trackEvent(sdk, 'layout-preset-removed');
              },
            )
          }
          onClose={close}
        />
      );
    }
    if (!isManaging) return null;
    return (
      <ManageLayoutsDialog
        {...{ presets, defaultPresetId, runner }}
        onSetDefault={({ id }) => {
          // A click on the star of the current default clears it. With 'a' as the default, 'a'
          // sends `null` and 'b' sends 'b'.
          const cleared = id === defaultPresetId;
          run(
            () => methods.setDefault({ id: cleared ? null : id }),
            () => trackEvent(sdk, 'layout-preset-default-changed', { cleared }),
          );
        }}
        onUpdate={openSave}
        onRename={({ id }, name, onSuccess) => run(() => methods.rename({ id, name }), onSuccess)}
        onDelete={(preset) => {
          setError(undefined);
          setShown({ dialog: 'delete', preset });
        }}
        onClose={() => {
          // The error is cleared along with the flag, or the effect would show it again as a
          // toast.
          setManaging(false);
          setError(undefined);
        }}
      />
    );
  };

  return (
    <>
      <LayoutsDropdown
        {...{ presets, defaultPresetId, isPending }}
        onApply={requestApply}
        onSave={() => openSave()}
        onManage={() => {
          setError(undefined);
          setManaging(true);
        }}
      />
      {renderDialog()}
    </>
  );
}
