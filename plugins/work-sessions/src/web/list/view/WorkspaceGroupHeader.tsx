/*
 * Draws the header of a list section: a button that folds the section and, when the section
 * belongs to a known workspace, actions to edit or delete it or to start a session in it. Whether
 * the section is expanded is decided by the parent; the header only reports the press. The actions
 * go through the workspace context and the sessions window.
 */
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { tellFailure } from '@vorn/plugin-shell/contracts';
import { type Workspace, sessionsWindowObject } from '@vorn/plugin-work-sessions/contracts';
import {
  Button,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  focusRing,
  mergeClasses,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
} from '@vorn/ui';
import { Archive, ChevronDown, Folder, FolderOpen, type LucideIcon, Pin, Plus } from 'lucide-react';
import { displayColor } from '../../workspaces/displayColor';
import { useWorkspaceContext } from '../../workspaces/useWorkspaceContext';
import { SessionMoreButton } from '../actions/SessionMoreButton';
import type { SectionTone, SessionListSection } from '../model/groupSessionList';

/**
 * Tones missing here, such as `attention`, get no icon. The `workspace` tone is handled apart,
 * because its folder changes with the expanded state.
 */
const ICONS: Partial<Record<SectionTone, LucideIcon>> = { archived: Archive, pinned: Pin };

function WorkspaceGroupMenu({ workspace }: { workspace: Workspace }) {
  const { openEdit, openDelete, setActiveWorkspaceId } = useWorkspaceContext();
  const sdk = useSdk();
  const sessionWindow = useDomainObject(sessionsWindowObject);
  // A new session begins by closing the one that is open. The workspace is made active first, so
  // the request to close comes after that choice.
  const startSession = () => {
    setActiveWorkspaceId(workspace.id);
    sessionWindow?.methods.closeWorkSession().catch(tellFailure(sdk, 'Could not start a new session'));
  };
  // This lies over the right end of the header and shows on hover, on focus within the header, or
  // while its menu is open. That last case keeps the trigger visible when the pointer moves off
  // into the menu. Both buttons have `tabIndex={-1}`, so Tab goes from header to header without
  // stopping at them.
  return (
    <span className="absolute right-1 flex opacity-0 group-focus-within/section:opacity-100 group-hover/section:opacity-100 has-[[data-popup-open]]:opacity-100">
      <DropdownMenu>
        <SessionMoreButton label={`Workspace actions for ${workspace.name}`} tabIndex={-1} />
        <DropdownMenuContent side="right" align="end">
          <DropdownMenuItem onClick={() => openEdit(workspace.id)}>Edit</DropdownMenuItem>
          <DropdownMenuItem variant="destructive" onClick={() => openDelete(workspace.id)}>
            Delete
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
      <Tooltip>
        <TooltipTrigger
          delay={300}
          render={
            <Button
              variant="ghost"
              size="icon-xs"
              aria-label={`New session in ${workspace.name}`}
              tabIndex={-1}
              onClick={startSession}
            />
          }
        >
          <Plus />
        </TooltipTrigger>
        <TooltipContent>New session</TooltipContent>
      </Tooltip>
    </span>
  );
}

interface WorkspaceGroupHeaderProps {
  section: SessionListSection;
  isExpanded: boolean;
  onToggle: () => void;
}

export function WorkspaceGroupHeader({
  section: { tone, label, workspaceId },
  isExpanded,
  onToggle,
}: WorkspaceGroupHeaderProps) {
  const { workspaces } = useWorkspaceContext();
  // Undefined for a section without a workspace or with one that is no longer listed. The header
  // then has no actions, and its label gets no extra padding on hover to make room for them.
  const workspace = workspaces.find(({ id }) => id === workspaceId);
  const isWorkspace = tone === 'workspace';
  // An expanded workspace section gets `FolderOpen`, a folded one `Folder`. Other sections keep
  // one icon in both states, which is why only they have the chevron that turns.
  const Icon = isWorkspace ? (isExpanded ? FolderOpen : Folder) : ICONS[tone];
  return (
    <div className="group/section relative flex items-center">
      <button
        type="button"
        aria-expanded={isExpanded}
        onClick={onToggle}
        className={mergeClasses(
          'flex h-7.5 w-full min-w-0 items-center gap-1.5 rounded-sm border border-transparent px-2.25 text-left text-xs font-medium',
          tone === 'attention' ? 'text-warning' : 'text-muted-foreground',
          workspace && 'group-focus-within/section:pr-14 group-hover/section:pr-14',
          focusRing,
        )}
      >
        <span className="grid size-4 flex-none place-items-center">
          {Icon && <Icon style={{ color: displayColor(workspace?.color) }} />}
        </span>
        <span className="truncate">{label}</span>
        {!isWorkspace && (
          <ChevronDown
            className={mergeClasses(
              'size-3 opacity-0 transition-[rotate] duration-150 group-focus-within/section:opacity-100 group-hover/section:opacity-100',
              !isExpanded && '-rotate-90',
            )}
          />
        )}
      </button>
      {workspace && <WorkspaceGroupMenu workspace={workspace} />}
    </div>
  );
}
