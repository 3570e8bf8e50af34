import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import type { KernelBridge, ReplyEnvelope } from '@vorn/kernel';
import { type Browser, chromium, type Page } from 'playwright-core';
import { removeFolder } from '@vorn/desktop-shell/testing';

const START_LIMIT_MS = 90_000;

export interface RunningProgram {
  /** The main window's page. */
  page: Page;
  browser: Browser;
  process: ChildProcess;
  dataFolder: string;
  /** What the program has printed so far. */
  output: () => string;
  /** Ends the program as a signal would, unless it has ended already, and waits for it. */
  stop(): Promise<void>;
}

interface ProgramOptions {
  /** Kept after the end; without it the program gets a new folder that is removed. */
  dataFolder?: string;
  environment?: NodeJS.ProcessEnv;
  arguments?: string[];
  /** The folder of a packaged program; else the one that was built here runs. */
  programFolder?: string;
}

/** Starts the built program, without a display when there is none, and connects to its main window. */
export async function runProgram(options: ProgramOptions = {}): Promise<RunningProgram> {
  const dataFolder = options.dataFolder ?? mkdtempSync(join(tmpdir(), 'vorn-test-'));
  const doorFile = doorFileOf(dataFolder);
  rmSync(doorFile, { force: true });
  const child = spawn(
    process.execPath,
    [
      options.programFolder ? join(options.programFolder, 'vorn-zudovuz') : resolve('dist/main/main.js'),
      `--user-data-dir=${dataFolder}`,
      ...(options.arguments ?? []),
    ],
    {
      env: {
        ...process.env,
        HOME: dataFolder,
        // No service is asked.
        VORN_FLAG_SERVICE_URL: 'http://127.0.0.1:9',
        VORN_WEB_HOST_URL: 'http://127.0.0.1:9',
        VORN_TEST_DOOR: doorFile,
        ...options.environment,
      },
      stdio: ['ignore', 'pipe', 'pipe'],
    },
  );
  endWithTests(dataFolder);
  let output = '';
  for (const stream of [child.stdout, child.stderr]) stream.setEncoding('utf8').on('data', (text) => (output += text));

  const { browser, page } = await connectToProgram(dataFolder, () => child.exitCode === null).catch((error) => {
    child.kill('SIGKILL');
    throw new Error(`The program did not start.\n${output}`, { cause: error });
  });

  return {
    page,
    browser,
    process: child,
    dataFolder,
    output: () => output,
    async stop() {
      await browser.close();
      if (child.exitCode === null && child.signalCode === null) {
        const ended = new Promise((resolve) => child.once('exit', resolve));
        child.kill('SIGTERM');
        await ended;
      }
      if (!options.dataFolder) await removeFolder(dataFolder);
    },
  };
}

/**
 * A test that runs out of time never comes to `stop`, and its program may have started itself anew by then. So a small
 * process waits for the end of this one, however that comes, and then ends what still uses the data folder.
 */
function endWithTests(dataFolder: string): void {
  const endPrograms =
    'cat; grep -lzx "[-]-user-data-dir=$0" /proc/[0-9]*/cmdline | tr -cd "0-9\\n" | xargs -r kill -KILL';
  spawn('sh', ['-c', endPrograms, dataFolder], { detached: true, stdio: ['pipe', 'ignore', 'ignore'] }).unref();
}

const doorFileOf = (dataFolder: string) => join(dataFolder, 'test-door');

/** Has the program end and start anew, and connects to what is there then. */
export async function afterRestart(dataFolder: string, restart: () => Promise<unknown>) {
  rmSync(doorFileOf(dataFolder), { force: true });
  await restart();
  return connectToProgram(dataFolder);
}

/** The main window of the program that uses a data folder, once it shows. */
async function connectToProgram(
  dataFolder: string,
  mayStart = () => true,
  deadline = Date.now() + START_LIMIT_MS,
): Promise<{ browser: Browser; page: Page }> {
  const doorFile = doorFileOf(dataFolder);
  while (!existsSync(doorFile) || readFileSync(doorFile, 'utf8') === '') {
    if (!mayStart() || Date.now() > deadline) throw new Error('There is no way to its window.');
    await delay(25);
  }
  try {
    const browser = await chromium.connectOverCDP(readFileSync(doorFile, 'utf8'));
    const page = browser.contexts()[0]?.pages()[0];
    if (!page) throw new Error('The program has no window.');
    // A start begins with a picture of the interface, in which every text stands, too.
    await page.waitForFunction(
      () =>
        location.protocol === 'http:' && document.readyState !== 'loading' && !document.getElementById('first-frame'),
    );
    return { browser, page };
  } catch (error) {
    // A version that fails gives way to the one before it.
    if (Date.now() > deadline || !mayStart()) throw error;
    await delay(100);
    return connectToProgram(dataFolder, mayStart, deadline);
  }
}

/** Calls a method of the main process, as the code of a window's page does. */
export async function callMain(
  page: Page,
  domainId: string,
  method: string,
  input?: unknown,
  caller = 'kernel',
): Promise<ReplyEnvelope> {
  await page.waitForFunction(() => 'kernelBridge' in globalThis);
  return page.evaluate(
    (call) => {
      const { kernelBridge } = globalThis as unknown as { kernelBridge: KernelBridge };
      return kernelBridge.request('kernel:domain-call', call);
    },
    { domainId, method, input, caller },
  );
}
