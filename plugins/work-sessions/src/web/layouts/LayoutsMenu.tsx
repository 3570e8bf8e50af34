import { messageOf, type StateOf, trackEvent } from '@vorn/kernel';
import { useDomainObject, useDomainState, useSdk } from '@vorn/kernel/react';
import { type ChatRecord, chatsObject } from '@vorn/plugin-core/contracts';
import {
  type LayoutPreset,
  layoutPresetsObject,
  openerForObject,
  type Pane,
  panesObject,
  type WorkSession,
} from '@vorn/plugin-work-sessions/contracts';
import {
  Badge,
  Button,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
} from '@vorn/ui';
import { LayoutTemplate as LayoutIcon } from 'lucide-react';
import { lazy, Suspense, useEffect, useState } from 'react';
import { closePaneIfAllowed } from '../panes/closePane';
import { usePaneKinds } from '../panes/paneKinds';
import { sessionPanesOf } from '../panes/sessionPanes';
import { postToast } from '../toasts';
import { closingWarning } from './closingWarning';
import { applyLayoutTemplate, captureLayoutTemplate, type ClosedPane, planTemplateApplication } from './templates';
import { useActionRunner } from './useActionRunner';

const loadDialogs = () => import('./LayoutDialogs');
const SaveLayoutDialog = lazy(async () => ({ default: (await loadDialogs()).SaveLayoutDialog }));
const ManageLayoutsDialog = lazy(async () => ({ default: (await loadDialogs()).ManageLayoutsDialog }));
const ConfirmDialog = lazy(async () => ({ default: (await loadDialogs()).ConfirmDialog }));

const CHAT = 'vorn.core/chat';

/** The session's own chats that no pane shows, the newest first. */
function closedChats(
  { id, chatIds }: Pick<WorkSession, 'id' | 'chatIds'>,
  chats: Readonly<Record<string, ChatRecord>>,
  panes: readonly Pane[],
  kindFor: (ref: { type: string; id: string }) => string | undefined,
): ClosedPane[] {
  const shown = new Set(panes.flatMap(({ object }) => (object?.type === CHAT ? [object.id] : [])));
  const own = Object.values(chats).filter(({ workSessionId }) => workSessionId === id);
  const ids = new Set([...chatIds, ...own.map((chat) => chat.id)]);
  return [...ids]
    .filter((chatId) => !shown.has(chatId) && !chats[chatId]?.parentId)
    .sort((one, other) => (chats[other]?.updatedAt ?? 0) - (chats[one]?.updatedAt ?? 0))
    .flatMap((chatId) => {
      const object = { type: CHAT, id: chatId };
      const kind = kindFor(object);
      return kind === undefined ? [] : [{ kind, object }];
    });
}

type Shown =
  | ({ dialog: 'save'; preset?: LayoutPreset } & ReturnType<typeof captureLayoutTemplate>)
  | { dialog: 'apply'; preset: LayoutPreset; closing: readonly Pane[] }
  | { dialog: 'delete'; preset: LayoutPreset };

/** Applies saved layouts to a session, and saves its own. */
export function LayoutsMenu({ workSession }: { workSession: WorkSession }) {
  const presets = useDomainObject(layoutPresetsObject);
  const state = useDomainState(layoutPresetsObject, (current) => current);
  return presets && state ? <Menu workSession={workSession} presets={presets} state={state} /> : null;
}

interface MenuProps {
  workSession: WorkSession;
  presets: NonNullable<ReturnType<typeof useDomainObject<typeof layoutPresetsObject>>>;
  state: StateOf<typeof layoutPresetsObject>;
}

function Menu({ workSession, presets: { methods }, state: { presets, defaultPresetId } }: MenuProps) {
  const sdk = useSdk();
  const panes = useDomainObject(panesObject);
  const chats = useDomainObject(chatsObject);
  const catalog = usePaneKinds();
  const runner = useActionRunner();
  const { isPending, error, setError, run } = runner;
  const [shown, setShown] = useState<Shown>();
  const [isManaging, setManaging] = useState(false);
  const workSessionId = workSession.id;
  const isDialogOpen = shown !== undefined || isManaging;
  useEffect(() => {
    if (error === undefined || isDialogOpen) return;
    postToast({ level: 'error', title: 'Layout action failed', description: error });
    setError(undefined);
  }, [error, isDialogOpen, setError]);

  const sessionPanes = () => sessionPanesOf(panes?.getState(), workSessionId);
  const kindFor = (ref: { type: string; id: string }) => openerForObject(sdk.extensions, ref);
  const close = () => {
    setShown(undefined);
    setError(undefined);
  };

  const openSave = (preset?: LayoutPreset) => {
    setError(undefined);
    if (!panes) return setError("This session's panes are unavailable.");
    try {
      const captured = captureLayoutTemplate(sessionPanes(), catalog);
      if (captured.template.slots.length === 0) {
        setError('No reusable panes to save. Open a pane with + first.');
      } else setShown({ dialog: 'save', ...captured, ...(preset && { preset }) });
    } catch (reason) {
      setError(messageOf(reason, 'Could not capture the current layout.'));
    }
  };
  const reopenable = () => closedChats(workSession, chats?.getState().chats ?? {}, sessionPanes().panes, kindFor);
  const apply = ({ template }: LayoutPreset, closing: readonly Pane[]) => {
    if (!panes) return;
    // What was opened since the question was asked is not closed unasked.
    const named = new Set(closing.map(({ id }) => id));
    run(
      () =>
        applyLayoutTemplate({
          panes,
          workSessionId,
          template,
          catalog,
          closed: reopenable(),
          close: async ({ id }) =>
            named.has(id) &&
            closePaneIfAllowed(panes, workSessionId, id, (kind) => catalog.byKey.get(kind)?.implementation),
        }),
      () => {
        close();
        trackEvent(sdk, 'layout-preset-applied');
      },
    );
  };
  const requestApply = (preset: LayoutPreset) => {
    if (!panes) return;
    const { unplaced } = planTemplateApplication(preset.template, sessionPanes(), catalog, reopenable());
    if (unplaced.length === 0) apply(preset, []);
    else setShown({ dialog: 'apply', preset, closing: unplaced });
  };

  const renderDialog = () => {
    if (shown?.dialog === 'save') {
      const { preset, template, omittedTitles } = shown;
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
      const { preset, closing } = shown;
      const canReopen = ({ object }: Pane) => object !== undefined && kindFor(object) !== undefined;
      return (
        <ConfirmDialog
          title={`Apply ${preset.name}?`}
          description={closingWarning(closing, canReopen)}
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
          setManaging(false);
          setError(undefined);
        }}
      />
    );
  };

  const trigger = (
    <DropdownMenuTrigger
      disabled={isPending}
      render={
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label="Layouts"
          data-qa-id="chat-layouts-menu"
          className="text-muted-foreground"
        />
      }
    >
      <LayoutIcon />
    </DropdownMenuTrigger>
  );
  return (
    <>
      <DropdownMenu>
        <Tooltip>
          <TooltipTrigger render={trigger} />
          <TooltipContent side="bottom">Layouts</TooltipContent>
        </Tooltip>
        <DropdownMenuContent align="end" className="w-60">
          {presets.length === 0 && <DropdownMenuItem disabled>No layouts yet</DropdownMenuItem>}
          {presets.map((preset) => (
            <DropdownMenuItem
              key={preset.id}
              aria-label={`Apply ${preset.name}`}
              {...(preset.id === defaultPresetId && { 'aria-description': 'Default layout for new sessions' })}
              data-qa-id={`chat-layout-apply-${preset.id}`}
              disabled={isPending}
              onClick={() => requestApply(preset)}
            >
              <span className="min-w-0 flex-1 truncate">{preset.name}</span>
              {preset.id === defaultPresetId && <Badge variant="secondary">Default</Badge>}
            </DropdownMenuItem>
          ))}
          <DropdownMenuSeparator />
          <DropdownMenuItem data-qa-id="chat-layout-save-current" disabled={isPending} onClick={() => openSave()}>
            Save current layout
          </DropdownMenuItem>
          <DropdownMenuItem
            data-qa-id="chat-layout-manage"
            disabled={isPending}
            onClick={() => {
              setError(undefined);
              setManaging(true);
            }}
          >
            Manage layouts
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
      <Suspense>{renderDialog()}</Suspense>
    </>
  );
}
