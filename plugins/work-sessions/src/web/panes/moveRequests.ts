import { Listeners } from '@vorn/kernel';
import type { Direction } from '@vorn/plugin-work-sessions/contracts';

interface PaneMoveRequest {
  workSessionId: string;
  paneId: string;
  direction: Direction;
}

const requests = new Listeners<[request: PaneMoveRequest]>();

/** Commands ask here for a pane to be moved; the canvas that shows the session does it. */
export const paneMoveRequests = {
  request: (request: PaneMoveRequest): void => requests.notify(request),
  /** Answers how to hear of the requests to this session. */
  forWorkSession:
    (workSessionId: string) =>
    (move: (request: PaneMoveRequest) => void): (() => void) =>
      requests.add((request) => {
        if (request.workSessionId === workSessionId) move(request);
      }),
};
