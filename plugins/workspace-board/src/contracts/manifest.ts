/*
 * Declares the plugin to the kernel: its entry points, the domain objects it provides and what it
 * adds to the work sessions views, menus, dialogs and commands. The parts that people see share
 * one condition, a flag that is off by default, so they appear together once it is turned on. The
 * work sessions objects are optional requirements.
 */
import {
  contributionsTo,
  declarePlugin,
  flagContextKey,
  kernelCommandPoint,
  kernelFlagPoint,
  kernelTelemetryEventPoint,
} from '@vorn/kernel';
import { dialogPoint } from '@vorn/plugin-shell/contracts';
import {
  workSessionGroupingPoint,
  workSessionListActionPoint,
  workSessionMenuPoint,
  workSessionsViewPoint,
} from '@vorn/plugin-work-sessions/contracts';
import { boardObject, boardWindowObject } from './board';

/**
 * Serves both as the id of the contributed flag and as the source of the context key in `whileOn`;
 * the two must stay the same, or the conditions would wait for another flag.
 */
const WORKSPACE_BOARD_FLAG = 'workspace-board';

/** The key of the view that shows the board. */
export const BOARD_VIEW_KEY = 'vorn.workspace-board/board';

/** What people read of the board as a whole. */
export const BOARD_TITLE = 'Workspace Board';

/** The key of the dialog that asks before the board is cleared. */
export const CLEAR_BOARD_DIALOG_KEY = 'vorn.workspace-board/clear-board';

/**
 * `flagContextKey` turns the flag's id into the key that `when` conditions test.
 */
const whileOn = { all: [flagContextKey(WORKSPACE_BOARD_FLAG)] };
/**
 * Spread into each command. It repeats the flag condition and adds `none`, which keeps the
 * commands out of secondary windows.
 */
const command = { category: 'Workspace Board', when: { ...whileOn, none: ['kernel/secondaryWindow'] } };

/**
 * `BOARD_VIEW_KEY` and `CLEAR_BOARD_DIALOG_KEY` write out this id and a contribution's id by hand,
 * so a change of either id must be made there too. The flag itself has no `when`, since it could
 * not be turned on if it depended on itself.
 */
export const workspaceBoardPlugin = declarePlugin({
  id: 'vorn.workspace-board',
  displayName: 'Workspace Board',
  version: '1.0.0',
  description: 'The workspace board: sessions organised into columns you name.',
  main: './src/main/index',
  web: './src/web/index',
  requires: {
    'vorn.work-sessions/work-sessions': 'optional',
    'vorn.work-sessions/window': 'optional',
    'vorn.work-sessions/workspaces': 'optional',
  },
  domainObjects: [boardObject, boardWindowObject],
  contributions: {
    workSessionsViews: contributionsTo(workSessionsViewPoint, [
      { id: 'board', title: BOARD_TITLE, detachable: true, when: whileOn },
    ]),
    workSessionListActions: contributionsTo(workSessionListActionPoint, [{ id: 'board', when: whileOn }]),
    workSessionGroupings: contributionsTo(workSessionGroupingPoint, [
      { id: 'board', title: BOARD_TITLE, when: whileOn },
    ]),
    workSessionMenus: contributionsTo(workSessionMenuPoint, [
      { id: 'add-to-board', title: 'Add to board', when: whileOn },
      { id: 'move-on-board', title: 'Move on board', when: whileOn },
      { id: 'remove-from-board', title: 'Remove from board', when: whileOn },
    ]),
    dialogs: contributionsTo(dialogPoint, [{ id: 'clear-board', title: 'Clear Workspace Board', when: whileOn }]),
    commands: contributionsTo(kernelCommandPoint, [
      { id: 'open', title: 'Show or hide Workspace Board', order: 0, ...command },
      { id: 'add-column', title: 'Add column to Workspace Board', order: 1, ...command },
      { id: 'clear', title: 'Clear Workspace Board', order: 2, ...command },
    ]),
    flags: contributionsTo(kernelFlagPoint, [
      {
        id: WORKSPACE_BOARD_FLAG,
        description: 'Shows the Workspace Board: work sessions organised into columns.',
        default: false,
      },
    ]),
    telemetryEvents: contributionsTo(kernelTelemetryEventPoint, [
      { id: 'board-opened', name: 'Workspace Board Opened' },
      { id: 'board-session-placed', name: 'Workspace Board Session Placed' },
      { id: 'board-column-added', name: 'Workspace Board Column Added' },
      { id: 'board-cleared', name: 'Workspace Board Cleared' },
    ]),
  },
});
