export { MAX_BOARD_COLUMNS, Board, defaultBoard, boardObject, boardWindowObject } from './board';
export {
  findBoardPlacement,
  placeSessionOnBoard,
  removeSessionFromBoard,
  addBoardColumn,
  renameBoardColumn,
  boardColumnDestination,
  deleteBoardColumn,
  moveBoardColumn,
  clearBoard,
  boardCardCount,
  remapBoardSessions,
} from './boardChanges';
export { BOARD_TITLE, BOARD_VIEW_KEY, CLEAR_BOARD_DIALOG_KEY, workspaceBoardPlugin } from './manifest';
