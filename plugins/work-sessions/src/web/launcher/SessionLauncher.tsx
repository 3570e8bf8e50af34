import { ContributionView, useContributions } from '@vorn/kernel/react';
import { startPageAttribute } from '@vorn/plugin-shell/contracts';
import { primaryFolderOf, workSessionStarterPoint } from '@vorn/plugin-work-sessions/contracts';
import {
  AnimatedVornLogo,
  Button,
  LoadingOverlay,
  mergeClasses,
  skipSecondClick,
  Spinner,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
} from '@vorn/ui';
import { ChevronDown, Folder } from 'lucide-react';
import { memo, type MouseEvent, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { giveKeyboard } from '../keyboard/giveKeyboard';
import { useKeyboardInFront, useKeyboardRef } from '../keyboard/keyboardInFront';
import { NEW_SESSION } from '../keyboard/places';
import { type PaneKindEntry, usePaneKinds } from '../panes/paneKinds';
import { displayColor } from '../workspaces/displayColor';
import { useWorkspaceContext } from '../workspaces/useWorkspaceContext';
import { useWorkspacePicker } from '../workspaces/picker/useWorkspacePicker';
import { WorkspacePickerRoot } from '../workspaces/picker/WorkspacePickerRoot';
import { WorkspacePickerTrigger } from '../workspaces/picker/WorkspacePickerTrigger';
import { LauncherIsolationControls } from './isolation/LauncherIsolationControls';
import { type IsolationState, useIsolationChoice } from './isolation/useIsolationChoice';
import {
  capsuleButtonClass,
  LauncherLocationCapsule,
  LauncherLocationField,
  useHasArrived,
} from './LauncherLocationCapsule';
import { PaneShortcutHint } from './PaneShortcutHint';
import { useLauncherFocusRequest } from '../window/startRequests';
import { useLauncherStarts } from './useLauncherStarts';
import { type StartPhase, useSessionStarter } from './useSessionStarter';

const LauncherHeadline = ({ workspaceName }: { workspaceName: string | undefined }) => (
  <div className="grid max-w-full grid-cols-1 justify-items-center gap-4.5">
    <AnimatedVornLogo className="size-11" />
    <h1 className="line-clamp-3 max-w-160 text-center text-xl font-medium text-balance wrap-anywhere">
      {workspaceName === undefined ? 'What should we work on?' : `What should we work on in ${workspaceName}?`}
    </h1>
  </div>
);

/** The button of the workspace picker. */
function LauncherWorkspaceSelector({ disabled }: { disabled: boolean }) {
  const { active, triggerLabel } = useWorkspacePicker();
  return (
    <WorkspacePickerTrigger
      render={<Button variant="ghost" size="sm" disabled={disabled} className={capsuleButtonClass} />}
    >
      <Folder style={{ color: displayColor(active?.color) }} />
      <span className="truncate">{triggerLabel}</span>
      <ChevronDown className="size-3" />
    </WorkspacePickerTrigger>
  );
}

/** All buttons stand in one row. Where they don't fit, two stand in each, and in a very narrow pane one. */
function kindColumns(count: number): string {
  const lacking = `${count * 9.5 - 0.5}rem - 100%`;
  return `repeat(auto-fit, minmax(max(9rem, min(50% - 0.25rem, (${lacking}) * 99)), 1fr))`;
}

interface LauncherPaneButtonProps {
  kind: PaneKindEntry;
  isStarting: boolean;
  disabled: boolean;
  onStart: () => void;
}

function LauncherPaneButton({ kind, isStarting, disabled, onStart }: LauncherPaneButtonProps) {
  const { title, description, Icon, unavailableHint, openCommand } = kind;
  const hint = unavailableHint ?? description;
  const button = (
    <Button
      variant="outline"
      disabled={disabled || unavailableHint !== undefined}
      focusableWhenDisabled
      onClick={onStart}
      className="group/kind h-10 w-full justify-start gap-2.5 rounded-lg bg-transparent font-normal"
    />
  );
  return (
    <Tooltip>
      <TooltipTrigger render={button}>
        {isStarting ? <Spinner className="size-3.5" /> : <Icon className="text-muted-foreground" />}
        <span className="truncate">{title}</span>
        {openCommand && <PaneShortcutHint command={openCommand} />}
      </TooltipTrigger>
      {hint && <TooltipContent side="bottom">{hint}</TooltipContent>}
    </Tooltip>
  );
}

/** A worktree takes a while, and so may a branch; everything else is there at once. */
function LauncherProgressNotice({ phase, isolation }: { phase: StartPhase | undefined; isolation: IsolationState }) {
  const { options, choice } = isolation.shown ?? {};
  if (phase === 'switching') return <LoadingOverlay message="Checking out the branch…" />;
  if (!phase || choice?.kind !== 'new-copy') return null;
  const base = choice.baseBranch ?? options?.defaultBranch;
  const creating = base ? `Creating a worktree from ${base}…` : 'Creating a worktree…';
  return <LoadingOverlay message={phase === 'creating' ? creating : 'Opening the session…'} />;
}

interface LauncherPageProps {
  focusRequest: number;
  /** The person wants to begin another session while one is still being made, or on its way to be seen. */
  onLeave: () => void;
  isStartingRef: RefObject<boolean>;
}

/** What to work on, where, and with what to begin. It serves one start. */
function LauncherPage({ focusRequest, onLeave, isStartingRef }: LauncherPageProps) {
  const { workspaces, activeWorkspaceId } = useWorkspaceContext();
  const workspace = workspaces.find(({ id }) => id === activeWorkspaceId);
  const primaryFolder = primaryFolderOf(workspace?.folders ?? [])?.path ?? null;
  const isolation = useIsolationChoice(workspace?.id ?? null);
  const sessionStarter = useSessionStarter(workspace?.id ?? null, primaryFolder, isolation);
  const { available, phase, isUsed } = sessionStarter;
  const isStarting = phase !== undefined;
  useLayoutEffect(() => {
    isStartingRef.current = isStarting;
    // That of the click that has started it would select words below, and the keyboard stays with them.
    if (isStarting) skipSecondClick(window);
  }, [isStartingRef, isStarting]);
  const hasArrived = useHasArrived();
  const { newSession: kinds } = usePaneKinds();
  const { startingKind, startWithPane, start } = useLauncherStarts({ sessionStarter, kinds, primaryFolder });
  const starter = useContributions(workSessionStarterPoint).find(({ implementation }) => implementation);
  const latestLeave = useRef(() => {});
  latestLeave.current = () => {
    if (isUsed()) onLeave();
  };
  useEffect(() => latestLeave.current(), [focusRequest]);
  // What is typed once a session is being started is for that.
  useKeyboardInFront(isUsed() ? undefined : NEW_SESSION, focusRequest);
  const keyboardRef = useKeyboardRef(NEW_SESSION);
  /**
   * Who chose something by mouse types on, and so does who hit nothing. Clicks in a menu arrive here, though it stands
   * elsewhere on the page.
   */
  const onChosen = ({ detail: clicks, target, currentTarget }: MouseEvent) => {
    const hasOpened = currentTarget.contains(target as Node) && (target as Element).closest('button');
    if (clicks > 0 && !hasOpened) giveKeyboard(NEW_SESSION);
  };

  const others = kinds.filter(({ id }) => id !== starter?.metadata.paneKind);
  return (
    <div {...{ [startPageAttribute]: '' }} className="relative h-full">
      <div
        inert={isStarting}
        aria-busy={isStarting}
        tabIndex={-1}
        data-beside-field
        className={mergeClasses(
          'grid h-full grid-cols-1 place-items-center content-center gap-5 overflow-y-auto p-6 outline-none',
          // One picture: what is there waits a moment for the rest.
          !hasArrived && 'has-data-awaited:animate-late',
        )}
      >
        <LauncherHeadline workspaceName={workspace?.name} />
        <LauncherLocationCapsule onClick={onChosen}>
          <div data-first-field className="contents">
            <LauncherLocationField label="Workspace">
              <WorkspacePickerRoot>
                <LauncherWorkspaceSelector disabled={isStarting} />
              </WorkspacePickerRoot>
            </LauncherLocationField>
          </div>
          <LauncherIsolationControls {...{ workspace, primaryFolder, isolation, isStarting }} />
        </LauncherLocationCapsule>
        <div className="grid w-full max-w-160 grid-cols-1 gap-3">
          {starter && (
            <ContributionView
              contribution={starter}
              props={{
                workspaceId: workspace?.id ?? null,
                directory: primaryFolder,
                starting: isStarting,
                focusRequest,
                keyboardRef,
                start,
              }}
              // As high as an empty composer, so that nothing on the page moves when it comes.
              loading={<div data-awaited className="h-28" />}
            />
          )}
          <div className="grid gap-2 empty:hidden" style={{ gridTemplateColumns: kindColumns(others.length) }}>
            {others.map((kind) => (
              <div key={kind.id} className="@container/kinds">
                <LauncherPaneButton
                  kind={kind}
                  isStarting={startingKind === kind.id}
                  disabled={!available || isStarting}
                  onStart={() => startWithPane(kind.id)}
                />
              </div>
            ))}
          </div>
        </div>
      </div>
      <LauncherProgressNotice phase={phase} isolation={isolation} />
    </div>
  );
}

/** The New Session page. Asked for while it starts a session, it begins anew, and that session comes to be without it. */
export const SessionLauncher = memo(function SessionLauncher({
  isStartingRef,
}: {
  /** Says whether the page is starting a session. */
  isStartingRef: RefObject<boolean>;
}) {
  const focusRequest = useLauncherFocusRequest();
  const [visit, setVisit] = useState(0);
  return (
    <LauncherPage
      key={visit}
      focusRequest={focusRequest}
      onLeave={() => setVisit(visit + 1)}
      isStartingRef={isStartingRef}
    />
  );
});
