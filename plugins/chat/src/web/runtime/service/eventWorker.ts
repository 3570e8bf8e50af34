// Reads the agent server's events beside the window: with eight agents at work there are hundreds in a second, and a key
// would wait for each.
import { type AgentConnection, connectAgent } from '@vorn/agent-client';
import { type AgentEvent, normalizeAgentEvent } from '../events/agentEvents';
import { takeOutFiles } from '../attachments/largeFiles';
import { StreamedTexts } from '../events/StreamedTexts';

/** So long text is gathered. The window hands it on less often than that. */
const GATHER_MS = 40;

const texts = new StreamedTexts();
let timer: ReturnType<typeof setTimeout> | undefined;

function send(last?: AgentEvent): void {
  clearTimeout(timer);
  timer = undefined;
  postMessage([...texts.take(), ...(last ? [last] : [])]);
}

async function read(connection: AgentConnection): Promise<void> {
  const headers = { 'x-vorn-sse-skip-fork-sync': '1' };
  // Whoever listens tries again.
  const { stream } = await connectAgent(connection).global.event({ headers, sseMaxRetryAttempts: 1 });
  for await (const item of stream) {
    const event = normalizeAgentEvent(item);
    if (!event) continue;
    if (texts.add(event)) {
      timer ??= setTimeout(send, GATHER_MS);
      continue;
    }
    await takeOutFiles(event);
    send(event);
  }
  send();
}

addEventListener('message', ({ data }: MessageEvent<AgentConnection>) => {
  void read(data).finally(() => postMessage('ended'));
});
