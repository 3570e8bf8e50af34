export const DIRECTORY_HEADER = 'x-vorn-directory';
export const WORKSPACE_HEADER = 'x-vorn-workspace';

type Scope = { directory?: string; workspace?: string };
type Encoder = (value: string) => string;

/** What the query says for a scope header: the client's own value as it is written, or else what the header holds. */
export function resolveDirectoryHeader(
  header: string | null,
  option: string | undefined,
  encode?: Encoder,
): string | undefined {
  if (!header) return undefined;
  if (option && (header === option || header === encode?.(option))) return option;
  return header;
}

/**
 * Requests that only read name their folder in the address, so that a page can send them without asking the server for
 * permission first.
 */
export function moveDirectoryHeadersToQuery(request: Request, { directory, workspace }: Scope): Request {
  if (request.method !== 'GET' && request.method !== 'HEAD') return request;
  const url = new URL(request.url);
  const scope = {
    directory: resolveDirectoryHeader(request.headers.get(DIRECTORY_HEADER), directory, encodeURIComponent),
    workspace: resolveDirectoryHeader(request.headers.get(WORKSPACE_HEADER), workspace),
  };
  if (!scope.directory && !scope.workspace) return request;

  for (const [name, value] of Object.entries(scope)) {
    if (!value) continue;
    const names = url.pathname.startsWith('/api/') ? [name, `location[${name}]`] : [name];
    for (const queryName of names) if (!url.searchParams.has(queryName)) url.searchParams.set(queryName, value);
  }
  const moved = new Request(url, request);
  moved.headers.delete(DIRECTORY_HEADER);
  moved.headers.delete(WORKSPACE_HEADER);
  return moved;
}
