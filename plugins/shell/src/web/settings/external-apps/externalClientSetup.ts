/*
 * Turns an endpoint address and a token into the text with which an outside client is set up.
 * `setups` holds a label, a description and a code builder for each kind; externalClientSetup
 * picks the entry, puts the bearer prefix before the token and runs the builder.
 * externalAppsEndpointUrl supplies the address to pass in. Nothing is kept between calls, so the
 * text can be built afresh on each render.
 */
import type { ExternalAppsState } from '@vorn/plugin-core/contracts';

/**
 * The type below is derived from this list, so a kind added here fails to type-check until
 * `setups` has an entry for it. The labels follow this order too.
 */
export const externalClientKinds = ['generic', 'cursor', 'claude-code', 'codex', 'vscode', 'claude-desktop'] as const;
export type ExternalClientKind = (typeof externalClientKinds)[number];

/**
 * Names the server in every setup but the generic one; the tests spell it out as well.
 */
const SERVER_NAME = 'vorn-desktop';

interface ClientSetup {
  label: string;
  description: string;
  /** The text to copy. */
  code: (url: string, bearer: string) => string;
}

const json = (value: object) => JSON.stringify(value, null, 2);

const setups: Readonly<Record<ExternalClientKind, ClientSetup>> = {
  generic: {
    label: 'Any MCP client',
    description: 'Add an MCP server with these settings. Apps may call it a remote, HTTP or Streamable HTTP server.',
    code: (url, bearer) => `Transport: Streamable HTTP\nURL: ${url}\nHeader: Authorization: ${bearer}`,
  },
  cursor: {
    label: 'Cursor',
    description: 'Add to ~/.cursor/mcp.json.',
    // The second parameter is called `Authorization` because the shorthand property takes the
    // header's name from it; renaming it would rename the header.
    code: (url, Authorization) => json({ mcpServers: { [SERVER_NAME]: { url, headers: { Authorization } } } }),
  },
  'claude-code': {
    label: 'Claude Code',
    description: 'Run in a terminal.',
    code: (url, bearer) => `claude mcp add --transport http ${SERVER_NAME} ${url} --header "Authorization: ${bearer}"`,
  },
  codex: {
    label: 'Codex',
    description: 'Add to ~/.codex/config.toml (shared by the Codex CLI, IDE extension and app).',
    code: (url, bearer) =>
      `[mcp_servers.${SERVER_NAME}]\nurl = "${url}"\nhttp_headers = { "Authorization" = "${bearer}" }`,
  },
  vscode: {
    label: 'VS Code',
    description: 'Add to .vscode/mcp.json or your user MCP configuration.',
    // Here too the parameter's name becomes the header's name.
    code: (url, Authorization) =>
      json({ servers: { [SERVER_NAME]: { type: 'http', url, headers: { Authorization } } } }),
  },
  'claude-desktop': {
    label: 'Claude Desktop',
    description:
      'Add to claude_desktop_config.json. Uses the third-party mcp-remote package (requires Node.js), since Claude Desktop only starts local servers.',
    // Without a blank: the app hands its arguments on through a shell that would cut there.
    code: (url, bearer) =>
      json({
        mcpServers: {
          [SERVER_NAME]: { command: 'npx', args: ['-y', 'mcp-remote', url, '--header', `Authorization:${bearer}`] },
        },
      }),
  },
};

/**
 * Object.fromEntries gives plain string keys, hence the cast. It holds because the map runs over
 * every kind.
 */
export const externalClientLabels = Object.fromEntries(
  externalClientKinds.map((kind) => [kind, setups[kind].label]),
) as Readonly<Record<ExternalClientKind, string>>;

/** How an outside app is told of this program's tools. */
export function externalClientSetup(kind: ExternalClientKind, url: string, token: string) {
  const { label, description, code } = setups[kind];
  // The prefix is added here once for all builders: token `t` reaches them as `Bearer t`, so none
  // may add it again.
  return { kind, label, description, code: code(url, `Bearer ${token}`) };
}

/** Where the endpoint is, or will be once it runs. */
export const externalAppsEndpointUrl = ({ listener, port }: Pick<ExternalAppsState, 'listener' | 'port'>): string =>
  listener.status === 'running' ? listener.url : `http://127.0.0.1:${port}/mcp`;
