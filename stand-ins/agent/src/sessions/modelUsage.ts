import type { AgentMessage, AgentMessageInfo, SessionModelUsage } from '@vorn/agent-client';
import type { ReadableMessages, Sessions } from './Sessions';

type Figures = SessionModelUsage['totals'];
type Use = SessionModelUsage['models'][number];

/** What each finished message used; nothing, for a prompt. Windows ask after each answer, and then only that one is read. */
const knownUses = new WeakMap<ReadableMessages, Map<string, Use[]>>();

const noFigures = (): Figures => ({
  steps: 0,
  cost: 0,
  tokens: { input: 0, output: 0, reasoning: 0, cache: { read: 0, write: 0 } },
});

/** What a session and its subagents used of each model, also for answers that are gone. */
export function modelUsage(sessionID: string, sessions: Sessions): SessionModelUsage {
  const family = familyOf(sessionID, sessions);
  const uses = family.flatMap((id) => [...usesIn(sessions.messages(id)), ...(sessions.get(id).usedByRemoved ?? [])]);
  const totals = noFigures();
  for (const use of uses) add(totals, use);
  return { sessionIDs: family, totals, models: sumUpModels(uses) };
}

/** What a session remembers of answers that it loses: they were paid for all the same. */
export function rememberUse(known: readonly Use[] = [], lost: Iterable<AgentMessage>): Use[] {
  const uses = [...lost].flatMap(({ info }) => usesOf(info));
  return sumUpModels([...known, ...uses.filter(({ cost, tokens }) => cost + tokens.input + tokens.output > 0)]);
}

/** One for each model. */
function sumUpModels(uses: readonly Use[]): Use[] {
  const models = new Map<string, Use>();
  for (const use of uses) {
    const { providerID, modelID } = use;
    const key = `${providerID}/${modelID}`;
    const figures = models.get(key) ?? { providerID, modelID, ...noFigures() };
    models.set(key, figures);
    add(figures, use);
  }
  return [...models.values()];
}

const familyOf = (id: string, sessions: Sessions): string[] => [
  id,
  ...sessions.childrenOf(id).flatMap((child) => familyOf(child.id, sessions)),
];

function usesIn(messages: ReadableMessages): Use[] {
  const uses = knownUses.get(messages) ?? new Map<string, Use[]>();
  knownUses.set(messages, uses);
  for (const { info } of messages.newestFirst(messages.ids.filter((id) => !uses.has(id)))) {
    if (info.role === 'user' || info.time.completed !== undefined) uses.set(info.id, usesOf(info));
  }
  return messages.ids.flatMap((id) => uses.get(id) ?? []);
}

function usesOf(info: AgentMessageInfo): Use[] {
  if (info.role === 'user') return [];
  const { providerID, modelID, cost, tokens } = info;
  return [{ providerID, modelID, steps: 1, cost, tokens }];
}

function add(figures: Figures, { steps, cost, tokens }: Figures): void {
  figures.steps += steps;
  figures.cost += cost;
  figures.tokens.input += tokens.input;
  figures.tokens.output += tokens.output;
  figures.tokens.reasoning += tokens.reasoning;
  figures.tokens.cache.read += tokens.cache.read;
  figures.tokens.cache.write += tokens.cache.write;
}
