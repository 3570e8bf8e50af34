/*
 * Runs local inference against a real llama.cpp server and tiny model files, and is skipped where
 * that server has not been built. Each test sets up through runLocalInference, adds models, takes
 * a connection and compares what the models answer. Tests that kill or replace processes find them
 * in the output of ps, by the storage folder in their command lines.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it, vi } from 'vitest';
import { ask, REAL_SERVER, runLocalInference, temporaryFolder, writeTinyModel } from './testing/runLocalInference';
import { isRunning } from '../../../../tests/support/isRunning';

const hasServer = existsSync(REAL_SERVER);
if (!hasServer) {
  console.warn('The tests with a real llama.cpp server are skipped: build it with "node scripts/llama-server.mjs".');
}

/** The processes of the servers that work for a data folder: the router, and one for each loaded model. */
function processesOf(storageFolder: string): { router: number; models: number[] } {
  // Without -ww a long command line could be cut before the part that is searched for; the equals
  // signs leave out the headers.
  const lines = execFileSync('ps', ['-A', '-ww', '-o', 'pid=,stat=,args='], { encoding: 'utf8' }).split('\n');
  // A state of Z is a process that has ended but has not been reaped yet, so it must not count as
  // running.
  const ours = lines.filter((line) => line.includes(storageFolder) && !/^\s*\d+\s+Z/.test(line));
  // parseInt skips the padding and stops after the pid: "  4711 Ss /path" gives 4711.
  const pids = (part: string) => ours.flatMap((line) => (line.includes(part) ? Number.parseInt(line, 10) : []));
  return { router: pids(' --models-preset ')[0] ?? 0, models: pids(' --alias ') };
}

describe.skipIf(!hasServer)('with a real server', () => {
  it('answers from any folder, and one file that is no model disturbs nobody', async () => {
    // A blank, # and ; could each break a path in an INI file such as runtime/models.ini, where
    // the last two can begin a comment.
    const folder = join(temporaryFolder(), 'C# models; old');
    mkdirSync(folder);
    const noise = join(folder, 'noise.gguf');
    writeFileSync(noise, 'GGUF, and noise');
    const { add, connection, modelServer, storageFolder } = await runLocalInference({ server: REAL_SERVER });
    const ids = {
      plain: await add(writeTinyModel(join(folder, 'tiny.gguf'))),
      sharp: await add(writeTinyModel(join(folder, 'tiny #2.gguf'), 'I am the second one.')),
      noise: await add(noise),
    };
    const server = await connection();
    expect(await ask(server, ids.plain)).toBe('This is a tiny local model.');
    await expect(modelServer.methods.prepare({ modelId: ids.noise })).rejects.toThrow(
      'The local model could not be prepared.',
    );
    // The failed load before this must leave the router in use for the other models.
    expect(await ask(server, ids.sharp)).toBe('I am the second one.');
    const apiKey = join(storageFolder, 'runtime/api-key');
    expect(readFileSync(apiKey, 'utf8')).toBe(server.apiKey);
    // The mask drops the file type bits: 0o100600 becomes 0o600, readable and writable by the
    // owner alone.
    expect(statSync(apiKey).mode & 0o777).toBe(0o600);
  });

  it('runs although a model has a flag that llama.cpp does not know, and refuses it from then on', async () => {
    const { add, connection, models, storageFolder } = await runLocalInference({ server: REAL_SERVER });
    const flags = { threads: '1', ctx: '2048' };
    // Added before the server's first start, because unknownFlag can name nothing until the
    // executable has been asked for its flags.
    const id = await add(writeTinyModel(join(temporaryFolder(), 'tiny.gguf')), { ...flags, 'n-gpu-layer': '99' });
    expect(await ask(await connection(), id)).toBe('This is a tiny local model.');
    const preset = readFileSync(join(storageFolder, 'runtime/models.ini'), 'utf8');
    // The alias ctx is written under its full name, and ahead of threads although it was given
    // after it.
    expect(preset).toContain('ctx-size = 2048\nthreads = 1\n');
    await expect(models.methods.updateModel({ id, settings: { llamaFlags: { 'n-gpu-layer': '99' } } })).rejects.toThrow(
      'llama.cpp has no flag "n-gpu-layer".',
    );
  });

  it('names the flag whose value keeps a model from loading, and no other model has to do with it', async () => {
    const { add, connection } = await runLocalInference({ server: REAL_SERVER });
    const folder = temporaryFolder();
    // The name of this flag is known, so only the server itself can refuse the value, when it
    // loads the model.
    const refused = await add(writeTinyModel(join(folder, 'refused.gguf')), { 'ctx-size': 'much' });
    const noise = join(folder, 'noise.gguf');
    writeFileSync(noise, 'GGUF, and noise');
    const damaged = await add(noise);
    const server = await connection();
    expect(await ask(server, refused)).toContain('llama.cpp refuses the value of --ctx-size.');
    // Asked second on purpose: each load clears the problem noted before it, so this reason must
    // not be the one about --ctx-size.
    expect(await ask(server, damaged)).toMatch(/^502 The model "noise" could not be loaded: this GGUF file is .*\.$/);
  });

  it('answers the next prompt after a model or the server was killed', async () => {
    const { add, connection, provider, storageFolder } = await runLocalInference({ server: REAL_SERVER });
    const id = await add(writeTinyModel(join(temporaryFolder(), 'tiny.gguf')));
    const server = await connection();
    // This address has to outlast the router, as every start calls allocatePort again.
    const address = provider()?.options.baseURL;
    const says = 'This is a tiny local model.';
    expect(await ask(server, id)).toBe(says);
    process.kill(processesOf(storageFolder).models[0]!, 'SIGKILL');
    expect(await ask(server, id)).toBe(says);
    // Unlike the death of one model's process, this makes the exit handler give up the whole run,
    // so the next prompt needs a new router.
    process.kill(processesOf(storageFolder).router, 'SIGKILL');
    expect(await ask(server, id)).toBe(says);
    expect(provider()?.options.baseURL).toBe(address);
  });

  it('answers all who ask for different models at the same moment', async () => {
    const { add, connection } = await runLocalInference({ server: REAL_SERVER });
    const folder = temporaryFolder();
    const one = await add(writeTinyModel(join(folder, 'one.gguf'), 'I am the first one.'));
    const two = await add(writeTinyModel(join(folder, 'two.gguf'), 'I am the second one.'));
    const server = await connection();
    await ask(server, one);
    // The first model is loaded when its request comes, and about to go.
    const answers = await Promise.all([two, one, two].map((id) => ask(server, id)));
    // With no modelLoadMode set, one model has the place at a time, and prepareModel holds the
    // next one back until the use before it has ended. Promise.all keeps the order of the ids,
    // whichever answer comes first.
    expect(answers).toEqual(['I am the second one.', 'I am the first one.', 'I am the second one.']);
  });

  it('ends what an earlier run left behind, whatever its folder is called', async () => {
    // Brackets and a plus have a meaning in regular expressions, and this name becomes part of the
    // preset path by which reclaimStaleRouters looks for old routers.
    const storageFolder = join(temporaryFolder(), 'Vorn (dev)+1');
    mkdirSync(storageFolder);
    const path = writeTinyModel(join(temporaryFolder(), 'tiny.gguf'));
    const before = await runLocalInference({ server: REAL_SERVER, storageFolder });
    await before.add(path);
    await before.connection();
    const { router } = processesOf(storageFolder);
    // The first run is not stopped, so its router still holds the same folder when this one
    // starts.
    const after = await runLocalInference({ server: REAL_SERVER, storageFolder });
    await after.add(path);
    await after.connection();
    await vi.waitFor(() => expect(processesOf(storageFolder).router).not.toBe(router));
    // A changed pid alone is no proof, since processesOf names just the first router it finds.
    await vi.waitFor(() => expect(isRunning(router)).toBe(false));
  });
});
