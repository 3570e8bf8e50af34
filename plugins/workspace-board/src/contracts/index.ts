export {
  MAX_BOARD_COLUMNS,
  MAX_BOARD_SESSIONS,
  BoardColumn,
  Board,
  defaultBoard,
  boardObject,
  windowObject,
} from './board';
export {
  findBoardPlacement,
  placeSessionOnBoard,
  removeSessionFromBoard,
  addBoardColumn,
  renameBoardColumn,
  neighbourBoardColumn,
  deleteBoardColumn,
  moveBoardColumn,
  clearBoard,
  remapBoardSessions,
  type BoardPlacement,
} from './boardChanges';
export { BOARD_VIEW_KEY, CLEAR_BOARD_DIALOG_KEY, workspaceBoardPlugin } from './manifest';
