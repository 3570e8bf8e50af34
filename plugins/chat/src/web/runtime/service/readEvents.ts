import type { AgentConnection } from '@vorn/agent-client';
import type { AgentEvent } from '../events/agentEvents';
// The build makes the default export, which starts the worker.
// oxlint-disable-next-line import/default
import EventWorker from './eventWorker?worker';

/** The events of the agent server, until its stream ends or the signal aborts. Text comes in larger pieces than it was sent. */
export async function* readEvents(connection: AgentConnection, signal: AbortSignal): AsyncGenerator<AgentEvent> {
  if (signal.aborted) return;
  const worker = new EventWorker();
  let events: AgentEvent[] = [];
  let isOver = false;
  let wake = () => {};
  const end = () => {
    isOver = true;
    wake();
  };
  worker.onmessage = ({ data }: MessageEvent<AgentEvent[] | 'ended'>) => {
    if (data === 'ended') return end();
    events.push(...data);
    wake();
  };
  worker.onerror = end;
  signal.addEventListener('abort', end);
  const { baseUrl, username, password } = connection;
  worker.postMessage({ baseUrl, username, password });
  try {
    for (;;) {
      const next = events;
      events = [];
      yield* next;
      if (events.length > 0) continue;
      if (isOver) return;
      await new Promise<void>((resolve) => (wake = resolve));
    }
  } finally {
    signal.removeEventListener('abort', end);
    worker.terminate();
  }
}
