/*
 * Pins down the setup text for each client and the address given while the endpoint is down. JSON
 * setups are parsed before they are compared, so their indentation may change, while the plain
 * text, command and TOML ones must match to the character.
 */
import { expect, test } from 'vitest';
import { externalAppsEndpointUrl, externalClientSetup } from './externalClientSetup';

const url = 'http://127.0.0.1:9352/mcp';
/**
 * The token is `t`, so the header value to expect is `Bearer t`.
 */
const codeFor = (kind: Parameters<typeof externalClientSetup>[0]) => externalClientSetup(kind, url, 't').code;
const headers = { Authorization: 'Bearer t' };

test('each app finds the server and its token in the form that it reads', () => {
  expect(codeFor('generic')).toBe(`Transport: Streamable HTTP\nURL: ${url}\nHeader: Authorization: Bearer t`);
  expect(JSON.parse(codeFor('cursor'))).toEqual({ mcpServers: { 'vorn-desktop': { url, headers } } });
  expect(codeFor('claude-code')).toBe(
    `claude mcp add --transport http vorn-desktop ${url} --header "Authorization: Bearer t"`,
  );
  expect(codeFor('codex')).toBe(
    `[mcp_servers.vorn-desktop]\nurl = "${url}"\nhttp_headers = { "Authorization" = "Bearer t" }`,
  );
  expect(JSON.parse(codeFor('vscode'))).toEqual({ servers: { 'vorn-desktop': { type: 'http', url, headers } } });
  // Only the server's own entry is compared here, not the whole object.
  expect(JSON.parse(codeFor('claude-desktop')).mcpServers['vorn-desktop']).toEqual({
    command: 'npx',
    args: ['-y', 'mcp-remote', url, '--header', 'Authorization:Bearer t'],
  });
});

test('while nothing listens, the address is where the endpoint will be', () => {
  // Any status but `running` takes the same path: the address is built from port 9400.
  const listener = { status: 'error', message: 'Taken' } as const;
  expect(externalAppsEndpointUrl({ listener, port: 9400 })).toBe('http://127.0.0.1:9400/mcp');
});
