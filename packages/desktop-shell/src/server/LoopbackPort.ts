import { type AddressInfo, createServer, type Server, type Socket } from 'node:net';

/**
 * The port of the windows' pages. The browser must know it when it starts, before the program has loaded what answers
 * there; whoever connects by then waits.
 */
export class LoopbackPort {
  static async open(): Promise<LoopbackPort> {
    const early: Socket[] = [];
    const options = { allowHalfOpen: true, noDelay: true, pauseOnConnect: true };
    let onVisitor = () => {};
    const visited = new Promise<void>((resolve) => (onVisitor = resolve));
    const listener = createServer(options, (socket) => {
      early.push(socket);
      onVisitor();
    });
    await new Promise<void>((resolve, reject) => {
      listener.once('error', reject);
      listener.listen(0, '127.0.0.1', resolve);
    });
    return new LoopbackPort((listener.address() as AddressInfo).port, listener, early, visited);
  }

  private constructor(
    readonly number: number,
    private readonly listener: Server,
    private readonly early: Socket[],
    /** Settles when somebody connects. */
    readonly visited: Promise<void>,
  ) {}

  /** From now on `server` answers, and first those that wait. */
  handTo(server: Server): void {
    server.listen(this.listener);
    for (const socket of this.early.splice(0)) {
      server.emit('connection', socket);
      socket.resume();
    }
  }
}
