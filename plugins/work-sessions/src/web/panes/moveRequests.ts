import type { Direction } from '@vorn/plugin-work-sessions/contracts';

interface PaneMoveRequest {
  workSessionId: string;
  paneId: string;
  direction: Direction;
}

const listeners = new Set<(request: PaneMoveRequest) => void>();

/** Commands ask here for a pane to be moved; the canvas that shows the session does it. */
export const paneMoveRequests = {
  request(request: PaneMoveRequest): void {
    for (const listener of listeners) listener(request);
  },
  /** Answers how to hear of the requests to this session. */
  forWorkSession:
    (workSessionId: string) =>
    (move: (request: PaneMoveRequest) => void): (() => void) => {
      const listener = (request: PaneMoveRequest) => {
        if (request.workSessionId === workSessionId) move(request);
      };
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
};
