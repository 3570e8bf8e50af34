import { delimiter } from 'node:path';
import { loginShellEnvironment } from '@vorn/desktop-shell';
import type { Logger } from '../platform/logger';

const LIMIT_MS = 10_000;

/** Start-up files can lose the folders of the system's programs. The program itself still finds them, and can help. */
function takeOver(environment: Readonly<Record<string, string>>): void {
  const inherited = process.env['PATH'];
  Object.assign(process.env, environment);
  const folders = [process.env['PATH'], inherited].flatMap((path) => path?.split(delimiter) ?? []);
  process.env['PATH'] = Array.from(new Set(folders)).join(delimiter);
}

/** Takes over the variables of the person's login shell. It always settles, whatever comes of it. */
export async function syncLoginShellEnvironment(
  logger: Logger,
  read: (signal: AbortSignal) => Promise<Readonly<Record<string, string>>> = loginShellEnvironment,
): Promise<void> {
  const stop = new AbortController();
  let timer: NodeJS.Timeout | undefined;
  const limit = new Promise<undefined>((resolve) => {
    timer = setTimeout(resolve, LIMIT_MS, undefined);
  });
  try {
    const environment = await Promise.race([read(stop.signal), limit]);
    if (environment) takeOver(environment);
    else logger.warn(`login-shell env took over ${LIMIT_MS} ms; continuing with inherited env`);
  } catch (error) {
    logger.warn('login-shell env sync failed; continuing with inherited env', error);
  } finally {
    clearTimeout(timer);
    stop.abort();
  }
}
