/*
 * Draws the settings block for the program's version, with one action button, an optional track
 * selector and the release notes. The updater's state picks the button: restart, download or
 * check. Checks and track changes both run through `ask`, which holds a shared flag while a
 * request is pending and turns a thrown error into a toast. A refusal comes back as a normal
 * result, so each caller deals with it itself. Installing is left to the dialog, which the restart
 * button only opens.
 */
import { flagContextKey, type UpdaterState } from '@vorn/kernel';
import { useContextKey } from '@vorn/kernel/react';
import { UPDATE_TRACK_SWITCHER_FLAG } from '@vorn/plugin-shell/contracts';
import { Button, SettingRow, SettingsList, SkeletonText, Spinner, toast } from '@vorn/ui';
import { Download } from 'lucide-react';
import { useState } from 'react';
import { InstallUpdateDialog } from './InstallUpdateDialog';
import { ReleaseNotes } from './ReleaseNotes';
import { awaitedStableVersion, notesWithContent, offeredVersion, updateStatusText } from './updateTexts';
import { UpdateTrackRow } from './UpdateTrackRow';
import { failureText, useOpenDownloadLink, useUpdater } from './useUpdater';

/** Where a person finds all versions of the program. */
const INSTALL_PAGE = 'https://vorn.example/install';

const UpdateStatusLine = ({ state }: { state: UpdaterState | undefined }) =>
  state ? updateStatusText(state) : <SkeletonText role="status" aria-label="Loading update information" />;

/** The version that runs, and the way to the next one. */
export function UpdateSection() {
  const updater = useUpdater();
  const openDownloadLink = useOpenDownloadLink();
  // Governs both the track selector and the paragraph about the awaited stable version; without
  // the flag neither appears.
  const canSwitchTrack = useContextKey(flagContextKey(UPDATE_TRACK_SWITCHER_FLAG));
  const [isAsking, setAsking] = useState(false);
  const [isInstalling, setInstalling] = useState(false);
  const state = updater?.state;
  // Busy through a request made here, or because the updater itself reports work that may have
  // begun elsewhere. Either disables the check button and the track selector.
  const isBusy = isAsking || state?.status === 'checking' || state?.status === 'downloading';

  /** One request of this block at a time. */
  const ask = async (title: string, request: () => Promise<void>) => {
    // A second request is dropped, not queued.
    if (isAsking) return;
    setAsking(true);
    try {
      await request();
    } catch (error) {
      toast.error(title, { description: failureText(error) });
    } finally {
      // Runs after success and failure alike; without it one failed request would leave the
      // controls disabled.
      setAsking(false);
    }
  };
  const check = () =>
    void ask('Could not check for updates', async () => {
      const result = await updater?.check();
      // A refused check is mentioned only if no update is downloaded: in that case the restart
      // button already tells the person what to do. With no updater the result is undefined and
      // nothing is said.
      if (result && !result.accepted && result.state.status !== 'downloaded') {
        toast.info('An update check is already in progress.');
      }
    });
  const setTrack = (track: string) => {
    // Choosing the track that is already set sends no request.
    if (!updater || track === state?.track) return;
    const title = 'Could not change update track';
    void ask(title, async () => {
      const result = await updater.setTrack({ track });
      if (result.accepted) return;
      // A refusal doesn't throw, so the catch in `ask` never sees it. It is told here under the
      // same title, with the updater's own message if there is one.
      toast.error(title, { description: result.state.message ?? 'The update track could not be changed.' });
    });
  };

  // The URL counts only while the status is `available`; in other states it is ignored, even if
  // set.
  const downloadUrl = state?.status === 'available' ? state.downloadUrl : null;
  const busyLabel = state?.status === 'downloading' ? 'Downloading…' : 'Checking…';
  // The order matters: a downloaded update offers the restart, then a download URL offers the
  // download, and everything else falls to the check button. That last one stays disabled until
  // the state has arrived and says updates are enabled.
  const action =
    state?.status === 'downloaded' ? (
      <Button size="sm" onClick={() => setInstalling(true)}>
        Restart to update
      </Button>
    ) : downloadUrl ? (
      <Button size="sm" onClick={() => void openDownloadLink(downloadUrl)}>
        <Download /> Download
      </Button>
    ) : (
      <Button variant="outline" size="sm" disabled={!state?.enabled || isBusy} onClick={check}>
        {isBusy && <Spinner />} {isBusy ? busyLabel : 'Check for updates'}
      </Button>
    );
  const notes = notesWithContent(state?.releaseNotes ?? []);
  // With no update on offer the first note's version stands in. If nothing is offered and the
  // first note is for 1.2.0, the heading reads 1.2.0 and `ReleaseNotes` leaves that label off its
  // first block.
  const targetVersion = (state && offeredVersion(state)) ?? notes[0]?.version ?? null;
  const awaited = state && awaitedStableVersion(state);

  return (
    <>
      <SettingsList>
        <SettingRow
          setting="vorn.shell/version"
          title={`Version ${state?.currentVersion ?? '…'}`}
          description={<UpdateStatusLine state={state} />}
        >
          {action}
        </SettingRow>
        {canSwitchTrack && (
          <UpdateTrackRow
            track={state?.track ?? 'preview'}
            setTrack={setTrack}
            disabled={!state?.enabled || isBusy || state.status === 'downloaded'}
          />
        )}
      </SettingsList>
      {canSwitchTrack && awaited && (
        <p className="text-muted-foreground">
          You're on a Preview build. You'll be offered Stable {awaited} or later once it's released. To use the current
          Stable now,{' '}
          <button type="button" className="underline" onClick={() => void openDownloadLink(INSTALL_PAGE)}>
            download it
          </button>{' '}
          and install it manually.
        </p>
      )}
      {notes.length > 0 && (
        <div className="grid gap-2">
          <h3 className="font-medium">
            What's changed <code className="text-xs text-muted-foreground">{targetVersion}</code>
          </h3>
          <div className="max-h-64 overflow-y-auto">
            <ReleaseNotes notes={notes} targetVersion={targetVersion} hasHeading={false} />
          </div>
        </div>
      )}
      {updater && state && (
        <InstallUpdateDialog state={state} updater={updater} isOpen={isInstalling} setOpen={setInstalling} />
      )}
    </>
  );
}
