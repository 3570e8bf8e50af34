/*
 * Checks the work style from its domain object down to the configuration that a running agent
 * holds. Each test starts its own agent and core plugin, switches styles through `apply`, and
 * compares the permission section as JSON text, because the order of the keys counts as much as
 * their values. Planned faults make single updates fail, to show that the user's rules survive a
 * change that broke off.
 */
import type { AgentConfig } from '@vorn/agent-client';
import { expect, test } from 'vitest';
import { workStyleObject, type WorkStyle } from '../../contracts';
import { startCore, startLonelyAgent } from '../testing/startCore';
import { registerWorkStyle } from './registerWorkStyle';
import { REVIEW_FIRST_RULES } from './reviewFirstRules';

const REVIEW = 'human-in-the-loop';

/**
 * The user's rules are written before the core plugin starts, so the writer meets them as
 * something that was already there.
 */
async function startWorkStyle(permission?: AgentConfig['permission']) {
  const agent = await startLonelyAgent();
  const { global } = agent.client();
  if (permission) await global.config.update({ config: { permission } });
  const { core, log } = await startCore({ agent, register: (sdk) => registerWorkStyle(sdk) });
  const workStyle = core.domainObjects.get(workStyleObject)!;
  return {
    agent,
    log,
    workStyle,
    apply: (style: WorkStyle) => workStyle.methods.apply({ style }),
    /** With its order, on which the decisions of the agent depend. */
    section: async () => JSON.stringify((await global.config.get()).data.permission),
  };
}

/**
 * Mixes keys that the review rules also use (`bash`, `edit`) with keys they don't. The later `'*':
 * 'allow'` overrules `bash`, so giving this back means restoring places as well as values.
 */
const own = {
  bash: { '*>*': 'allow', '*': 'allow', 'rm *': 'deny' },
  '*': 'allow',
  edit: 'deny',
  'tracker_*': 'deny',
} as AgentConfig['permission'];

test.each([
  ['the user has no rules', undefined],
  ['one action is for everything', 'allow' as const],
  ['the user has rules of their own', own],
])('“High autonomy” gives back what was there when %s', async (_, permission) => {
  // The text after `apply(REVIEW)` is matched without its opening brace, since keys of the user
  // may stand before the rules. At the end a single `'allow'` has to be that string again, not `{
  // '*': 'allow' }`.
  const { apply, section, workStyle } = await startWorkStyle(permission);
  const before = await section();
  await apply(REVIEW);
  expect(await section()).toMatch(JSON.stringify(REVIEW_FIRST_RULES).slice(1));
  expect(workStyle.getState()).toEqual({ style: REVIEW });
  await apply('autonomous');
  expect(await section()).toBe(before);
});

// With these rules each switch takes two updates: one deletes the keys that have to move, one adds
// them at the end. Requests 1 and 2 belong to the way there, 3 and 4 to the way back.
test.each([1, 2, 3, 4])('the user’s rules come back although request %i of all fails once', async (failing) => {
  const { apply, section, agent } = await startWorkStyle(own);
  const before = await section();
  const applyAgain = async (style: WorkStyle) => {
    await apply(style).catch(() => apply(style));
  };
  // The first entry uses up the updates that are to pass, and the second fails the one after them.
  // For 1 there is nothing to let pass, so the first is left out.
  agent.planFaults([
    ...(failing > 1 ? [{ endpoint: 'global.config.update', times: failing - 1 }] : []),
    { endpoint: 'global.config.update', status: 500, times: 1 },
  ]);
  await applyAgain(REVIEW);
  expect(await section()).toContain(JSON.stringify(REVIEW_FIRST_RULES).slice(1));
  await applyAgain('autonomous');
  expect(await section()).toBe(before);
});

test('with “Review first” the agent asks before a command that writes, whatever the user’s rules were', async () => {
  const { apply, agent } = await startWorkStyle(own);
  await apply(REVIEW);
  const { session, permission } = agent.client();
  const { data: chat } = await session.create({});
  // Matches both `cat *`, which allows, and the later `*>*`, which asks; the last match decides.
  const text = '!tool bash {"command":"cat a > b"}';
  await session.promptAsync({ sessionID: chat.id, parts: [{ type: 'text', text }] });
  const asked = async () => (await permission.list({})).data.map((request) => request.permission);
  // The prompt returns before the tool is called, so the request has to be waited for.
  await expect.poll(asked).toEqual(['bash']);
});

test('what the user has changed since stays, and nothing is written twice', async () => {
  const { apply, section, workStyle, agent } = await startWorkStyle({ edit: 'allow' });
  expect(await workStyle.methods.conflicts()).toEqual({ keys: ['edit'] });
  // Started together but carried out in order, so the review rules are in force at the end.
  await Promise.all([apply(REVIEW), apply('autonomous'), apply(REVIEW)]);
  expect(await workStyle.methods.conflicts()).toEqual({ keys: [] });

  await agent.client().global.config.update({ config: { permission: { edit: 'deny' } } });
  const changed = await section();
  // The fault waits for the next update. Going back to autonomous sends none, because `edit` is
  // now `deny` and no longer the review rule, so the review after it is what fails.
  agent.planFaults([{ endpoint: 'global.config.update', status: 500 }]);
  await apply('autonomous');
  expect(await section()).toBe(changed);
  await expect(apply(REVIEW)).rejects.toMatchObject({ code: 'BUSINESS', message: 'This call fails on purpose.' });
  expect(workStyle.getState()).toEqual({ style: 'autonomous' });
});
