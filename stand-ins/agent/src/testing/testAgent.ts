import { execFileSync } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import type { AgentClient, AgentConfig, AgentEventPayload, AgentEventType, PromptPart } from '@vorn/agent-client';
import { onTestFinished } from 'vitest';
import { startAgent } from '../startAgent';
import type { AgentOptions, RunningAgent } from '../startAgent';

type TestFolder = { path: string; write: (files: Record<string, string>) => void };

/** A folder that goes away with the test. */
export function createFolder(files: Record<string, string> = {}, { git = false } = {}): TestFolder {
  const path = mkdtempSync(join(tmpdir(), 'vorn-agent-'));
  onTestFinished(() => rmSync(path, { recursive: true, force: true, maxRetries: 5 }));
  if (git) execFileSync('git', ['init', '--quiet', path]);
  const write = (contents: Record<string, string>) => {
    for (const [name, text] of Object.entries(contents)) {
      mkdirSync(dirname(join(path, name)), { recursive: true });
      writeFileSync(join(path, name), text);
    }
  };
  write(files);
  return { path, write };
}

export type TestAgent = RunningAgent & {
  folder: TestFolder;
  api: AgentClient;
  /** Every event since the start. */
  events: AgentEventPayload[];
  /** Waits for an event that has come or will come. */
  event: <Type extends AgentEventType>(
    type: Type,
    fits?: (properties: Extract<AgentEventPayload, { type: Type }>['properties']) => boolean,
  ) => Promise<Extract<AgentEventPayload, { type: Type }>['properties']>;
  /** Creates a session, prompts it and waits until it rests. */
  say: (text: string, sessionID?: string) => Promise<string>;
};

type Setup = AgentOptions & { files?: Record<string, string>; git?: boolean; config?: AgentConfig; state?: string };

/** An agent with a folder to work in, and a client that follows its events. It runs commands without asking. */
export async function startTestAgent({ files, git, config: own, state, ...options }: Setup = {}): Promise<TestAgent> {
  const folder = createFolder(files, { git });
  const config: AgentConfig = { permission: { bash: 'allow' }, ...own };
  const home = createFolder({ 'vorn/vorn.jsonc': JSON.stringify(config) });
  const agent = await startAgent({
    pace: 0,
    ...options,
    environment: {
      PATH: process.env.PATH,
      VORN_SERVER_PASSWORD: 'secret',
      XDG_CONFIG_HOME: home.path,
      XDG_STATE_HOME: state ?? createFolder().path,
      ...options.environment,
    },
  });
  onTestFinished(() => agent.close());
  const api = agent.client(folder.path);

  const events: AgentEventPayload[] = [];
  const waiting = new Set<() => void>();
  const { stream } = await agent.client().global.event({ sseMaxRetryAttempts: 1 });
  await stream.next();
  void (async () => {
    for await (const { payload } of stream) {
      events.push(payload);
      for (const look of waiting) look();
    }
  })();

  const event: TestAgent['event'] = (type, fits = () => true) =>
    new Promise((found) => {
      const look = () => {
        const match = events.find((candidate) => candidate.type === type && fits(candidate.properties as never));
        if (!match) return;
        waiting.delete(look);
        found(match.properties as never);
      };
      waiting.add(look);
      look();
    });

  const say = async (text: string, known?: string) => {
    const sessionID = known ?? (await api.session.create({})).data.id;
    const parts: PromptPart[] = [{ type: 'text', text }];
    await api.session.promptAsync({ sessionID, parts });
    const token = randomUUID();
    await api.vorncode.drainSession({ sessionID, token });
    // The events come on a way of their own, this one after all others of the turn.
    await event('session.drained', (drained) => drained.token === token);
    return sessionID;
  };
  return { ...agent, folder, api, events, event, say };
}

export async function messagesOf({ api }: TestAgent, sessionID: string) {
  return (await api.session.messages({ sessionID, limit: 1_000_000 })).data;
}

/** The tool calls of a session, each with its state. */
export async function callsOf(agent: TestAgent, sessionID: string) {
  const parts = (await messagesOf(agent, sessionID)).flatMap((message) => message.parts);
  return parts.flatMap((part) => (part.type === 'tool' ? [{ tool: part.tool, ...part.state }] : []));
}

export async function textOf(agent: TestAgent, sessionID: string) {
  const last = (await messagesOf(agent, sessionID)).at(-1);
  return last?.parts.flatMap((part) => (part.type === 'text' ? part.text : [])).join('');
}
