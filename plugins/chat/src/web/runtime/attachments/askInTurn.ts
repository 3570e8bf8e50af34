/**
 * Passes questions through a worker strictly in order, so replies need no ids: the worker chains
 * each search behind the last, and the asking side hands each reply to the promise that has waited
 * longest. The worker starts with the first question, ends once nobody waits, and is started anew
 * for a later question.
 */
type Reply<Answer> = { answer: Answer } | { error: unknown };

/** Answers the questions of `askInTurn` within its worker. */
export function answerInTurn<Question, Answer>(find: (question: Question) => Promise<Answer>): void {
  let last: Promise<void> = Promise.resolve();
  addEventListener('message', ({ data }: MessageEvent<Question>) => {
    const reply = (message: Reply<Answer>) => postMessage(message);
    // Both outcomes are handled here, so the chain goes on after a question that failed.
    last = last
      .then(() => find(data))
      .then(
        (answer) => reply({ answer }),
        (error: unknown) => reply({ error }),
      );
  });
}

/** Has a worker answer questions, one after the other. It runs as long as there is one. */
export function askInTurn<Question, Answer>(
  WorkerOfQuestions: new () => Worker,
): (question: Question) => Promise<Answer> {
  let worker: Worker | undefined;
  const waiting: ((reply: Reply<Answer>) => void)[] = [];
  const start = () => {
    const started = new WorkerOfQuestions();
    started.onmessage = ({ data }: MessageEvent<Reply<Answer>>) => {
      waiting.shift()?.(data);
      if (waiting.length > 0) return;
      started.terminate();
      worker = undefined;
    };
    return started;
  };
  return (question) => {
    worker ??= start();
    worker.postMessage(question);
    return new Promise((resolve, reject) =>
      waiting.push((reply) => ('error' in reply ? reject(reply.error as Error) : resolve(reply.answer))),
    );
  };
}
