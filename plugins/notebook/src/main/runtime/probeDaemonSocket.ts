/*
 * Tries one connection to the endpoint and closes it at once, without asking who answers. The
 * promise does not reject on a connection error: the outcome is told by the status, with a reason
 * where it stays unclear.
 */
import { connect } from 'node:net';

export type SocketProbe = { status: 'occupied' | 'absent' } | { status: 'unreachable'; reason: string };

const TIMEOUT_MS = 2_000;

/** Whether anything listens on the endpoint, whatever it is. */
export function probeDaemonSocket(socketPath: string): Promise<SocketProbe> {
  return new Promise((resolve) => {
    const socket = connect(socketPath);
    const answer = (probe: SocketProbe) => {
      socket.destroy();
      resolve(probe);
    };
    socket.setTimeout(TIMEOUT_MS, () =>
      answer({
        status: 'unreachable',
        reason: `The notebook runtime endpoint did not respond: ${socketPath}. Retry when the runtime is ready.`,
      }),
    );
    socket.on('connect', () => answer({ status: 'occupied' }));
    // A missing socket file and one that nobody listens on both mean absent. Other errors, such as
    // a denied access, prove nothing about a listener and count as unreachable.
    socket.on('error', ({ code, message }: NodeJS.ErrnoException) =>
      answer(
        code === 'ENOENT' || code === 'ECONNREFUSED'
          ? { status: 'absent' }
          : {
              status: 'unreachable',
              reason: `Could not access the notebook runtime endpoint ${socketPath}: ${message}`,
            },
      ),
    );
  });
}
