/*
 * Builds both tool surfaces over one catalog with a single tool and checks what each kind of
 * caller can see, claim and run. The recorded run contexts show whether the tool really ran and on
 * whose behalf. Sign-in is a plain flag that the tests flip, while the declined sign-ins and the
 * catalog are the real classes.
 */
import { expect, test } from 'vitest';
import { z } from 'zod';
import { defineTool, ToolMetadata, type ToolRunContext } from '../../../contracts';
import { CALLER_KEY } from './callerStamp';
import { DeclinedSignIns } from './DeclinedSignIns';
import { ToolCatalog, type ToolSource } from './ToolCatalog';
import { createAgentToolSurface, createExternalToolSurface } from './toolSurfaces';

/** One tool, for the agent and for outside apps. */
function serve(metadata: Partial<ToolMetadata>, input = z.strictObject({})) {
  // One entry per run; an empty list proves that a call was refused before it reached the tool.
  const contexts: ToolRunContext[] = [];
  const implementation = defineTool({
    description: 'Answers.',
    input,
    run(_input, context) {
      contexts.push(context);
      return 'done';
    },
  });
  const contribution = {
    key: 'acme.one/answer',
    id: 'answer',
    pluginId: 'acme.one',
    metadata: ToolMetadata.parse({ title: 'Answer', external: true, ...metadata }),
    implementation,
  };
  // The cast allows a source with just the two members given here.
  const source = { list: () => [contribution], subscribe: () => () => {} } as unknown as ToolSource;
  const catalog = new ToolCatalog(source, { warn() {} });
  // Read anew through the policy at each call, so a test can sign the person in halfway.
  const person = { isSignedIn: false };
  const declinedSignIns = new DeclinedSignIns();
  const policy = {
    isSignedIn: () => person.isSignedIn,
    stampOfChat: () => ({ workSessionId: 'session-1', workspaceId: null }),
    declinedSignIns,
  };
  const agent = createAgentToolSurface(catalog, policy);
  const { signal } = new AbortController();
  return {
    contexts,
    person,
    declinedSignIns,
    agent,
    outside: createExternalToolSurface(catalog, policy),
    call: async (surface = agent, args = {}) => {
      const { content, isError } = await surface.callTool('acme_one_answer', args, signal);
      // Results arrive as JSON text, which is why a successful 'done' reads `ok: "done"`, quotes
      // included.
      return `${isError ? 'failed' : 'ok'}: ${content[0]?.text}`;
    },
  };
}

const stamp = { [CALLER_KEY]: { version: 1, sessionId: 'chat-1', callId: 'call-1' } };

test('a call belongs to the chat that the agent names; an outside app cannot claim one', async () => {
  const { agent, outside, call, contexts } = serve({});
  // Both succeed although the tool's strict input knows no such key: the stamp is taken out before
  // the check for either caller.
  expect([await call(agent, stamp), await call(outside, stamp)]).toEqual(['ok: "done"', 'ok: "done"']);
  // The agent's stamp is filled up with the work session that the policy gives for the chat; the
  // outside app's stamp is dropped.
  expect(contexts).toMatchObject([
    { chatId: 'chat-1', callId: 'call-1', workSessionId: 'session-1', external: false },
    { chatId: null, callId: null, workSessionId: null, external: true },
  ]);
});

test('a tool that needs a sign-in waits for it, goes when the person declines, and comes back with the sign-in', async () => {
  const { agent, call, contexts, person, declinedSignIns } = serve({ requiresSignIn: true });
  expect(await call()).toMatch(/^failed: \[desktop:sign-in-required\] /);
  declinedSignIns.decline('acme.one');
  // Declining removes the tool from the list, yet a call by name still gets the reason and not
  // "Unknown tool".
  expect(agent.listTools()).toEqual([]);
  expect(await call()).toMatch(/^failed: \[desktop:sign-in-declined\] /);
  expect(contexts).toEqual([]);
  person.isSignedIn = true;
  // Both steps are needed: the list depends on the declined sign-ins alone, the call on being
  // signed in.
  declinedSignIns.clear();
  expect(agent.listTools()).toHaveLength(1);
  expect(await call()).toBe('ok: "done"');
});

test("input that cannot be used is the caller's to read", async () => {
  // An asynchronous check that throws makes the parse itself reject instead of reporting invalid
  // input, which is the other path to a failed result.
  const broken = z.strictObject({}).refine(async () => {
    throw new Error('The check broke.');
  });
  const { call, contexts } = serve({}, broken);
  expect(await call()).toBe('failed: The check broke.');
  expect(await serve({}).call(undefined, { extra: 1 })).toMatch(/^failed: Invalid input for acme_one_answer: .*extra/);
  expect(contexts).toEqual([]);
});
