/*
 * Gathers statuses, permission requests and questions from the server into one snapshot. Each is
 * asked for without a folder and once per folder, all at the same time, and failures cost only
 * their own answers.
 */
import type { ChatClient } from './ChatClient';
import type { ActivitySnapshot, PendingRequest } from './ChatStore';

/** Asks the server what its chats do: in general, and in each of the folders. */
export async function readActivitySnapshot(
  client: Pick<ChatClient, 'statuses' | 'pendingPermissions' | 'pendingQuestions'>,
  directories: readonly string[],
): Promise<ActivitySnapshot> {
  const sources = [undefined, ...directories];
  // With two folders there are three requests. If one fails, two answers remain and `complete` is
  // false, which tells that chats may be absent without being idle.
  const answerOf = async <Answer>(ask: (directory?: string) => Promise<Answer>) => {
    const results = await Promise.allSettled(sources.map((directory) => ask(directory)));
    const answers = results.flatMap((result, index) =>
      result.status === 'fulfilled' ? [{ directory: sources[index], answer: result.value }] : [],
    );
    return { answers, complete: answers.length === sources.length };
  };
  // The methods are handed over without their client, so they must not depend on `this`.
  const [statuses, permissions, questions] = await Promise.all([
    answerOf(client.statuses),
    answerOf(client.pendingPermissions),
    answerOf(client.pendingQuestions),
  ]);

  const found: Record<string, string> = {};
  const note = (directory: string | undefined, ids: readonly string[]) => {
    // The general answer names no folder. Where a chat turns up repeatedly, the later note wins.
    if (directory !== undefined) for (const id of ids) found[id] = directory;
  };
  for (const { directory, answer } of statuses.answers) note(directory, Object.keys(answer));
  for (const { directory, answer } of [...permissions.answers, ...questions.answers]) {
    note(
      directory,
      answer.map(({ sessionID }) => sessionID),
    );
  }
  // Undefined means that nobody answered; an empty list means that nothing is pending.
  const requestsOf = ({ answers, complete }: { answers: { answer: PendingRequest[] }[]; complete: boolean }) =>
    answers.length > 0 ? { requests: answers.flatMap(({ answer }) => answer), complete } : undefined;
  return {
    statuses:
      statuses.answers.length > 0
        ? { byChat: Object.assign({}, ...statuses.answers.map(({ answer }) => answer)), complete: statuses.complete }
        : undefined,
    permissions: requestsOf(permissions),
    questions: requestsOf(questions),
    directories: found,
  };
}
