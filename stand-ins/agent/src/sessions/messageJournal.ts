// A message grows in a file of its own, line by line, so that all that was streamed survives a sudden end. When the
// message is finished, the lines are drawn together.
import type { AgentMessage, AgentMessageInfo, AgentPart } from '@vorn/agent-client';
import { growText } from '../growText';
import { NEVER_BEGUN } from './unfinishedCalls';

export type JournalEntry =
  | { info: AgentMessageInfo }
  | { part: AgentPart }
  | { delta: [partID: string, text: string] }
  | { removed: string };

export function applyEntry(message: AgentMessage | undefined, entry: JournalEntry): AgentMessage {
  if ('info' in entry) return { info: entry.info, parts: message?.parts ?? [] };
  if (!message) throw new Error('A message begins with its info.');
  const { info, parts } = message;
  if ('removed' in entry) return { info, parts: parts.filter(({ id }) => id !== entry.removed) };
  if ('delta' in entry) {
    const [partID, text] = entry.delta;
    const grown = (part: AgentPart) =>
      part.id === partID && 'text' in part ? { ...part, text: growText(part.text, text) } : part;
    return { info, parts: parts.map(grown) };
  }
  const known = parts.some(({ id }) => id === entry.part.id);
  return {
    info,
    parts: known ? parts.map((part) => (part.id === entry.part.id ? entry.part : part)) : [...parts, entry.part],
  };
}

export const writeEntry = (entry: JournalEntry) => `${JSON.stringify(entry)}\n`;

export function writeMessage({ info, parts }: AgentMessage): string {
  return [{ info }, ...parts.map((part) => ({ part }))].map(writeEntry).join('');
}

/** `writtenAt` tells when the file was last written: what still ran then ended with the agent. */
export function readMessage(text: string, writtenAt: () => number): AgentMessage | undefined {
  let message: AgentMessage | undefined;
  // Behind the last line end stands nothing, or a line that was cut off.
  for (const line of text.split('\n').slice(0, -1)) {
    const entry = readEntry(line);
    if (entry && (message || 'info' in entry)) message = applyEntry(message, entry);
  }
  return message && withoutLooseEnds(message, writtenAt);
}

/** Undefined for a damaged line, which costs its own news and nothing else. */
function readEntry(line: string): JournalEntry | undefined {
  try {
    return JSON.parse(line) as JournalEntry;
  } catch {
    return undefined;
  }
}

function withoutLooseEnds(message: AgentMessage, writtenAt: () => number): AgentMessage {
  const { info, parts } = message;
  if (info.role !== 'assistant' || info.time.completed !== undefined) return message;
  const end = writtenAt();
  return {
    info: {
      ...info,
      time: { ...info.time, completed: end },
      // Nobody stopped it, so it is not said to be aborted.
      error: { name: 'UnknownError', data: { message: 'The agent ended unexpectedly while it answered.' } },
    },
    parts: parts.map((part) => {
      if (part.type !== 'tool' || part.state.status === 'completed' || part.state.status === 'error') return part;
      const { input, metadata } = part.state;
      const [start, error] =
        part.state.status === 'running'
          ? [part.state.time.start, 'The agent ended unexpectedly before this call had finished.']
          : [end, NEVER_BEGUN];
      return { ...part, state: { status: 'error', input, metadata, error, time: { start, end } } };
    }),
  };
}
