import type { AssistantMessageInfo, SessionModelUsage } from '@vorn/agent-client';
import type { ReadableMessages, Sessions } from './Sessions';

type Figures = SessionModelUsage['totals'];
type Use = Pick<AssistantMessageInfo, 'providerID' | 'modelID' | 'cost' | 'tokens'>;

/** What each finished message used; nothing, for a prompt. Windows ask after each answer, and then only that one is read. */
const knownUses = new WeakMap<ReadableMessages, Map<string, Use[]>>();

const noFigures = (): Figures => ({
  steps: 0,
  cost: 0,
  tokens: { input: 0, output: 0, reasoning: 0, cache: { read: 0, write: 0 } },
});

/** What a session and its subagents used of each model. */
export function modelUsage(sessionID: string, sessions: Sessions): SessionModelUsage {
  const family = familyOf(sessionID, sessions);
  const totals = noFigures();
  const models = new Map<string, SessionModelUsage['models'][number]>();
  for (const use of family.flatMap((id) => usesIn(sessions.messages(id)))) {
    const { providerID, modelID } = use;
    const key = `${providerID}/${modelID}`;
    const figures = models.get(key) ?? { providerID, modelID, ...noFigures() };
    models.set(key, figures);
    add(figures, use);
    add(totals, use);
  }
  return { sessionIDs: family, totals, models: [...models.values()] };
}

const familyOf = (id: string, sessions: Sessions): string[] => [
  id,
  ...sessions.childrenOf(id).flatMap((child) => familyOf(child.id, sessions)),
];

function usesIn(messages: ReadableMessages): Use[] {
  const uses = knownUses.get(messages) ?? new Map<string, Use[]>();
  knownUses.set(messages, uses);
  for (const { info } of messages.newestFirst(messages.ids.filter((id) => !uses.has(id)))) {
    if (info.role === 'user') {
      uses.set(info.id, []);
    } else if (info.time.completed !== undefined) {
      const { providerID, modelID, cost, tokens } = info;
      uses.set(info.id, [{ providerID, modelID, cost, tokens }]);
    }
  }
  return messages.ids.flatMap((id) => uses.get(id) ?? []);
}

function add(figures: Figures, { cost, tokens }: Use): void {
  figures.steps += 1;
  figures.cost += cost;
  figures.tokens.input += tokens.input;
  figures.tokens.output += tokens.output;
  figures.tokens.reasoning += tokens.reasoning;
  figures.tokens.cache.read += tokens.cache.read;
  figures.tokens.cache.write += tokens.cache.write;
}
