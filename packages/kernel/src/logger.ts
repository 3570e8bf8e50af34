import { messageOf } from './errors';

export interface Logger {
  debug(message: string, ...details: unknown[]): void;
  info(message: string, ...details: unknown[]): void;
  warn(message: string, ...details: unknown[]): void;
  error(message: string, ...details: unknown[]): void;
}

const ignore = () => {};
export const silentLogger: Logger = { debug: ignore, info: ignore, warn: ignore, error: ignore };

/** For a failure that the person is not told of: the log keeps what did not work, and why. */
export const logFailure =
  ({ logger }: { logger: Pick<Logger, 'warn'> }, what: string) =>
  (error: unknown): void =>
    logger.warn(`${what}: ${messageOf(error)}`);
