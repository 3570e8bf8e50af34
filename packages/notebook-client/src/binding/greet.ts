import { decodeFrame, encodeFrame } from '../protocol/frames';
import { NotebookRequestError } from '../protocol/NotebookRequestError';
import { FramedSocket } from '../socket/FramedSocket';
import type { Answer, Answers, Greeting } from '../socket/greetings';

/** How long a daemon may take to say who it is, or what it holds. */
const ANSWER_TIMEOUT_MS = 2_000;

/** Connects, says what for, and answers with the daemon's reply and the open connection. */
export async function greet<Type extends Greeting['type']>(
  socketPath: string,
  greeting: Extract<Greeting, { type: Type }>,
  timeout?: number,
): Promise<{ answer: Answers[Type]; socket: FramedSocket }> {
  const socket = await FramedSocket.connect(socketPath);
  socket.send(encodeFrame(greeting));
  return new Promise((resolve, reject) => {
    const timer = timeout && setTimeout(() => socket.destroy(), timeout);
    const stopWaiting = socket.onClose(() => {
      clearTimeout(timer);
      reject(new Error('The notebook runtime closed the connection.'));
    });
    socket.listen((frame) => {
      // What follows belongs to whoever listens next.
      socket.listen(undefined);
      stopWaiting();
      clearTimeout(timer);
      try {
        const { result, error } = decodeFrame<Answer>(frame).head;
        if (error) throw new NotebookRequestError(error.message, error.code);
        resolve({ answer: result as Answers[Type], socket });
      } catch (error) {
        socket.close();
        reject(error as Error);
      }
    });
  });
}

/** Asks one thing, and closes the connection. */
export async function ask<Type extends 'info' | 'list' | 'end'>(
  socketPath: string,
  greeting: Extract<Greeting, { type: Type }>,
): Promise<Answers[Type]> {
  const { answer, socket } = await greet(socketPath, greeting, ANSWER_TIMEOUT_MS);
  socket.close();
  return answer;
}
