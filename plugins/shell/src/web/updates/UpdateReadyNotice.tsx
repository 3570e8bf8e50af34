/*
 * Shows at most one update button: restart for a downloaded update, or a way to the download for
 * one that is only available. Both are drawn by the same button, whose hover card holds the label
 * and, if any note has content, the release notes. The state comes from `useUpdater` and is passed
 * down. Restarting goes through a dialog first, while an available update leads to the settings
 * and, failing that, straight to the download link.
 */
import type { UpdaterState } from '@vorn/kernel';
import { useDomainObject } from '@vorn/kernel/react';
import { navigationObject } from '@vorn/plugin-shell/contracts';
import { Button, HoverCard, HoverCardContent, HoverCardTrigger, lateView } from '@vorn/ui';
import { Download, RefreshCw } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { InstallUpdateDialog } from './InstallUpdateDialog';
import { availableLabel, notesWithContent, offeredVersion, readyLabel } from './updateTexts';
import { type Updater, useOpenDownloadLink, useUpdater } from './useUpdater';

/** Loaded when first shown: the window needs no Markdown to start. */
const ReleaseNotes = lateView(async () => (await import('./ReleaseNotes')).ReleaseNotes);

interface UpdateNoticeButtonProps {
  state: UpdaterState;
  action: string;
  label: string;
  icon: ReactNode;
  onClick: () => void;
}

/** A button at the foot of the sidebar; pointing at it tells what the update brings. */
function UpdateNoticeButton({ state, action, label, icon, onClick }: UpdateNoticeButtonProps) {
  // Held here rather than left to the hover card, so that a click on the button can close the card
  // too.
  const [isOpen, setOpen] = useState(false);
  const button = (
    <Button
      variant="ghost"
      size="sm"
      aria-label={`${action}: ${label}`}
      onClick={() => {
        // Closes the card before acting, so it isn't left open over the dialog or page that the
        // click brings up.
        setOpen(false);
        onClick();
      }}
      className="w-full bg-update-surface text-update hover:bg-update-surface-hover"
    />
  );
  return (
    <HoverCard open={isOpen} onOpenChange={setOpen}>
      <HoverCardTrigger render={button}>
        {icon} {action}
      </HoverCardTrigger>
      <HoverCardContent
        side="top"
        align="start"
        className="grid max-h-[min(28rem,100dvh-5rem)] w-96 max-w-[calc(100vw-2rem)] gap-3 overflow-y-auto"
      >
        <strong className="font-medium">{label}</strong>
        {notesWithContent(state.releaseNotes).length > 0 && (
          <div className="border-t border-border-subtle pt-3">
            <ReleaseNotes notes={state.releaseNotes} targetVersion={offeredVersion(state)} />
          </div>
        )}
      </HoverCardContent>
    </HoverCard>
  );
}

interface RestartToUpdatePillProps {
  state: UpdaterState;
  updater: Updater;
}

function RestartToUpdatePill({ state, updater }: RestartToUpdatePillProps) {
  // The click installs nothing by itself: it sets this flag, which opens the dialog beside the
  // button.
  const [isAsking, setAsking] = useState(false);
  return (
    <>
      <UpdateNoticeButton
        state={state}
        action="Restart to update"
        label={readyLabel(state)}
        icon={<RefreshCw />}
        onClick={() => setAsking(true)}
      />
      <InstallUpdateDialog state={state} updater={updater} isOpen={isAsking} setOpen={setAsking} />
    </>
  );
}

/**
 * Takes the URL apart from the state because the caller has already ruled out null there.
 */
function UpdateAvailablePill({ state, downloadUrl }: { state: UpdaterState; downloadUrl: string }) {
  const navigation = useDomainObject(navigationObject);
  const openDownloadLink = useOpenDownloadLink();
  // Without a navigation object, or when opening the settings rejects, the download link is opened
  // instead, so the click still leads somewhere.
  const openAbout = () =>
    navigation
      ? navigation.methods.openSettings({ section: 'vorn.shell/about' }).catch(() => openDownloadLink(downloadUrl))
      : openDownloadLink(downloadUrl);
  return (
    <UpdateNoticeButton
      state={state}
      action="Update available"
      label={availableLabel(state)}
      icon={<Download />}
      onClick={() => void openAbout()}
    />
  );
}

/** Appears when there is an update to install or to download. */
export function UpdateReadyNotice() {
  const updater = useUpdater();
  const state = updater?.state;
  // Two things may be absent: the updater as a whole, or only its state. Nothing is drawn until
  // both are there.
  if (!updater || !state) return null;
  const { status, downloadUrl } = state;
  if (status === 'downloaded') return <RestartToUpdatePill state={state} updater={updater} />;
  // An available update without a download URL shows no button, since there would be nothing to
  // fall back on.
  return status === 'available' && downloadUrl ? <UpdateAvailablePill state={state} downloadUrl={downloadUrl} /> : null;
}
