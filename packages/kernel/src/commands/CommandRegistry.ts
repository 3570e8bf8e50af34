import { z } from 'zod';
import { kernelCommandPoint, type CommandHandler } from '../builtin/commands';
import type { KernelProcess } from '../definitions/domainObjects';
import { KernelError } from '../errors';
import type { ExtensionRegistry } from '../extensions/ExtensionRegistry';
import type { Logger } from '../logger';
import type { ContributionOf } from '../sdk/types';
import { isMainTransport, isWindowTransport, type KernelTransport } from '../transport/types';

const channels = {
  /** A window asks the main process to run a command that the window does not implement. */
  execute: 'kernel:command-execute',
  /** The main process has a window run its own implementation. */
  run: 'kernel:command-run',
  /** The main process has a window execute a command as if it had been invoked there. */
  executeInWindow: 'kernel:command-execute-in-window',
} as const;

const CommandRequest = z.object({ key: z.string(), args: z.unknown().optional() });
type CommandRequest = z.infer<typeof CommandRequest>;

export type Command = ContributionOf<typeof kernelCommandPoint>;

export interface CommandRegistryOptions {
  process: KernelProcess;
  extensions: ExtensionRegistry;
  transport?: KernelTransport;
  logger?: Pick<Logger, 'error'>;
  /** In the main process: the id of the focused window. */
  focusedWindow?: () => string | undefined;
}

/** Runs a command by its key, wherever it is implemented. */
export class CommandRegistry {
  readonly #options: CommandRegistryOptions;

  constructor(options: CommandRegistryOptions) {
    this.#options = options;
    const { transport } = options;
    if (isMainTransport(transport)) {
      transport.handle(channels.execute, (payload) => this.#execute(parseRequest(payload)));
    } else if (transport) {
      this.#answerMainProcess(transport);
    }
  }

  /** The commands that can be run now. */
  list(): Command[] {
    return this.#options.extensions.list(kernelCommandPoint);
  }

  /** The commands that are implemented somewhere, whatever their `when`. */
  declared(): Command[] {
    return this.#options.extensions
      .all(kernelCommandPoint)
      .filter(({ implementation, implementedRemotely }) => implementation || implementedRemotely);
  }

  /** Answers the command's result, or nothing when the main process had to hand the command to another window. */
  execute(key: string, args?: unknown): Promise<unknown> {
    return this.#execute(requestOf(key, args));
  }

  /** In the main process: runs a command in a window as if it had been invoked there. */
  executeInWindow(windowId: string, key: string, args?: unknown): void {
    const { transport } = this.#options;
    if (!isMainTransport(transport)) {
      throw new KernelError('UNAVAILABLE', 'Only main executes commands in a window.');
    }
    transport.send(channels.executeInWindow, requestOf(key, args), { toWindow: windowId });
  }

  async #execute(request: CommandRequest): Promise<unknown> {
    const { key, args } = request;
    const { transport } = this.#options;
    const command = this.list().find((candidate) => candidate.key === key) ?? this.#unimplemented(key);
    if (!command) throw notAvailable(key);
    if (command.implementation) return command.implementation(args);
    if (isWindowTransport(transport)) return transport.request(channels.execute, request);
    const windowId = this.#windowFor(key);
    if (!isMainTransport(transport) || windowId === undefined) {
      throw new KernelError('UNAVAILABLE', `Command "${key}" is not reachable.`);
    }
    transport.send(channels.run, request, { toWindow: windowId });
    return undefined;
  }

  /** In a window: a command of which only the main process can tell whether it is available. */
  #unimplemented(key: string): Command | undefined {
    if (!isWindowTransport(this.#options.transport)) return undefined;
    const { extensions } = this.#options;
    return extensions.all(kernelCommandPoint).find((candidate) => candidate.key === key && !candidate.implementation);
  }

  /** The window that runs a command for the main process: the focused one when it can, else the first that can. */
  #windowFor(key: string): string | undefined {
    const { extensions, focusedWindow } = this.#options;
    const windowIds = extensions
      .implementationOrigins(kernelCommandPoint.id, key)
      .filter((origin) => origin.startsWith('window:'))
      .map((origin) => origin.slice('window:'.length));
    const focused = focusedWindow?.();
    return windowIds.find((id) => id === focused) ?? windowIds[0];
  }

  #answerMainProcess(transport: KernelTransport): void {
    const answer = (channel: string, run: (request: CommandRequest) => unknown, done: string) =>
      transport.on(channel, (payload) => {
        const request = payload as CommandRequest;
        Promise.resolve(request)
          .then(run)
          .catch((error: unknown) => this.#options.logger?.error(`Command "${request.key}" ${done} failed`, error));
      });
    answer(channels.run, (request) => this.#runLocalCommand(request), 'forwarded from main');
    answer(channels.executeInWindow, (request) => this.#execute(request), 'requested by main');
  }

  #runLocalCommand({ key, args }: CommandRequest): unknown {
    const handler: CommandHandler | undefined = this.list().find((command) => command.key === key)?.implementation;
    if (!handler) throw notAvailable(key);
    return handler(args);
  }
}

function requestOf(key: string, args: unknown): CommandRequest {
  return args === undefined ? { key } : { key, args };
}

function parseRequest(payload: unknown): CommandRequest {
  const request = CommandRequest.safeParse(payload);
  if (request.success) return request.data;
  throw new KernelError('VALIDATION', 'Malformed command request.');
}

function notAvailable(key: string): KernelError {
  return new KernelError('NOT_FOUND', `No available command "${key}".`);
}
