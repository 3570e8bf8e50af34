import { join } from 'node:path';
import log from 'electron-log/node';

/** From the most to the least severe. */
const LOG_LEVELS = ['error', 'warn', 'info', 'verbose', 'debug', 'silly'] as const;
export type LogLevel = (typeof LOG_LEVELS)[number];

export const isLogLevel = (value: unknown): value is LogLevel => LOG_LEVELS.includes(value as LogLevel);

export type Logger = Record<LogLevel, (...values: unknown[]) => void>;

/** The environment's level wins over the stored one; anything that is no level is passed over. */
export function resolveLogLevel({ env, stored }: { env?: string; stored?: string }): LogLevel {
  return [env, stored].find(isLogLevel) ?? 'info';
}

export function applyLogLevel(level: LogLevel): void {
  log.transports.console.level = level;
  log.transports.file.level = level;
}

/** Fixes where the log file lies. Until then only the console is written to. */
export function openLogFile(userDataFolder: string): void {
  // Without a name the library looks for one in a package.json, and fails where there is none that has it.
  log.transports.file.setAppName('vorn-zudovuz');
  log.transports.file.resolvePathFn = () => join(userDataFolder, 'logs', 'main.log');
  log.transports.file.level = log.transports.console.level;
}

log.transports.file.level = false;
log.transports.console.format = '{h}:{i}:{s}.{ms} {level}{scope} › {text}';

export const logFilePath = (): string => log.transports.file.getFile().path;

export const scopedLogger = (scope: string): Logger => log.scope(scope);
