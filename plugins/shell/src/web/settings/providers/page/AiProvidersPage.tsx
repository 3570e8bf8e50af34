/*
 * Shows the AI providers in one list, with contributed panels first, and lets each be edited,
 * removed or added to. The providers come from the shared models state, while every change and its
 * pending flag and errors go through a single `actions` object. As those errors are shared, the
 * page remembers which editor submitted last and which provider was removed last, and uses both to
 * show a message in one place: the editor, the row, the add dialog or the alert on top. Dialogs
 * are mounted on demand and unmounted after they have closed.
 */
import { ContributionView, useContributions, useDomainState } from '@vorn/kernel/react';
import { type AiProviderInfo, modelsObject } from '@vorn/plugin-core/contracts';
import { aiProviderPanelPoint } from '@vorn/plugin-shell/contracts';
import {
  Alert,
  AlertDescription,
  Button,
  QuestionDialog,
  SettingsList,
  SettingsSectionHeading,
  SettingTarget,
} from '@vorn/ui';
import { CircleAlert, Plus } from 'lucide-react';
import { useEffect, useMemo, useRef, useState } from 'react';
import {
  canReplaceKeyInPlace,
  isCustomProvider,
  isExternallyConfigured,
  splitProviderCatalog,
} from '../rules/providerCatalog';
import { AddProviderDialog } from './AddProviderDialog';
import { ApiKeyEditor, CustomProviderEditor, EnvProviderDetails } from './ProviderEditors';
import { ProviderRow, ProviderRowPlaceholder } from './ProviderRow';
import { useProviderActions } from './useProviderActions';

const ADD_SETTING = 'vorn.shell/add-ai-provider';
/**
 * One constant object, because a new `{}` on each render would make the memos below compute again
 * every time.
 */
const noProviders: Readonly<Record<string, AiProviderInfo>> = {};

type EditorKind = 'custom' | 'api';

/**
 * Custom providers have their own editor whatever their source. Others get the key editor only if
 * the key came in as an API key, can be disconnected and can be replaced in place; undefined means
 * there is nothing to edit.
 */
function providerEditorKind(provider: AiProviderInfo): EditorKind | undefined {
  if (isCustomProvider(provider)) return 'custom';
  return provider.source === 'api' && provider.canDisconnect && canReplaceKeyInPlace(provider) ? 'api' : undefined;
}

interface DeleteDialogProps {
  provider: AiProviderInfo;
  pending: boolean;
  onDelete: () => void;
  onClosed: () => void;
}

/** A custom provider is gone with all that was entered for it, so this asks first. */
function DeleteProviderDialog({ provider: { name }, pending, onDelete, onClosed }: DeleteDialogProps) {
  // Closing is kept apart from unmounting: this goes false first, and the parent drops the dialog
  // when `onClosed` comes.
  const [isOpen, setOpen] = useState(true);
  return (
    <QuestionDialog
      open={isOpen}
      title={`Delete ${name || 'provider'}?`}
      description="This deletes its endpoint, models, headers, and stored API key."
      onClose={() => setOpen(false)}
      onClosed={onClosed}
      answers={[
        {
          label: 'Delete AI provider',
          variant: 'destructive',
          run() {
            // The question closes at once, without waiting for the deletion; a failure is shown on
            // the provider's row.
            setOpen(false);
            onDelete();
          },
          pendingLabel: pending && 'Delete AI provider',
        },
      ]}
    />
  );
}

/** Where the models come from, and the ways to more of them. */
export function AiProvidersPage() {
  const panels = useContributions(aiProviderPanelPoint);
  const providers = useDomainState(modelsObject, ({ aiProviders }) => aiProviders) ?? noProviders;
  const actions = useProviderActions();
  // The string means the add dialog, a provider means the question about deleting that one, and
  // undefined means no dialog.
  const [dialog, setDialog] = useState<'add' | AiProviderInfo>();
  // A set, as several rows can be open at the same time.
  const [openEditors, setOpenEditors] = useState<ReadonlySet<string>>(new Set());
  /** The editor whose change was the last: an error of it shows there alone. */
  const [submitted, setSubmitted] = useState<{ id: string; kind: EditorKind }>();

  const addButton = useRef<HTMLButtonElement>(null);
  // A ref, since it only passes a note from `remove` to the effect below and nothing drawn depends
  // on it.
  const isRemoving = useRef(false);
  // State and not a ref, because it decides which row shows the removal error. It stays set after
  // the removal has ended, as that is when the error arrives.
  const [removedId, setRemovedId] = useState<string>();
  // Runs on both changes of `pending`. When a removal starts it returns early; when it ends, the
  // flag is cleared and the focus is looked at.
  useEffect(() => {
    if (actions.pending || !isRemoving.current) return;
    isRemoving.current = false;
    // The keyboard was on the row that is gone.
    if (document.activeElement === document.body) addButton.current?.focus({ preventScroll: true });
  }, [actions.pending]);
  const remove = (id: string) => {
    // Set before the call, so that the flag is there when `pending` changes.
    isRemoving.current = true;
    setRemovedId(id);
    void actions.disconnect(id);
  };

  const catalog = useMemo(
    () => splitProviderCatalog(providers, new Set(panels.map(({ metadata }) => metadata.aiProviderId))),
    [providers, panels],
  );
  // Takes every known provider and not just the listed ones, so a new custom provider cannot take
  // the id of one that is not on this page.
  const blockedIds = useMemo(() => Object.keys(providers), [providers]);

  // This return has to stay below all hooks, since React needs the same hooks in the same order on
  // every render.
  if (!actions.available) {
    return (
      <>
        <SettingsSectionHeading />
        <SettingTarget setting={ADD_SETTING}>Provider management is available in Vorn Zudovuz.</SettingTarget>
      </>
    );
  }

  const { loading, loadFailed, pending, error } = actions;
  const setEditorOpen = (id: string, isOpen: boolean) => {
    // Always a new set, because React would not see a change made inside the old one. Opening an
    // id twice does no harm.
    setOpenEditors((before) => new Set(isOpen ? [...before, id] : [...before].filter((other) => other !== id)));
    // Closing an editor forgets its submission, so an old error does not reappear when it is
    // opened again. Closing "a" leaves a submission from "b" alone.
    if (!isOpen) setSubmitted((last) => (last?.id === id ? undefined : last));
  };
  const submitEditor = async (id: string, kind: EditorKind, change: () => Promise<boolean>) => {
    // Both errors are cleared first, as either kind may be left over from another editor. Only
    // then is this one noted as the last to submit.
    actions.resetConnect();
    actions.resetSave();
    setSubmitted({ id, kind });
    // On failure the editor stays open with what was typed, and shows the error itself.
    if (await change()) setEditorOpen(id, false);
  };
  const errorIn = (id: string) => {
    if (submitted?.id !== id) return undefined;
    // Custom providers are saved and keys are connected, so the kind tells which of the two errors
    // belongs to this editor.
    return submitted.kind === 'custom' ? actions.saveError : actions.connectError;
  };
  // True when the last submitting editor is open and its error is the very one the page would
  // show. The alert on top is then left out, to avoid saying it twice.
  const isShownInEditor =
    submitted !== undefined && openEditors.has(submitted.id) && error !== undefined && errorIn(submitted.id) === error;

  // What could not be removed is still listed, and says why itself.
  const removalProblem = actions.disconnectError;
  // If removing "a" fails and "a" is still listed, its row carries the message and the alert stays
  // away. If the row is no longer there, the alert is the place left for it.
  const isShownInRow = removalProblem === error && catalog.listed.some(({ id }) => id === removedId);

  const contentOf = (provider: AiProviderInfo) => {
    const { id } = provider;
    // Comes before the editors: a provider configured from outside gets details to read, whatever
    // else would apply to it.
    if (isExternallyConfigured(provider)) return <EnvProviderDetails provider={provider} />;
    const editor = { provider, pending, error: errorIn(id), onClose: () => setEditorOpen(id, false) };
    // Covers each kind and undefined by name, so a row without an editor gets no content.
    switch (providerEditorKind(provider)) {
      case 'custom':
        return (
          <CustomProviderEditor
            {...editor}
            blockedIds={blockedIds}
            onSubmit={(record) => void submitEditor(id, 'custom', () => actions.saveCustom(record))}
          />
        );
      case 'api':
        return (
          <ApiKeyEditor {...editor} onSubmit={(key) => void submitEditor(id, 'api', () => actions.connect(id, key))} />
        );
      case undefined:
        return undefined;
    }
  };
  // Gives the row its delete action, or undefined if there is none. A custom provider opens the
  // question first, as its whole record would go; others that can be disconnected are removed
  // directly.
  const deleteActionOf = (provider: AiProviderInfo) => {
    if (isExternallyConfigured(provider)) return undefined;
    if (isCustomProvider(provider)) return () => setDialog(provider);
    return provider.canDisconnect ? () => remove(provider.id) : undefined;
  };

  return (
    <>
      <SettingsSectionHeading
        actions={
          <SettingTarget setting={ADD_SETTING}>
            <Button
              ref={addButton}
              size="sm"
              disabled={loading || loadFailed || pending}
              onClick={() => setDialog('add')}
            >
              <Plus data-icon="inline-start" />
              Add AI Provider
            </Button>
          </SettingTarget>
        }
      />
      {!loading && error !== undefined && !isShownInEditor && !isShownInRow && dialog !== 'add' && (
        <Alert variant="destructive">
          <CircleAlert />
          <AlertDescription className="flex flex-wrap items-center justify-between gap-2 wrap-anywhere">
            {error}
            {loadFailed && (
              <Button variant="outline" size="sm" onClick={() => void actions.reload()}>
                Try again
              </Button>
            )}
          </AlertDescription>
        </Alert>
      )}
      {(panels.length > 0 || loading || catalog.listed.length > 0) && (
        <section aria-label="Providers" aria-busy={loading}>
          <SettingsList>
            {panels.map((panel) => (
              <div key={panel.key} className="empty:hidden">
                <ContributionView contribution={panel} />
              </div>
            ))}
            {loading && <ProviderRowPlaceholder />}
            {!loading &&
              catalog.listed.map((provider) => (
                <ProviderRow
                  key={provider.id}
                  provider={provider}
                  pending={pending}
                  isOpen={openEditors.has(provider.id)}
                  onOpenChange={(isOpen) => setEditorOpen(provider.id, isOpen)}
                  onDelete={deleteActionOf(provider)}
                  problem={provider.id === removedId ? removalProblem : undefined}
                  holds={isExternallyConfigured(provider) ? 'details' : 'settings'}
                >
                  {contentOf(provider)}
                </ProviderRow>
              ))}
          </SettingsList>
          {loading && (
            <span role="status" className="sr-only">
              Loading providers
            </span>
          )}
        </section>
      )}
      {dialog === 'add' && (
        <AddProviderDialog
          popular={catalog.popular}
          other={catalog.other}
          blockedIds={blockedIds}
          actions={actions}
          onClosed={() => setDialog(undefined)}
        />
      )}
      {typeof dialog === 'object' && (
        <DeleteProviderDialog
          provider={dialog}
          pending={pending}
          onDelete={() => remove(dialog.id)}
          onClosed={() => setDialog(undefined)}
        />
      )}
    </>
  );
}
