/*
 * Runs an agent against a temporary state folder and checks that signing in brings the gateway's
 * models, that their price is charged, and that a session can be summarized.
 */
import { expect, test } from 'vitest';
import { createFolder, startTestAgent, textOf } from '../testing/testAgent';

test('whoever is signed in has the gateway’s models, pays their price, and gets a summary', async () => {
  const { path: state, write } = createFolder();
  const agent = await startTestAgent({ state });
  const count = async () => Object.keys((await agent.api.provider.list()).data!.all[0]!.models).length;
  expect(await count()).toBe(1);
  // Written while the agent runs, so the second count shows that signing in needs no restart.
  write({ 'vorn/account.json': JSON.stringify({ signedIn: true, organizationID: null }) });
  expect(await count()).toBeGreaterThan(300);

  const { data: session } = await agent.api.session.create({});
  const model = { providerID: 'vorn', modelID: 'anthropic/claude-sonnet' };
  const parts = [{ type: 'text' as const, text: '!say Well\n!tokens {"input":100000,"output":20000}' }];
  await agent.api.session.prompt({ sessionID: session.id, parts, model });
  const { data: usage } = await agent.api.vorncode.sessionModelUsage({ sessionID: session.id });
  // Input costs a fifth of the output price of 15 dollars a million: 100,000 × 3 and 20,000 × 15
  // per million give 0.3 each.
  expect(usage.totals.cost).toBeCloseTo(0.6);

  await agent.api.session.summarize({ sessionID: session.id, ...model });
  expect(await textOf(agent, session.id)).toContain('You asked:\n\n- !say Well');
});
