import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { silentLogger } from '@vorn/kernel';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../testing/builtBridge';
import { CondaRuntime } from './CondaRuntime';

/** A runtime over a conda that makes folders, and notes from what. */
function createRuntime() {
  const root = temporaryFolder();
  const created: { packages: readonly string[]; channels: readonly string[] }[] = [];
  let fails = false;
  const conda = {
    async create({ name = '', prefix = '', packages = [] as readonly string[], channels = [] as readonly string[] }) {
      created.push({ packages, channels });
      // Made before the failure below, so that a failed create leaves a `conda-meta` folder, the
      // very thing the runtime looks for in a finished environment.
      mkdirSync(join(prefix, 'conda-meta'), { recursive: true });
      if (fails) throw new Error('Killed.');
      writeFileSync(join(prefix, 'program'), packages.join(' '));
      return { name, prefix };
    },
  };
  const runtime = new CondaRuntime({ conda: conda as never, logger: silentLogger, root });
  const ensure = (...packages: string[]) => runtime.ensureEnvironment({ name: 'llm', packages });
  return { root, created, ensure, setFailing: (value: boolean) => (fails = value) };
}

test('an environment is made once for the same packages, and anew for others', async () => {
  const { root, created, ensure } = createRuntime();
  // Both requests come down to the packages `a`, `b` and are made before either has ended, so the
  // second gets the promise of the first.
  const [one, other] = await Promise.all([ensure('b', 'a', 'b'), ensure('a', 'b')]);
  expect(one).toEqual({ condaBinPath: '', prefixPath: join(root, 'envs/llm') });
  expect(other).toEqual(one);
  // Nothing is pending by now, so this one is answered from the record on disk.
  await ensure('b', 'a');
  expect(created).toEqual([{ packages: ['a', 'b'], channels: ['fernhold', 'defaults'] }]);
  await ensure('a', 'conda-forge::c');
  expect(created[1]).toEqual({ packages: ['a', 'conda-forge::c'], channels: ['conda-forge', 'fernhold', 'defaults'] });
});

test('a half-made environment is not taken for one', async () => {
  const { created, ensure, setFailing } = createRuntime();
  setFailing(true);
  await expect(ensure('a')).rejects.toThrow('Killed.');
  setFailing(false);
  await ensure('a');
  await ensure('a');
  // The failed create and the one after it; the third request finds a finished environment.
  expect(created).toHaveLength(2);
});

test('an environment without a record is reused', async () => {
  const { root, created, ensure } = createRuntime();
  mkdirSync(join(root, 'envs/llm/conda-meta'), { recursive: true });
  await ensure('a');
  expect(created).toEqual([]);
  // The request before it wrote down `a` as the packages, so asking for `b` differs from the
  // record and creates.
  await ensure('b');
  expect(created).toHaveLength(1);
});
