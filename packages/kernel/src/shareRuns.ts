/**
 * Has a question run once at a time for each input. All who ask meanwhile share one run after it: however many ask, no two
 * runs do the same work side by side, and nobody gets an answer from before they asked.
 */
export function shareRuns<Input, Output>(run: (input: Input) => Promise<Output>): (input: Input) => Promise<Output> {
  const running = new Map<string, Promise<Output>>();
  const waiting = new Map<string, Promise<Output>>();
  return (input) => {
    const key = JSON.stringify(input);
    const begin = () => {
      waiting.delete(key);
      const answer = run(input);
      const end = () => void running.delete(key);
      running.set(key, answer);
      answer.then(end, end);
      return answer;
    };
    const last = running.get(key);
    const next = waiting.get(key) ?? last?.then(begin, begin);
    if (!next) return begin();
    waiting.set(key, next);
    return next;
  };
}
