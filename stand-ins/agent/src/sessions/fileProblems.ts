import { messageOf } from '../http/errors';

type FileProblem = { sentence: string; reason: string };
const problems: FileProblem[] = [];
const problemListeners = new Set<(problem: FileProblem) => void>();

/** What was found wrong since the agent started with its own files, and with those that a person wrote for it. */
export const fileProblems = {
  all: (): readonly FileProblem[] => problems,
  subscribe(listener: (problem: FileProblem) => void): () => void {
    problemListeners.add(listener);
    return () => void problemListeners.delete(listener);
  },
  add(sentence: string, error: unknown): void {
    if (problems.some((known) => known.sentence === sentence)) return;
    console.error(sentence, error);
    const problem = { sentence, reason: messageOf(error) };
    problems.push(problem);
    for (const listener of problemListeners) listener(problem);
  },
};
