/*
 * Guides a person from an install link to the dialog that does the installing. A channel named by
 * the link is checked first, and one that is not configured has to be accepted; then an
 * environment, new or existing, is chosen. That choice replaces this dialog with the one for
 * creating or for adding packages, prefilled with the link's package and channel. The state lives
 * in the main component, the steps only report back through callbacks, and all dialogs share one
 * frame, so closing any of them ends the whole flow.
 */
import { useQuery } from '@tanstack/react-query';
import {
  Alert,
  AlertDescription,
  Button,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  type DialogFrame,
  DialogHeader,
  dialogRoot,
  DialogTitle,
  FieldError,
  SearchBox,
  SettingsList,
  SettingsRow,
  Spinner,
  toast,
} from '@vorn/ui';
import { Plus, TriangleAlert } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { CondaEnvironment, ResolvedChannel } from '../../contracts';
import { AddPackagesDialog, type PackagesPreset } from '../add/AddPackagesDialog';
import { CreateEnvironmentDialog } from '../create/CreateEnvironmentDialog';
import { condaQueryOptions, useCondaMethods, useCondaMutation, useCondaQuery } from '../data/conda';
import { environmentLabel, suggestEnvironmentName } from '../data/environmentNames';
import { readCondaError } from '../errors/readCondaError';
import { searchEnvironments, sortEnvironments } from '../data/environmentList';
import type { PackageInstallRequest } from './parsePackageInstallLink';

/**
 * Starts the test ids of all steps, so that they can be found under one name.
 */
const QA_PREFIX = 'environments-install-link';

interface PackageInstallLinkDialogProps {
  request: PackageInstallRequest;
  /**
   * Ends the handling of the link: called after a dialog has closed, or at once when the link's
   * channel is invalid.
   */
  onDone: () => void;
  onOpenEnvironment: (prefix: string) => void;
}

/** Leads from a link to the dialog in which its package is installed. */
export function PackageInstallLinkDialog({ request, onDone, onOpenEnvironment }: PackageInstallLinkDialogProps) {
  const { channel } = request;
  const [isOpen, setOpen] = useState(true);
  // A link without a channel has nothing to accept, so it starts at the choice of the environment.
  const [isChannelAccepted, setChannelAccepted] = useState(channel === undefined);
  // Undefined while the person is still choosing. Once set, one of the two following dialogs is
  // rendered in place of this one.
  const [target, setTarget] = useState<CondaEnvironment | 'new'>();
  // A ref and not state, since it is read when the dialog gives up its focus and must not cause a
  // render of its own.
  const leadsOn = useRef(false);
  // Remembered while the creation dialog is still closing; finish reads it afterwards to know
  // whether there is an environment to open.
  const [created, setCreated] = useState<CondaEnvironment>();
  // This and the other hooks stand above the early returns below, because hooks must run in the
  // same order on each render.
  const suggestedName = useSuggestedName(request.package);
  // Runs only for a link with a channel; the empty string just satisfies the type. Automatic
  // retries are off so that a failure shows at once and the person decides with the Retry button.
  const check = useQuery({
    ...condaQueryOptions(useCondaMethods(), 'resolveChannel', { channel: channel ?? '' }),
    enabled: channel !== undefined,
    retry: false,
    // Each link asks anew, and only once.
    staleTime: Infinity,
    gcTime: 0,
  });
  // Only the code matters here, so the fallback text can be empty. Other failures are shown in the
  // checking step, where trying again may help; an invalid channel stays invalid.
  const isNoChannel = check.isError && readCondaError(check.error, '').code === 'INVALID_CHANNEL';
  // The toast and onDone act outside this component, so they wait for an effect and do not run
  // during rendering.
  useEffect(() => {
    if (!isNoChannel) return;
    toast.error('This install link is invalid.', { description: 'Its channel is not one conda can use.' });
    onDone();
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- Said once.
  }, [isNoChannel]);
  // Keeps an empty dialog from flashing up until the owner has reacted to onDone.
  if (isNoChannel) return null;

  // Closing has two parts: onClose only sets open to false, and onDone follows once the dialog has
  // closed. The flow therefore stays mounted in between.
  const frame: DialogFrame = { open: isOpen, onClose: () => setOpen(false), onClosed: onDone };
  // Carries the link's wishes into the next dialog. The channel goes along even if it was not
  // added to the configuration, which is what makes “Install once” possible. A missing version
  // becomes null.
  const preset: PackagesPreset = {
    packages: [{ name: request.package, version: request.version ?? null }],
    ...(channel !== undefined && { channels: [channel] }),
  };
  if (target === 'new') {
    // Replaces the plain onDone of the frame: the link is finished first, and then the new
    // environment is opened if one was created. A dialog closed without creating just finishes.
    const finish = () => {
      onDone();
      if (created) onOpenEnvironment(created.prefix);
    };
    return (
      <CreateEnvironmentDialog
        preset={preset}
        initialName={suggestedName}
        frame={{ ...frame, onClosed: finish }}
        onCreated={setCreated}
      />
    );
  }
  // Here the environment is known from the start, so it is opened from onInstalled and needs no
  // state of its own.
  if (target) {
    return (
      <AddPackagesDialog
        environment={target}
        preset={preset}
        frame={frame}
        onInstalled={() => onOpenEnvironment(target.prefix)}
      />
    );
  }

  // Picks the view from what is known so far. The order matters: acceptance comes before the
  // check's result, since a channel accepted for one install is still reported as not configured.
  function step(): { name: string; view: ReactNode } {
    // A configured channel skips the warning without asking.
    if (isChannelAccepted || check.data?.configured) {
      return {
        name: 'target',
        view: (
          <InstallTargetStep
            request={request}
            suggestedName={suggestedName}
            onCancel={frame.onClose}
            onChoose={(chosen) => {
              // Set before the target, so that it already holds when this dialog goes away and the
              // focus must be left to the next one.
              leadsOn.current = true;
              setTarget(chosen);
            }}
          />
        ),
      };
    }
    // An answer that got past the test above means that the channel is known but not configured.
    // The check runs only for links with a channel, so there is one to show as wanted.
    if (check.data) {
      return {
        name: 'channel',
        view: (
          <ChannelNotConfiguredStep
            spec={request.spec}
            channel={check.data}
            wanted={channel ?? ''}
            onCancel={frame.onClose}
            onAccept={() => setChannelAccepted(true)}
          />
        ),
      };
    }
    // A retry under way counts as checking, so the spinner returns in place of the old error.
    const hasFailed = check.isError && !check.isFetching;
    return {
      name: hasFailed ? 'check-failed' : 'checking',
      view: (
        <ChannelCheckStep
          request={request}
          error={hasFailed ? check.error : undefined}
          onCancel={frame.onClose}
          onRetry={() => void check.refetch()}
        />
      ),
    };
  }
  // Called as a plain function and not rendered as a component, because the name is needed for
  // data-step on the element around the view.
  const { name, view } = step();
  return (
    <Dialog {...dialogRoot(frame)}>
      <DialogContent
        // The next dialog has the focus by then.
        finalFocus={() => !leadsOn.current}
        data-qa-id={`${QA_PREFIX}-dialog`}
        data-step={name}
        className="sm:max-w-lg"
      >
        {view}
      </DialogContent>
    </Dialog>
  );
}

function useSuggestedName(packageName: string): string {
  // Until the environments are loaded it works with an empty list, so the suggestion can change
  // once the names already taken are known.
  return suggestEnvironmentName(packageName, useCondaQuery('listEnvironments').data ?? []);
}

const CancelButton = ({ onCancel }: { onCancel: () => void }) => (
  <Button variant="outline" onClick={onCancel} data-qa-id={`${QA_PREFIX}-cancel`}>
    Cancel
  </Button>
);

interface ChannelCheckStepProps {
  request: PackageInstallRequest;
  /**
   * Undefined means that the check is still running; anything else shows the message and the Retry
   * button.
   */
  error: unknown;
  onCancel: () => void;
  onRetry: () => void;
}

function ChannelCheckStep({ request: { spec, channel }, error, onCancel, onRetry }: ChannelCheckStepProps) {
  return (
    <>
      <DialogHeader>
        <DialogTitle>
          Install <code>{spec}</code>
        </DialogTitle>
        <DialogDescription>
          From <code>{channel}</code>.
        </DialogDescription>
      </DialogHeader>
      {error === undefined ? (
        <p role="status" data-qa-id={`${QA_PREFIX}-checking`} className="flex items-center gap-2">
          <Spinner />
          Checking your conda channels… This waits for any conda task already running.
        </p>
      ) : (
        <FieldError data-qa-id={`${QA_PREFIX}-error`}>
          {readCondaError(error, 'Could not check your conda channels.').message}
        </FieldError>
      )}
      <DialogFooter>
        <CancelButton onCancel={onCancel} />
        {error !== undefined && (
          <Button onClick={onRetry} data-qa-id={`${QA_PREFIX}-retry`}>
            Retry
          </Button>
        )}
      </DialogFooter>
    </>
  );
}

interface ChannelNotConfiguredStepProps {
  spec: string;
  /**
   * The answer of the check. Its exact flag decides whether the text says that the channel is not
   * configured or only that no configured one matches by name.
   */
  channel: ResolvedChannel;
  /** The channel as the link names it. */
  wanted: string;
  onCancel: () => void;
  /**
   * Leads on to the choice of the environment, whether the channel was added or is used once.
   */
  onAccept: () => void;
}

/**
 * Both ways on end in onAccept, but “Add & install” calls it only after the channel was added: if
 * adding fails, the error appears and this step stays. While adding runs, both buttons are
 * disabled, so the person cannot move on halfway.
 */
function ChannelNotConfiguredStep({ spec, channel, wanted, onCancel, onAccept }: ChannelNotConfiguredStepProps) {
  // The link's own spelling of the channel is what gets added, the same one that the preset hands
  // to the next dialog.
  const add = useCondaMutation('addChannel', ['listChannels', 'prefixOptions', 'findRepodata']);
  return (
    <>
      <DialogHeader>
        <DialogTitle>Channel not configured</DialogTitle>
        <DialogDescription data-qa-id={`${QA_PREFIX}-channel-description`}>
          <code>{spec}</code> is from <code>{wanted}</code>,{' '}
          {channel.exact
            ? 'which is not one of your conda channels.'
            : 'which does not match any of your conda channels by name.'}
        </DialogDescription>
      </DialogHeader>
      <Alert data-qa-id={`${QA_PREFIX}-channel-warning`}>
        <TriangleAlert className="text-warning" />
        <AlertDescription>
          Packages can run scripts on your computer while they install. Only install from channels you trust. Install
          once uses the channel for this install only; Add &amp; install also adds it to your conda channels.
        </AlertDescription>
      </Alert>
      {add.error && (
        <FieldError data-qa-id={`${QA_PREFIX}-add-error`}>
          {readCondaError(add.error, 'Could not add the channel.').message}
        </FieldError>
      )}
      <DialogFooter>
        <CancelButton onCancel={onCancel} />
        <Button
          variant="outline"
          disabled={add.isPending}
          onClick={() => add.mutate({ channel: wanted }, { onSuccess: onAccept })}
          data-qa-id={`${QA_PREFIX}-add-channel`}
        >
          {add.isPending && <Spinner data-icon="inline-start" />}
          Add &amp; install
        </Button>
        <Button autoFocus disabled={add.isPending} onClick={onAccept} data-qa-id={`${QA_PREFIX}-install-once`}>
          Install once
        </Button>
      </DialogFooter>
    </>
  );
}

interface InstallTargetStepProps {
  request: PackageInstallRequest;
  suggestedName: string;
  onCancel: () => void;
  /**
   * Gets the whole environment and not just its prefix, since the dialog for adding packages takes
   * it as a property.
   */
  onChoose: (target: CondaEnvironment | 'new') => void;
}

/**
 * The row for a new environment stands outside the list below, so it can be used while the
 * existing environments load or when loading them has failed.
 */
function InstallTargetStep({ request, suggestedName, onCancel, onChoose }: InstallTargetStepProps) {
  const { spec, channel } = request;
  const [search, setSearch] = useState('');
  const list = useCondaQuery('listEnvironments');
  // Narrowed by the search first and then sorted by name. Before the data arrives this is an empty
  // list, which is why the states below are told apart by the query and not by the length.
  const found = sortEnvironments(searchEnvironments(list.data ?? [], search), { field: 'name', direction: 'asc' });

  // Loading and failure come first, so an empty list is not mistaken for a search without matches.
  function environments() {
    if (list.isPending) {
      return (
        <p role="status" data-qa-id={`${QA_PREFIX}-envs-loading`} className="flex items-center gap-2">
          <Spinner />
          Loading environments…
        </p>
      );
    }
    if (list.isError) {
      return (
        <FieldError data-qa-id={`${QA_PREFIX}-envs-error`}>
          {readCondaError(list.error, 'Could not load environments.').message}
        </FieldError>
      );
    }
    // Said only when something was typed. Without a search, having no environments simply leaves
    // the list empty under its heading.
    if (found.length === 0 && search.trim() !== '') {
      return (
        <p data-qa-id={`${QA_PREFIX}-empty`} className="text-muted-foreground">
          No environments match “{search.trim()}”.
        </p>
      );
    }
    return (
      <SettingsList className="max-h-64 overflow-y-auto">
        {found.map((environment) => {
          // Serves as the visible title and in the label for screen readers. The prefix is the
          // row's key and is shown below the title, which tells environments with the same label
          // apart.
          const label = environmentLabel(environment);
          return (
            <SettingsRow.Row key={environment.prefix} className="min-h-12">
              <SettingsRow.Button
                aria-label={`Install into ${label}`}
                onClick={() => onChoose(environment)}
                data-qa-id={`${QA_PREFIX}-env`}
              >
                <SettingsRow.Content>
                  <SettingsRow.Title>{label}</SettingsRow.Title>
                  <SettingsRow.Description>{environment.prefix}</SettingsRow.Description>
                </SettingsRow.Content>
              </SettingsRow.Button>
            </SettingsRow.Row>
          );
        })}
      </SettingsList>
    );
  }

  return (
    <>
      <DialogHeader>
        <DialogTitle>Install {spec}</DialogTitle>
        <DialogDescription>
          {channel !== undefined && `From ${channel}. `}Install it into a new environment or one you already have.
        </DialogDescription>
      </DialogHeader>
      <SettingsList>
        <SettingsRow.Row className="min-h-12">
          <SettingsRow.Button onClick={() => onChoose('new')} data-qa-id={`${QA_PREFIX}-new-env`}>
            <Plus className="shrink-0" />
            <SettingsRow.Content>
              <SettingsRow.Title>Create new environment</SettingsRow.Title>
              <SettingsRow.Description>
                Named <code>{suggestedName}</code>; you can rename it before it is created.
              </SettingsRow.Description>
            </SettingsRow.Content>
          </SettingsRow.Button>
        </SettingsRow.Row>
      </SettingsList>
      <section aria-label="Existing environments" className="grid gap-2">
        <h3 className="font-medium">Existing environments</h3>
        <SearchBox label="Search environments" value={search} onChange={setSearch} data-qa-id={`${QA_PREFIX}-search`} />
        {environments()}
      </section>
      <DialogFooter>
        <CancelButton onCancel={onCancel} />
      </DialogFooter>
    </>
  );
}
