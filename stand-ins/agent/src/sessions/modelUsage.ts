import type { SessionModelUsage, TokenUsage } from '@vorn/agent-client';
import type { Sessions } from './Sessions';

type Figures = SessionModelUsage['totals'];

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
  for (const { info } of family.flatMap((id) => sessions.messages(id).all())) {
    if (info.role !== 'assistant' || info.time.completed === undefined) continue;
    const { providerID, modelID } = info;
    const key = `${providerID}/${modelID}`;
    const figures = models.get(key) ?? { providerID, modelID, ...noFigures() };
    models.set(key, figures);
    add(figures, info);
    add(totals, info);
  }
  return { sessionIDs: family, totals, models: [...models.values()] };
}

const familyOf = (id: string, sessions: Sessions): string[] => [
  id,
  ...sessions.childrenOf(id).flatMap((child) => familyOf(child.id, sessions)),
];

function add(figures: Figures, { cost, tokens }: { cost: number; tokens: TokenUsage }): void {
  figures.steps += 1;
  figures.cost += cost;
  figures.tokens.input += tokens.input;
  figures.tokens.output += tokens.output;
  figures.tokens.reasoning += tokens.reasoning;
  figures.tokens.cache.read += tokens.cache.read;
  figures.tokens.cache.write += tokens.cache.write;
}
