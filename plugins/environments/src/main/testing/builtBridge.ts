import { mkdirSync, mkdtempSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Logger } from '@vorn/kernel';
import { onTestFinished } from 'vitest';
import type { BridgeMethod } from '../../contracts/bridgeMethods';

/** The folder of the bridge that the program ships. */
export const bridgeFolder = fileURLToPath(new URL('../../../../../dist/resources/bridge', import.meta.url));

export function temporaryFolder(): string {
  const folder = realpathSync(mkdtempSync(join(tmpdir(), 'vorn-conda-')));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));
  return folder;
}

interface Fault {
  method: BridgeMethod;
  delay?: number;
  silent?: boolean;
  /** Fails with this code. */
  error?: number;
  exit?: boolean;
}

/** A home folder of its own for a bridge, and what is planned to go wrong there. */
export function createHome() {
  const home = temporaryFolder();
  const conda = join(home, '.vorn-zudovuz/sample-conda');
  mkdirSync(conda, { recursive: true });
  return {
    home,
    conda,
    planFaults: (...faults: Fault[]) => writeFileSync(join(conda, 'faults.json'), JSON.stringify(faults)),
  };
}

export function createLog(): { lines: string[]; logger: Logger } {
  const lines: string[] = [];
  const write = (line: string) => void lines.push(line);
  return { lines, logger: { debug: write, info: write, warn: write, error: write } };
}
