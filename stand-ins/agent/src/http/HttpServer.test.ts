import { request } from 'node:http';
import { expect, test } from 'vitest';
import { startTestAgent } from '../testing/testAgent';

const credentials = { authorization: `Basic ${btoa('vorn:secret')}` };

test.each<[string, string, RequestInit, number]>([
  ['without credentials', '/global/health', {}, 401],
  ['with a wrong password', '/global/health', { headers: { authorization: `Basic ${btoa('vorn:secreT')}` } }, 401],
  ['with credentials', '/global/health', { headers: credentials }, 200],
  ['an unknown address', '/nowhere', { headers: credentials }, 404],
  ['an unknown session', '/session/ses_1', { headers: credentials }, 404],
  ['an unknown query field', '/session/status?limit=1', { headers: credentials }, 400],
  ['an unknown field', '/session', { method: 'POST', headers: credentials, body: '{"name":"x"}' }, 400],
  ['a missing field', '/telemetry/setEnabled', { method: 'POST', headers: credentials, body: '{}' }, 400],
  ['a broken body', '/session', { method: 'POST', headers: credentials, body: '{' }, 400],
  ['a request without a body', '/session', { method: 'POST', headers: credentials }, 200],
])('a call %s (%s) is answered by its status', async (_name, path, init, status) => {
  const agent = await startTestAgent();
  const response = await fetch(agent.url + path, init);
  expect(response.status).toBe(status);
  if (status >= 400) expect(await response.json()).toMatchObject({ data: { message: expect.any(String) } });
});

test.each([
  ['evil.example', 403],
  ['127.0.0.1.evil.example', 403],
  ['localhost', 200],
  ['w1.agent.localhost', 200],
])('under the host name %s the answer is %i', async (host, status) => {
  const { url } = await startTestAgent();
  const answered = await new Promise((resolve) => {
    const headers = { ...credentials, host: `${host}:${new URL(url).port}` };
    request(`${url}/global/health`, { headers }, (response) => resolve(response.resume().statusCode)).end();
  });
  expect(answered).toBe(status);
});

test('pages of the allowed origins may call and see the cursor, others may not', async () => {
  const agent = await startTestAgent({ corsOrigins: ['http://app.localhost'] });
  const preflight = (origin: string) =>
    fetch(`${agent.url}/session`, {
      method: 'OPTIONS',
      headers: { origin, 'access-control-request-method': 'PATCH' },
    });
  const allowed = await preflight('http://app.localhost');
  expect(allowed.status).toBe(204);
  expect(Object.fromEntries(allowed.headers)).toMatchObject({
    'access-control-allow-origin': 'http://app.localhost',
    'access-control-allow-methods': expect.stringContaining('PATCH'),
    'access-control-allow-headers': expect.stringContaining('x-vorn-directory'),
    'access-control-expose-headers': 'x-next-cursor, retry-after',
  });
  expect((await preflight('http://other.localhost')).headers.has('access-control-allow-origin')).toBe(false);
});

test('a taken port is refused', async () => {
  const agent = await startTestAgent();
  await expect(startTestAgent({ port: Number(new URL(agent.url).port) })).rejects.toThrow('EADDRINUSE');
});

test('the sign-in page approves the sign-in that waits for it', async () => {
  const { api, url } = await startTestAgent();
  const { data: attempt } = await api.provider.oauth.authorize({ providerID: 'vorn', method: 0 });
  expect(new URL(attempt.url)).toMatchObject({ origin: url, search: '?code=ABCD-1234' });
  const { attemptID } = attempt;
  const approved = api.provider.oauth.callback({ providerID: 'vorn', method: 0, attemptID });
  await expect(api.vorn.profile()).rejects.toMatchObject({ cause: { status: 401 } });

  const page = await fetch(attempt.url);
  expect(await page.text()).toContain('ABCD-1234');
  expect((await api.vorn.authStatus()).data).toMatchObject({ authenticated: false });
  expect((await fetch(`${attempt.url}&approve=yes`)).status).toBe(200);
  await approved;
  expect((await api.vorn.authStatus()).data).toMatchObject({ authenticated: true, uts: { state: 'signed_in' } });
  expect((await api.vorn.profile()).data?.profile.email).toBe('sam@example.com');
  await api.auth.remove({ providerID: 'vorn' });
  expect((await api.vorn.authStatus()).data).toMatchObject({ authenticated: false });
});

test('a cancelled sign-in fails for whoever waits', async () => {
  const { api } = await startTestAgent();
  const { data } = await api.provider.oauth.authorize({ providerID: 'vorn', method: 0 });
  const attemptID = data.attemptID!;
  const waiting = api.provider.oauth.callback({ providerID: 'vorn', method: 0, attemptID });
  const failure = expect(waiting).rejects.toThrow('The sign-in was cancelled.');
  await api.provider.oauth.cancel({ providerID: 'vorn', attemptID });
  await failure;
});

test('an instance tells when it is dropped', async () => {
  const agent = await startTestAgent();
  await agent.api.instance.dispose({ directory: agent.folder.path });
  expect(await agent.event('server.instance.disposed')).toEqual({ directory: agent.folder.path });
});
