/*
 * Runs the plan card and the composer together in a browser, over a made-up session whose agent
 * has written one plan. renderPlan replaces the session's outward calls with stubs that append to
 * a list, and the tests click or type and then compare that list or the visible state.
 */
import '@vorn/ui/styles.css';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { IMPLEMENT_PROMPT } from '../../runtime/plans/planFollowup';
import { type AgentSessionState, createEmptySessionState } from '../../runtime/state/AgentSessionState';
import { type SessionExtras, sessionExtras } from '../../runtime/thread/sessionExtras';
import { AgentSelectionContext } from '../../selection/agentSelection';
import { openChatWindow } from '../../testing/openChatWindow';
import { ComposerShell } from '../../composer/ComposerShell';
import { PlanCard } from './PlanCard';

/** A session of the agent that has written a plan. */
async function renderPlan(sessionId: string, { parentID, asks }: { parentID?: string; asks: boolean }) {
  const write = {
    id: 'p',
    type: 'tool',
    tool: 'write',
    callID: 'call',
    state: { status: 'completed', input: { filePath: '.vorn/plans/a.md', content: '# Greet' } },
  };
  // The finish value "stop" marks the reply as ended, so the plan counts as settled without a
  // plan_exit call.
  const reply = { id: 'm', info: { role: 'assistant', agent: 'plan', finish: 'stop' }, parts: [write] };
  const question = {
    id: `question of ${sessionId}`,
    sessionID: sessionId,
    questions: [{ questionKey: 'plan.followup.question' }],
  };
  // Keeps the calls in the order they were made, so a test can also tell that the agent was chosen
  // before the prompt went out.
  const done: string[] = [];
  const extras = sessionExtras.provide({
    session: { id: sessionId, ...(parentID && { parentID }) },
    state: {
      ...createEmptySessionState(sessionId),
      messageOrder: ['m'],
      messagesById: new Map([['m', reply]]),
    } as unknown as AgentSessionState,
    questions: asks ? { [question.id]: question } : {},
    replyToQuestion: async (id: string) => void done.push(`answered ${id}`),
  } as unknown as SessionExtras);
  const Chat = await openChatWindow();
  const onNew = async ({ content }: { content: readonly unknown[] }) => void done.push(JSON.stringify(content));
  const agents = { agent: 'plan', setAgent: (name: string) => void done.push(`chose ${name}`) };
  await render(
    <Chat thread={{ extras, onNew }}>
      <AgentSelectionContext value={agents as never}>
        <div data-vorn-agent-session="s">
          <PlanCard callId="call" />
          <ComposerShell />
        </div>
      </AgentSelectionContext>
    </Chat>,
  );
  await expect.element(page.getByRole('heading', { name: 'Greet' })).toBeVisible();
  return done;
}

/**
 * A locator is looked up when it is used, so one constant serves each test's own render.
 */
const approve = page.getByRole('button', { name: 'Approve' });

// Approvals live in a store shared by the whole module, keyed by session and call. The call is the
// same throughout, so each test needs a session id of its own, or it would find the plan already
// approved.
it('a plan that waits for no answer is approved with a prompt to the agent for code', async () => {
  const done = await renderPlan('chat', { asks: false });
  await approve.click();
  await expect.element(page.getByText('Approved')).toBeVisible();
  expect(done).toEqual(['chose code', expect.stringContaining(IMPLEMENT_PROMPT)]);
});

it('a subagent takes no prompt: its plan can be approved only while it asks', async () => {
  await renderPlan('subagent', { parentID: 'chat', asks: false });
  await expect.element(approve).not.toBeInTheDocument();
});

// The exact list matters: an entry "chose code" would mean that the chat's agent had been
// switched.
it("a subagent that asks about its plan is answered, and its chat's agent stays", async () => {
  const done = await renderPlan('asking', { parentID: 'chat', asks: true });
  await approve.click();
  await expect.element(page.getByText('Approved')).toBeVisible();
  expect(done).toEqual(['answered question of asking']);
});

// Starts from the message box and checks where the focus ends up after both keys.
it('a plan that waits is one Tab and Enter away from the message', async () => {
  await renderPlan('by-key', { asks: true });
  await page.getByRole('textbox', { name: 'Message input' }).click();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(approve).toHaveFocus();
});
