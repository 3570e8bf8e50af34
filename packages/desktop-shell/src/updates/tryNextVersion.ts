import { type ChildProcess, spawn } from 'node:child_process';
import type { SingleInstance } from '../desktop/singleInstance';
import type { ProgramFolder } from './ProgramFolder';

/**
 * What a version on trial says of itself. `ended`: on somebody's wish, so nothing is known about it. A reason: it can show
 * nothing, and ends.
 */
type Report = 'shown' | 'ended' | { reason: string };

const START_LIMIT_MS = 60_000;
const END_LIMIT_MS = 5000;

export interface FailedVersion {
  version: string;
  reason: string;
}

interface TrialOptions {
  program: ProgramFolder;
  /** Has no other work yet: the next version takes its place. */
  instance: SingleInstance;
  arguments: readonly string[];
  startLimit?: number;
  /** How long it may take to end when it is late. */
  endLimit?: number;
}

/**
 * Starts the version that waits to be tried. Answers undefined when there is none, `replaced` when this process has
 * nothing left to do, or the version that could not start. In that case the instance has to be claimed anew.
 */
export async function tryNextVersion(options: TrialOptions): Promise<undefined | 'replaced' | FailedVersion> {
  const { program, instance, startLimit = START_LIMIT_MS, endLimit = END_LIMIT_MS } = options;
  const version = await program.takeNext();
  const current = program.read('current');
  if (version === undefined || version === current) return undefined;
  await instance.release();
  const started = spawn(
    process.execPath,
    [program.scriptOf(version), ...options.arguments],
    // It outlives this process, and is ended with all that it started.
    { detached: true, stdio: ['ignore', 'inherit', 'inherit', 'ipc'] },
  );
  const outcome = await watch(started, startLimit, endLimit);
  if (outcome === 'shown') return 'replaced';
  if (outcome === 'ended') {
    program.write('next', version);
    return 'replaced';
  }
  program.write('failed', version);
  // It may have shown something at the very moment at which it was too late.
  if (current !== undefined && program.read('current') === version) program.write('current', current);
  return { version, reason: outcome.reason };
}

async function watch(started: ChildProcess, startLimit: number, endLimit: number): Promise<Report> {
  let report: Report | undefined;
  let isTooLate = false;
  const forward = (signal: NodeJS.Signals) => started.kill(signal);
  const signals = ['SIGINT', 'SIGTERM', 'SIGHUP'] as const;
  for (const signal of signals) process.on(signal, forward);
  const limit = setTimeout(() => {
    isTooLate = true;
    started.kill('SIGTERM');
    setTimeout(() => killGroup(started), endLimit).unref();
  }, startLimit);
  try {
    return await new Promise((resolve) => {
      started.on('message', (message: Report) => {
        report = message;
        if (message === 'shown' && !isTooLate) resolve(message);
      });
      started.on('error', (error) => resolve({ reason: error.message }));
      started.on('exit', (code, signal) => {
        if (isTooLate) resolve({ reason: `It showed nothing within ${startLimit / 1000} s.` });
        else resolve(report ?? { reason: signal ? `It was ended by ${signal}.` : `It ended with code ${code}.` });
      });
    });
  } finally {
    clearTimeout(limit);
    for (const signal of signals) process.off(signal, forward);
    killGroup(started, report);
  }
}

function killGroup({ pid }: ChildProcess, report?: Report): void {
  if (pid === undefined || report === 'shown') return;
  try {
    process.kill(-pid, 'SIGKILL');
  } catch {
    // Nothing of it is left.
  }
}

/** Whether a version before this one has started this one, to see whether it can. */
const isOnTrial = () => process.send !== undefined;

function report(message: Report): Promise<void> {
  return new Promise((resolve) => {
    // The one before may have been killed meanwhile. This one is none the worse for that.
    if (!process.connected) return resolve();
    process.send?.(message, () => {
      if (process.connected) process.disconnect();
      resolve();
    });
  });
}

/** To be called once the program shows. A version on trial is from now on the one that starts. */
export async function passTrial(program: ProgramFolder, version: string): Promise<void> {
  const previous = program.read('current');
  if (!isOnTrial() || previous === version) return;
  try {
    program.write('current', version);
  } finally {
    // Also when the next start will be one of the old version: nobody may end this one, which works.
    await report('shown');
  }
  await program.removeOthers([previous, version]);
}

/** To be called when the program's window shows nothing. Answers whether it ends: a version that has shown before goes on. */
export async function failTrial(reason: string): Promise<boolean> {
  if (!isOnTrial() || !process.connected) return false;
  await report({ reason });
  return true;
}

/** To be called when the program ends on somebody's wish. A version on trial will be tried again. */
export async function leaveTrial(): Promise<void> {
  if (isOnTrial()) await report('ended');
}
