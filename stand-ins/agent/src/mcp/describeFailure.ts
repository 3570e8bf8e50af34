import { homedir } from 'node:os';
import type { McpEntry } from './McpConnection';

/** Why a server cannot be used, in words that help: where it is, and what it complained of. No secret is among them. */
export function describeFailure(error: unknown, entry: McpEntry, complaint: string): string {
  const { message, cause } = error instanceof Error ? error : new Error(String(error));
  if (entry.type === 'remote') {
    const { status, text } = (error as { data?: { status?: number; text?: unknown } } | undefined)?.data ?? {};
    const isWebPage = typeof text === 'string' && text.trimStart().startsWith('<');
    const reason = isWebPage
      ? `A website answers there, not an MCP server (HTTP ${status}).`
      : cause instanceof Error && cause.message
        ? cause.message
        : message;
    return URL.canParse(entry.url) ? `${addressOf(entry.url)}: ${reason}` : reason;
  }
  const lastWords = complaint.trim().split('\n').slice(-3).join('\n');
  const hasEnded = message.includes('Connection closed');
  const text = hasEnded ? lastWords || `${entry.command[0]} ended before it answered.` : message;
  // Those for all projects start there, where what belongs to a project is not found.
  const place =
    entry.cwd === homedir() ? `\nIt was started in ${entry.cwd}. With "cwd": "." it starts in the open folder.` : '';
  const secrets = Object.values(entry.environment ?? {}).filter((value) => value.length > 3);
  return secrets.reduce((shown, secret) => shown.replaceAll(secret, '••••••'), text) + place;
}

/** Without the query, which may hold a key. */
function addressOf(url: string): string {
  const { origin, pathname } = new URL(url);
  return origin + pathname;
}
