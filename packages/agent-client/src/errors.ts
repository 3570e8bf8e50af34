/** A call that the agent server refused. `cause.status` is the HTTP status. */
export class AgentCallError extends Error {
  override readonly name = 'AgentCallError';

  constructor(
    readonly body: unknown,
    response: Response,
  ) {
    super(messageOf(body) ?? `The agent server answered ${response.status} ${response.statusText}`.trim(), {
      cause: { status: response.status, body },
    });
  }
}

/** What a failed call rejects with: errors stay as they are, an error answer becomes an error. */
export function toCallError(failure: unknown, response: Response | undefined): unknown {
  return failure instanceof Error || !response ? failure : new AgentCallError(failure, response);
}

function messageOf(body: unknown): string | undefined {
  if (typeof body === 'string' && body !== '') return body;
  if (typeof body !== 'object' || body === null) return undefined;
  const { data, message, error } = body as { data?: { message?: unknown }; message?: unknown; error?: unknown };
  return [data?.message, message, error].find((text): text is string => typeof text === 'string' && text !== '');
}
