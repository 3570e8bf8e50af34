/*
 * Leads through adding a provider in one dialog: a list to choose from, then either the custom
 * form or the sign-in for the chosen provider. One `view` value decides which step is shown, and
 * leaving a step resets the errors in the shared `actions`, so that they do not turn up in the
 * next. Closing takes two stages: the dialog is first set to closed here, and the parent is told
 * only once the closing is complete.
 */
import type { AiProviderInfo } from '@vorn/plugin-core/contracts';
import { Dialog, DialogContent } from '@vorn/ui';
import { useState } from 'react';
import { CustomProviderDialog } from '../custom/CustomProviderDialog';
import type { ProviderCatalog } from '../rules/providerCatalog';
import { ProviderAuthFlow } from '../sign-in/ProviderAuthFlow';
import { ProviderListStep } from './ProviderListStep';
import type { ProviderActions } from './useProviderActions';
import { useSmoothHeight } from './useSmoothHeight';

/**
 * An object stands for the sign-in of that provider, which is why the code tests for `typeof view
 * === 'object'`.
 */
type View = 'list' | 'custom' | AiProviderInfo;

interface AddProviderDialogProps extends Pick<ProviderCatalog, 'popular' | 'other'> {
  /** The ids that a new provider cannot have. */
  blockedIds: readonly string[];
  actions: ProviderActions;
  /** Called once the dialog is gone. */
  onClosed: () => void;
}

/** Leads from the choice of a provider to its models. Each opening begins anew. */
export function AddProviderDialog({ popular, other, blockedIds, actions, onClosed }: AddProviderDialogProps) {
  // Open from the first render, since the parent mounts this only when it is wanted. Unmounting at
  // once in place of setting this to false would cut off the closing animation.
  const [isOpen, setOpen] = useState(true);
  // Kept as it was on mount, because the lists may change while the dialog is open. With nothing
  // to choose from, the custom form is the first step and has no way back.
  const [isListEmpty] = useState(popular.length === 0 && other.length === 0);
  const [view, setView] = useState<View>(isListEmpty ? 'custom' : 'list');
  // Kept here and not in the list step, which unmounts on a choice, so the search is still there
  // on return.
  const [search, setSearch] = useState('');
  // Read during the first render, before the dialog takes the focus; closing gives the focus back
  // to this element.
  const [opener] = useState(() => document.activeElement as HTMLElement | null);
  const content = useSmoothHeight();
  const { pending } = actions;

  // The sign-in has to be cancelled while `view` still names its provider, so this runs before the
  // view changes.
  const leaveView = () => {
    if (typeof view === 'object') actions.cancelOAuth(view.id);
    actions.resetConnect();
    actions.resetSave();
  };
  const backToList = () => {
    leaveView();
    setView('list');
  };
  // Does not look at `pending`, unlike `close`: it also serves as the answer to a completed
  // sign-in, which must be able to close the dialog.
  const finish = () => {
    leaveView();
    setOpen(false);
  };
  // Escape, a click outside and the cancel buttons all end here, and do nothing while a change is
  // under way.
  const close = () => {
    if (!pending) finish();
  };
  const showCustomForm = () => {
    actions.resetSave();
    setView('custom');
  };
  // A result of false leaves the dialog open, so the error can be read in the step that caused it
  // and the input is not lost.
  const closeAfter = async (change: Promise<boolean>) => {
    if (await change) setOpen(false);
  };

  return (
    <Dialog
      open={isOpen}
      onOpenChange={(open) => !open && close()}
      onOpenChangeComplete={(open) => !open && onClosed()}
    >
      <DialogContent showCloseButton={false} finalFocus={() => opener} className="block overflow-clip p-0 sm:max-w-lg">
        <div ref={content}>
          {view === 'list' && (
            <ProviderListStep
              {...{ popular, other, search, pending }}
              onSearch={setSearch}
              onChoose={(provider) => {
                actions.resetConnect();
                setView(provider);
              }}
              onCustom={showCustomForm}
              onCancel={close}
            />
          )}
          {view === 'custom' && (
            <CustomProviderDialog
              blockedIds={blockedIds}
              pending={pending}
              error={actions.saveError}
              onBack={isListEmpty ? undefined : backToList}
              onCancel={close}
              onSubmit={(provider) => void closeAfter(actions.saveCustom(provider))}
            />
          )}
          {typeof view === 'object' && (
            <ProviderAuthFlow
              key={view.id}
              provider={view}
              pending={pending}
              error={actions.connectError}
              onSubmitApiKey={(apiKey, metadata) => void closeAfter(actions.connect(view.id, apiKey, metadata))}
              onAuthorizeOAuth={(method, inputs) => actions.authorizeOAuth(view.id, method, inputs)}
              onCompleteOAuth={(method, code) => actions.completeOAuth(view.id, method, code)}
              onCancelOAuth={() => actions.cancelOAuth(view.id)}
              onResetConnect={actions.resetConnect}
              onConnected={finish}
              onBack={backToList}
              onCancel={close}
              onOpenExternal={actions.openExternal}
              onCopyText={actions.copyText}
            />
          )}
        </div>
      </DialogContent>
    </Dialog>
  );
}
