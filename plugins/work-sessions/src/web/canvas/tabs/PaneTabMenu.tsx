/*
 * Builds the entries of a tab's menu: closing, actions on the pane's file, moving and, where
 * possible, a window of its own. Apart from the file actions, each entry runs a kernel command
 * with the pane's id, and nothing is changed here directly.
 */
import { useContributions, useKernel } from '@vorn/kernel/react';
import {
  fileType,
  groupResourceActions,
  type Pane,
  type PaneKindImplementation,
  resourceActionPoint,
  workSessionsCommandIds as commands,
} from '@vorn/plugin-work-sessions/contracts';
import {
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  ResourceActionMenuGroups,
} from '@vorn/ui';
import { filePathOfPane } from '../../panes/paneFiles';

/**
 * The id is the key of the entry and the end of its data-qa-id, so renaming one also changes what
 * tests look for.
 */
const MOVES = [
  { id: 'up', title: 'Move up', command: commands.movePaneUp },
  { id: 'down', title: 'Move down', command: commands.movePaneDown },
  { id: 'left', title: 'Move left', command: commands.movePaneLeft },
  { id: 'right', title: 'Move right', command: commands.movePaneRight },
] as const;

interface PaneTabMenuProps {
  workSessionId: string;
  pane: Pane;
  implementation: PaneKindImplementation | undefined;
  /** The tabs of the group, in order. */
  groupPaneIds: readonly string[];
  /**
   * False where the canvas has no record of popped-out panes; the entry for a new window is then
   * left out.
   */
  canPopOut: boolean;
}

/** The entries of a tab's menu. */
export function PaneTabMenu({ workSessionId, pane, implementation, groupPaneIds, canPopOut }: PaneTabMenuProps) {
  const kernel = useKernel();
  const contributions = useContributions(resourceActionPoint);
  const path = filePathOfPane(pane, implementation);
  // Only a pane that stands for a file has these actions. Without a path the list is empty, and
  // contributions are not asked about a resource that does not exist.
  const actions = path
    ? groupResourceActions(contributions, { workSessionId, resources: [{ ref: { type: fileType.id, id: path } }] })
    : [];
  // The commands report what fails themselves.
  const run = (command: string, input?: object) => () =>
    void kernel.commands.execute(command, { paneId: pane.id, ...input }).catch(() => {});
  // Commands that close several panes also get the group's order, because the pane's id alone does
  // not tell which are its neighbours. For pane b among a, b and c the input is paneId b with
  // groupPaneIds a, b, c.
  const many = { groupPaneIds };

  // Entries that would close nothing are disabled. Among a, b and c, the last one, c, has nothing
  // to its right; a tab that is alone has no others either, as its group has fewer than 2.
  return (
    <>
      <DropdownMenuItem data-qa-id="pane-tab-menu-close" onClick={run(commands.closePane)}>
        Close
      </DropdownMenuItem>
      <DropdownMenuItem
        data-qa-id="pane-tab-menu-close-others"
        disabled={groupPaneIds.length < 2}
        onClick={run(commands.closeOtherPanes, many)}
      >
        Close others
      </DropdownMenuItem>
      <DropdownMenuItem
        data-qa-id="pane-tab-menu-close-right"
        disabled={groupPaneIds.at(-1) === pane.id}
        onClick={run(commands.closePanesToTheRight, many)}
      >
        Close to the right
      </DropdownMenuItem>
      <DropdownMenuItem data-qa-id="pane-tab-menu-close-all" onClick={run(commands.closeAllPanes, many)}>
        Close all
      </DropdownMenuItem>
      <ResourceActionMenuGroups groups={actions} qaId="pane-tab-menu" isSeparated />
      <DropdownMenuSeparator />
      <DropdownMenuSub>
        <DropdownMenuSubTrigger data-qa-id="pane-tab-menu-move">Move</DropdownMenuSubTrigger>
        <DropdownMenuSubContent>
          {MOVES.map(({ id, title, command }) => (
            <DropdownMenuItem key={id} data-qa-id={`pane-tab-menu-move-${id}`} onClick={run(command)}>
              {title}
            </DropdownMenuItem>
          ))}
        </DropdownMenuSubContent>
      </DropdownMenuSub>
      {canPopOut && (
        <DropdownMenuItem data-qa-id="pane-tab-menu-move-new-window" onClick={run(commands.movePaneToNewWindow)}>
          Move into new window
        </DropdownMenuItem>
      )}
    </>
  );
}
