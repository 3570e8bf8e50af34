/*
 * Makes an environment from a YAML description in two stages. The file is read and checked, its
 * plain dependencies go to `createEnvironment` together with the channels, and pip then installs
 * its own part with the Python of the new environment. Pip has to come second, as that Python does
 * not exist before. If pip fails, the environment is deleted again.
 */
import { execFile } from 'node:child_process';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { BridgeParams, Transaction } from '@vorn/plugin-environments/bridge';
import { parse } from 'yaml';
import { z } from 'zod';
import { readInstalled } from '../environments/installed';
import { Refusal, RequestFailure } from '../failures';
import { type Course, createEnvironment, undoNew } from './changes';

const run = promisify(execFile);

/**
 * A key without a value, such as a bare `channels:`, is null in YAML, hence `nullish`.
 */
const EnvironmentFile = z.object({
  name: z.string().optional(),
  channels: z.array(z.string()).nullish(),
  dependencies: z.array(z.union([z.string(), z.object({ pip: z.array(z.string()).nullable() })])).nullish(),
});

/** Creates what an `environment.yml` describes. */
export async function createFromFile(
  { file, name }: BridgeParams<'conda.create_from_file'>,
  course: Course,
): Promise<Transaction> {
  const described = await readEnvironmentFile(file);
  const newName = name ?? described.name;
  if (newName === undefined)
    throw new RequestFailure('The environment file has no name. Enter one.', 'conda:environment-file:invalid');
  const dependencies = described.dependencies ?? [];
  const channels = (described.channels ?? []).filter((channel) => channel !== 'nodefaults');
  const created = await createEnvironment(
    {
      name: newName,
      packages: dependencies.filter((dependency) => typeof dependency === 'string'),
      ...(channels.length > 0 && { channels }),
      skip_preview: true,
    },
    course,
  );
  // Of `python=3.11` and a `pip` entry with `rich`, the first went to conda above and `rich` is
  // gathered here.
  const forPip = dependencies.flatMap((dependency) => (typeof dependency === 'string' ? [] : (dependency.pip ?? [])));
  if (created.success && created.prefix && forPip.length > 0) {
    // The undo inside `createEnvironment` is over once that has succeeded, so pip's step needs one
    // of its own.
    await installWithPip(created.prefix, forPip).catch(undoNew(created.prefix));
  }
  return created;
}

async function readEnvironmentFile(file: string) {
  // A missing file, broken YAML and a wrong shape all end in the same kind of failure.
  try {
    return EnvironmentFile.parse(parse(await readFile(file, 'utf8')));
  } catch (error) {
    const message = error instanceof z.ZodError ? z.prettifyError(error) : String(error);
    throw new RequestFailure(`The environment file is not valid.\n\n${message}`, 'conda:environment-file:invalid');
  }
}

async function installWithPip(prefix: string, packages: string[]): Promise<void> {
  if (!(await readInstalled(prefix)).some(({ name }) => name === 'python')) {
    throw new Refusal('unsatisfiable', 'Pip failed: It needs python among the dependencies.');
  }
  // After `--` nothing is taken for an option of pip.
  await run(join(prefix, 'bin/python'), ['-m', 'pip', 'install', '--', ...packages]).catch((error) => {
    // `||` also passes over an empty `stderr`, as when the program could not be started. The
    // refusal quotes from the first line that begins with `ERROR: `, or everything if there is
    // none.
    const told = String(error.stderr || error.message).trim();
    // What it tried before it gave up can be long.
    throw new Refusal('unsatisfiable', `Pip failed: ${/^ERROR: [^]*/m.exec(told)?.[0] ?? told}`);
  });
}
