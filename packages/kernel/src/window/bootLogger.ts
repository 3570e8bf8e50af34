import { silentLogger, type Logger } from '../logger';

/** A window's kernel says in the console what went wrong, and nothing else. */
export const bootLogger: Logger = {
  ...silentLogger,
  warn: (...details) => console.warn(...details),
  error: (...details) => console.error(...details),
};
