import { existsSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import { findReadyPython } from './findPython';

/** Names a file that exists while the program's own setup installs Python for notebooks. */
const SETUP_MARK = 'RUNTIMED_PYTHON_SETUP';
const LOOK_MS = 500;

/** On a fresh machine Python may still be on its way. */
export async function waitForSetup(onWait: () => void, signal?: AbortSignal) {
  const mark = process.env[SETUP_MARK];
  if (!mark || !existsSync(mark) || (await findReadyPython())) return;
  onWait();
  while (existsSync(mark)) await sleep(LOOK_MS, undefined, { signal, ref: false });
}
