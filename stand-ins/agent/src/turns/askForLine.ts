/*
 * Sends one request without tools to a model and returns the first line of the trimmed text that
 * it streams back, or an empty string when there is none.
 */
import type { ResolvedModel } from '../models/Providers';

/** One line of a model about a text, outside of every conversation. */
export async function askForLine(
  model: ResolvedModel,
  request: { system: string; text: string; signal: AbortSignal },
): Promise<string> {
  const { system, text, signal } = request;
  let answer = '';
  const chunks = model.stream({
    system,
    conversation: () => [{ role: 'user', content: [{ type: 'text', text }] }],
    tools: [],
    mustCallTool: false,
    attempt: 1,
    signal,
  });
  for await (const chunk of chunks) {
    if (chunk.type === 'text') answer += chunk.text;
    // An end chunk that carries thoughts discards the text gathered before it.
    if (chunk.type === 'end' && chunk.thoughts !== undefined) answer = '';
  }
  return answer.trim().split('\n')[0] ?? '';
}
