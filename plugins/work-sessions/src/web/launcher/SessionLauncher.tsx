import { ContributionView, useContributions } from '@vorn/kernel/react';
import { workSessionStarterPoint } from '@vorn/plugin-work-sessions/contracts';
import { AnimatedVornLogo, Button, LoadingOverlay, Spinner, Tooltip, TooltipContent, TooltipTrigger } from '@vorn/ui';
import { ChevronDown, Folder } from 'lucide-react';
import { memo } from 'react';
import { displayColor, useWorkspaces } from '../workspaces/useWorkspaces';
import { WorkspacePicker } from '../workspaces/WorkspacePicker';
import { IsolationControls } from './isolation/IsolationControls';
import { type IsolationState, useIsolationChoice } from './isolation/useIsolationChoice';
import { capsuleButtonClass, LocationCapsule, LocationField } from './LocationCapsule';
import { PaneShortcutHint } from './PaneShortcutHint';
import { useLauncherFocusRequest } from './startRequests';
import { useLauncherStarts } from './useLauncherStarts';
import { type NewSessionPaneKind, useNewSessionPaneKinds } from './useNewSessionPaneKinds';
import { type StartPhase, useSessionStarter } from './useSessionStarter';

interface PaneKindButtonProps {
  kind: NewSessionPaneKind;
  isStarting: boolean;
  disabled: boolean;
  onStart: () => void;
}

function PaneKindButton({ kind, isStarting, disabled, onStart }: PaneKindButtonProps) {
  const { metadata, Icon, unavailableHint } = kind;
  const hint = unavailableHint ?? metadata.description;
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
        <span className="truncate">{metadata.title}</span>
        {metadata.openCommand && <PaneShortcutHint command={metadata.openCommand} />}
      </TooltipTrigger>
      {hint && <TooltipContent side="bottom">{hint}</TooltipContent>}
    </Tooltip>
  );
}

/** A worktree takes a while; everything else is there at once. */
function StartProgress({ phase, isolation }: { phase: StartPhase | undefined; isolation: IsolationState }) {
  const { options, choice } = isolation.shown ?? {};
  if (!phase || choice?.kind !== 'new-copy') return null;
  const base = choice.baseBranch ?? options?.defaultBranch;
  const creating = base ? `Creating a worktree from ${base}…` : 'Creating a worktree…';
  return <LoadingOverlay message={phase === 'creating' ? creating : 'Opening the session…'} />;
}

/** The New Session page: what to work on, where, and with what to begin. */
export const SessionLauncher = memo(function SessionLauncher() {
  const { workspaces, activeWorkspaceId } = useWorkspaces();
  const workspace = workspaces.find(({ id }) => id === activeWorkspaceId);
  const primaryFolder = (workspace?.folders.find(({ isPrimary }) => isPrimary) ?? workspace?.folders[0])?.path ?? null;
  const isolation = useIsolationChoice(workspace?.id ?? null);
  const sessionStarter = useSessionStarter(workspace?.id ?? null, isolation);
  const { isAvailable, phase } = sessionStarter;
  const isStarting = phase !== undefined;
  const kinds = useNewSessionPaneKinds();
  const { startingKind, startWithPane, start } = useLauncherStarts({ sessionStarter, kinds, primaryFolder });
  const starter = useContributions(workSessionStarterPoint).find(({ implementation }) => implementation);
  const focusRequest = useLauncherFocusRequest();

  const others = kinds.filter(({ key }) => key !== starter?.metadata.paneKind);
  return (
    <div className="relative h-full">
      <div
        inert={isStarting}
        aria-busy={isStarting}
        className="grid h-full grid-cols-1 place-items-center content-center gap-5 overflow-y-auto p-6"
      >
        <div className="grid max-w-full grid-cols-1 justify-items-center gap-4.5">
          <AnimatedVornLogo className="size-11" />
          <h1 className="line-clamp-3 max-w-160 text-center text-xl font-medium text-balance wrap-anywhere">
            {workspace ? `What should we work on in ${workspace.name}?` : 'What should we work on?'}
          </h1>
        </div>
        <LocationCapsule>
          <LocationField label="Workspace">
            <WorkspacePicker
              label="Select workspace"
              trigger={(choice) => (
                <Button variant="ghost" size="sm" disabled={isStarting} className={capsuleButtonClass}>
                  <Folder style={{ color: displayColor(choice.workspace?.color) }} />
                  <span className="truncate">{choice.label}</span>
                  <ChevronDown className="size-3" />
                </Button>
              )}
            />
          </LocationField>
          <IsolationControls {...{ workspace, primaryFolder, isolation, isStarting }} />
        </LocationCapsule>
        <div className="grid w-full max-w-160 gap-3">
          {starter && (
            <ContributionView
              contribution={starter}
              props={{
                workspaceId: workspace?.id ?? null,
                directory: primaryFolder,
                starting: isStarting,
                focusRequest,
                start,
              }}
            />
          )}
          <div className="grid grid-cols-[repeat(auto-fit,minmax(9rem,1fr))] gap-2 empty:hidden">
            {others.map((kind) => (
              <div key={kind.key} className="@container/kinds">
                <PaneKindButton
                  kind={kind}
                  isStarting={startingKind === kind.key}
                  disabled={!isAvailable || isStarting}
                  onStart={() => void startWithPane(kind.key)}
                />
              </div>
            ))}
          </div>
        </div>
      </div>
      <StartProgress phase={phase} isolation={isolation} />
    </div>
  );
});
