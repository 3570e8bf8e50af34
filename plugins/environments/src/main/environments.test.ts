/*
 * Tests the plugin from end to end: a real kernel, the built bridge as a child process and a home
 * folder made for the test. startPlugin sets this up and hands back two ways in, the methods of
 * the conda object and runTool, which goes through the agent's tools. planFaults makes chosen
 * bridge methods fail, exit or take long, and a call without arguments ends that. Tests about a
 * restart start the plugin twice with the same place and storage.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { definePlugin, type DomainObjectProvider, type KernelError } from '@vorn/kernel';
import { createMainKernel } from '@vorn/kernel/main';
import { memoryStorage, testHost } from '@vorn/kernel/testing';
import { chatConfigPoint, corePlugin, toolPoint } from '@vorn/plugin-core/contracts';
import { notificationsObject, shellPlugin } from '@vorn/plugin-shell/contracts';
import { expect, onTestFinished, test, vi } from 'vitest';
import { condaObject, ENVIRONMENTS_FLAG, environmentsPlugin, parseEnvironmentError } from '../contracts';
import { createEnvironmentsMainPlugin } from './entry';
import { bridgeFolder, createHome, createLog } from './testing/builtBridge';

/** Keeps notices as the program's shell does. */
const notices = definePlugin({
  register(sdk) {
    const provider: DomainObjectProvider<typeof notificationsObject> = sdk.domainObjects.provide(
      notificationsObject,
      () => ({
        initialState: { notices: {} },
        methods: {
          post(notice) {
            // There is one slot, a, so a later notice replaces the earlier one and tests can look
            // at notices.a.
            provider.setState({ notices: { a: { ...notice, id: 'a', pluginId: '', createdAt: 0 } } });
            return 'a';
          },
          // Clears the slot whatever id is given.
          dismiss: () => provider.setState({ notices: {} }),
          toast: () => {},
        },
      }),
    );
  },
});

/** The whole plugin in a real kernel, with the built bridge as its child process. */
async function startPlugin({ isEnabled = true, place = createHome(), storage = memoryStorage() } = {}) {
  const { home, conda, planFaults } = place;
  // Both variables have to be set before the kernel starts, since the plugin and its child process
  // take their surroundings from them.
  vi.stubEnv('HOME', home);
  vi.stubEnv('BRIDGE_PAYLOAD', bridgeFolder);
  const { lines, logger } = createLog();
  const kernel = createMainKernel({
    registrations: [
      { ...corePlugin, source: 'bundled' },
      { ...shellPlugin, source: 'bundled', entry: notices },
      { ...environmentsPlugin, source: 'bundled', entry: createEnvironmentsMainPlugin() },
    ],
    logger,
    host: {
      ...testHost,
      flagOverrides: { [ENVIRONMENTS_FLAG]: isEnabled },
    },
    // The saved values live in the storage that was passed in, so a second kernel given the same
    // object finds what the first one saved.
    hostServices: () => ({ storage: { ...storage, dir: join(home, 'storage') } }) as never,
  });
  // Registered before the start, so that a kernel whose start fails is stopped too. The variables
  // are restored last, because stopping may still need them.
  onTestFinished(async () => {
    await kernel.stop();
    vi.unstubAllEnvs();
  });
  await kernel.start();
  const { extensions: points, domainObjects } = kernel.sdkFor('vorn.environments');
  const object = domainObjects.get(condaObject)!;
  /** Calls a tool as the agent does. */
  const runTool = async (name: string, input: object) => {
    const tool = points.list(toolPoint).find(({ key }) => key === `vorn.environments/conda.${name}`)!.implementation!;
    // The input passes through the tool's own schema first, so a test meets the same refusals and
    // defaults as the agent.
    return tool.run(tool.input.parse(input), {} as never);
  };
  return { kernel, points, lines, conda, planFaults, home, object, methods: object.methods, runTool };
}

/**
 * The tests that run pip or Python need a python3 on the PATH and are skipped where there is none.
 */
const hasPython = (process.env.PATH ?? '').split(':').some((folder) => existsSync(join(folder, 'python3')));

test.runIf(hasPython)('an import whose pip fails tells why and leaves nothing in the way of the next one', async () => {
  const { methods, home, conda } = await startPlugin();
  // Keeps pip away from the package index, so that no-such-thing fails the same way with or
  // without a network.
  vi.stubEnv('PIP_NO_INDEX', '1');
  const filePath = join(home, 'ml.yml');
  const importFile = async (...packages: string[]) => {
    const dependencies = ['python', 'pip', { pip: packages }];
    // JSON is also valid YAML, so the environment file can be written without a YAML library.
    writeFileSync(filePath, JSON.stringify({ name: 'ml', dependencies }));
    const { stagedHandle } = await methods.readEnvironmentFile({ filePath });
    return methods.createEnvironmentFromFile({ stagedHandle });
  };
  await expect(importFile('no-such-thing')).rejects.toThrow(/Pip failed: [^]*no-such-thing/);
  // The environment exists before pip runs in it, so a failing pip has to take the whole folder
  // away again. If it stayed, the second import under the same name would meet it.
  expect(existsSync(join(conda, 'envs/ml'))).toBe(false);
  await expect(importFile()).resolves.toMatchObject({ environment: { name: 'ml' } });
});

test.runIf(hasPython)('the agent makes an environment in which Python runs, changes it and deletes it', async () => {
  const { methods, runTool, conda } = await startPlugin();
  const prefix = join(conda, 'envs/ml');
  const created = await runTool('envs.create', { name: 'ml', packages: ['pandas'] });
  // The id is conda-1 because this is the first job of a new kernel.
  expect(created).toEqual({ jobId: 'conda-1', environment: { name: 'ml', prefix } });
  const code = 'import pandas; print(pandas.__version__)';
  // Running the interpreter shows that the packages were really put in place and not just
  // recorded.
  expect(execFileSync(join(prefix, 'bin/python'), ['-c', code], { encoding: 'utf8' })).toBe('2.2.3\n');
  await expect(runTool('envs.create', { name: 'ml' })).rejects.toThrow(`ENV_EXISTS: ${prefix}`);

  const before = readdirSync(join(prefix, 'conda-meta'));
  // pandas below 2 wants numpy below 2, which contradicts numpy>=2. The records in conda-meta must
  // be the same afterwards, as a failed solve may not change the environment.
  const impossible = runTool('packages.install', { name: 'ml', packages: ['pandas<2', 'numpy>=2'] });
  await expect(impossible).rejects.toThrow(/^SOLVE_FAILED: .*pandas <2[^]*numpy >=1\.20,<2/);
  expect(readdirSync(join(prefix, 'conda-meta'))).toEqual(before);

  // A preview solves without installing: asking for an older pandas also pulls numpy down, and
  // both show up as downgraded.
  const preview = await methods.previewInstall({ name: 'ml', packages: ['pandas<2'] });
  expect(preview.downgraded.map(({ name }) => name).toSorted()).toEqual(['numpy', 'pandas']);
  const removed = (await runTool('packages.remove', { name: 'ml', packages: ['numpy'] })) as { removed: string[] };
  // What needs it goes along, and what only that needed.
  expect(removed.removed.toSorted()).toEqual(['numpy', 'pandas', 'python-dateutil', 'pytz', 'six']);
  expect((await methods.listPackages({ prefix })).packages.map(({ name }) => name)).toEqual(['python']);

  await runTool('envs.delete', { prefix });
  expect(existsSync(prefix)).toBe(false);
  // The base installation is what remains, and it is listed with an empty name.
  expect(await methods.listEnvironments()).toEqual([{ name: '', prefix: conda }]);
});

test('an environment that was half made when the bridge ended is gone, and can be made again', async () => {
  const { methods, planFaults, conda } = await startPlugin();
  // The bridge exits during the creation, so the cleanup has to work after the process that was
  // making the environment is gone.
  planFaults({ method: 'conda.create', exit: true });
  // One environment goes into the envs folder by its name, the other to a prefix outside it; the
  // cleanup must find both.
  for (const place of [{ name: 'ml' }, { name: 'far', prefix: join(conda, '../far') }]) {
    await expect(methods.createEnvironment({ ...place, packages: ['six', 'pytz'] })).rejects.toThrow(
      'PROVIDER_NOT_READY',
    );
  }
  expect([existsSync(join(conda, 'envs/ml')), existsSync(join(conda, '../far'))]).toEqual([false, false]);
  planFaults();
  const { environment } = await methods.createEnvironment({ name: 'ml', packages: ['six', 'pytz'] });
  expect(environment.prefix).toBe(join(conda, 'envs/ml'));
});

test('half an environment that could not be removed is named after the next start, until that is dismissed', async () => {
  const storage = memoryStorage();
  const place = createHome();
  const { methods, kernel: first } = await startPlugin({ place, storage });
  // The creation breaks off and the removal that should follow fails as well, which leaves half an
  // environment on the disk and a record of it in storage.
  place.planFaults({ method: 'conda.create', exit: true }, { method: 'conda.remove', error: -32_000 });
  await expect(methods.createEnvironment({ name: 'ml', packages: ['six', 'pytz'] })).rejects.toThrow();
  // The first kernel ends before the second starts, as in a restart of the program. It is stopped
  // once more when the test finishes, so stop has to bear a second call.
  await first.stop();
  place.planFaults();

  const { kernel } = await startPlugin({ place, storage });
  const notifications = kernel.sdkFor('vorn.environments').domainObjects.get(notificationsObject)!;
  // The notice comes some time after the start, hence the waiting.
  await vi.waitFor(() => expect(notifications.getState().notices.a?.title).toContain('"ml" may be incomplete'));
  await notifications.methods.dismiss({ id: 'a' });
  // Dismissing the notice also empties the saved record, so the next start has nothing to report.
  await vi.waitFor(() => expect(storage.saved['unfinished-environments']).toEqual({ environments: [] }));
});

test('an environment that is made again after half of it was left is whole', async () => {
  const storage = memoryStorage();
  const { methods, planFaults } = await startPlugin({ storage });
  planFaults({ method: 'conda.create', exit: true }, { method: 'conda.remove', error: -32_000 });
  await expect(methods.createEnvironment({ name: 'ml', packages: ['six', 'pytz'] })).rejects.toThrow();
  planFaults();
  // The leftover is deleted first and the name used again. The record must be empty afterwards, or
  // the whole environment would be reported as incomplete at the next start.
  await methods.deleteEnvironment({ name: 'ml' });
  await methods.createEnvironment({ name: 'ml' });
  expect(storage.saved['unfinished-environments']).toEqual({ environments: [] });
});

// Each case is a way for the leftover to lose its meaning, given as the words for the title and
// the change that brings it about. The last two act on the disk behind the plugin's back and then
// list the environments, which gives the plugin the occasion to notice.
test.each<[string, (folder: string, methods: Awaited<ReturnType<typeof startPlugin>>['methods']) => unknown]>([
  ['deleted', (prefix, methods) => methods.deleteEnvironment({ prefix })],
  [
    'made anew in a terminal',
    (prefix, methods) => {
      rmSync(prefix, { recursive: true });
      mkdirSync(join(prefix, 'conda-meta'), { recursive: true });
      return methods.listEnvironments();
    },
  ],
  [
    'where nothing can be read any more',
    (prefix, methods) => {
      rmSync(prefix, { recursive: true });
      // A link that points to itself cannot be resolved, so reading there fails with an error
      // other than a plain missing file.
      symlinkSync(prefix, prefix);
      return methods.listEnvironments();
    },
  ],
])('half an environment that is %s is spoken of no longer', async (_how, change) => {
  const storage = memoryStorage();
  const place = createHome();
  const { methods, kernel: first } = await startPlugin({ place, storage });
  place.planFaults({ method: 'conda.create', exit: true }, { method: 'conda.remove', error: -32_000 });
  await expect(methods.createEnvironment({ name: 'ml', packages: ['six', 'pytz'] })).rejects.toThrow();
  await first.stop();
  place.planFaults();

  const { kernel, methods: next } = await startPlugin({ place, storage });
  const notifications = kernel.sdkFor('vorn.environments').domainObjects.get(notificationsObject)!;
  // The notice has to be seen first; otherwise the check for no notices below would pass before it
  // was ever posted.
  await vi.waitFor(() => expect(notifications.getState().notices).toHaveProperty('a'));
  await change(join(place.conda, 'envs/ml'), next);
  await vi.waitFor(() => expect(notifications.getState().notices).toEqual({}));
  expect(storage.saved['unfinished-environments']).toEqual({ environments: [] });
});

test('environments can be made while they cannot be listed', async () => {
  const { methods, planFaults } = await startPlugin();
  // Creating must not depend on a successful listing, so only the listing is made to fail here.
  planFaults({ method: 'conda_tools.describe_environments', error: -32_000 });
  expect(await methods.createEnvironment({ name: 'ml' })).toMatchObject({ environment: { name: 'ml' } });
});

test('an environment that was there before stays when the bridge fails to make one in its place', async () => {
  const { methods, planFaults, conda } = await startPlugin();
  const place = { name: 'base', prefix: join(conda, '../base') };
  await methods.createEnvironment({ ...place, packages: ['six'] });
  // This time the bridge answers with an error and goes on running. The cleanup after a failed
  // creation must leave the folder alone, since the environment in it was there before.
  planFaults({ method: 'conda.create', error: -32000 });
  await expect(methods.createEnvironment({ ...place, packages: ['six'] })).rejects.toThrow('PROVIDER_NOT_READY');
  expect(existsSync(join(place.prefix, 'conda-meta'))).toBe(true);
});

test('a folder that is no environment is not deleted', async () => {
  const { runTool, home, conda } = await startPlugin();
  mkdirSync(join(home, 'notes'));
  writeFileSync(join(home, 'notes/a.txt'), 'mine');
  // A folder without an environment and the base installation are refused with different codes,
  // and the file in notes must outlive both attempts.
  await expect(runTool('envs.delete', { prefix: join(home, 'notes') })).rejects.toThrow(/^ENV_NOT_FOUND/);
  await expect(runTool('envs.delete', { prefix: conda })).rejects.toThrow(/^SOLVE_FAILED: The base environment/);
  expect(existsSync(join(home, 'notes/a.txt'))).toBe(true);
});

test('a policy that stands in the way is told to the agent', async () => {
  const { runTool } = await startPlugin();
  const create = runTool('envs.create', { name: 'x', packages: ['numpy>=2', 'six'], channels: ['acme'] });
  const { message } = (await create.catch((error: unknown) => error)) as KernelError;
  // The blocked packages travel inside the text of the error message, and parseEnvironmentError
  // gets them back out. A package may be blocked without a reason, as six is here.
  const blocked = parseEnvironmentError(message)?.policy?.blocked ?? [];
  expect(blocked.map(({ package: name, reason }) => [name, reason])).toEqual([
    ['numpy', 'Not reviewed yet.'],
    ['six', null],
  ]);
});

// The rows hold the tool, its input, the expected message and the field that is blamed. An unknown
// key belongs to no field, so its path is empty and the last value undefined.
test.each([
  ['envs.create', { name: 'x', channels: ['./x'] }, /^A conda channel cannot be a URL/, 'channels'],
  ['channels.add', { channel: 'https://a.example/x' }, /^A conda channel cannot be a URL/, 'channel'],
  ['packages.list', { name: 'x', prefix: '/x' }, 'Provide exactly one of `name` or `prefix`, not both.', 'prefix'],
  ['envs.list', { all: true }, /^Unrecognized key/, undefined],
])('the agent may not ask %s with %j', async (name, input, message, field) => {
  const { points, lines } = await startPlugin();
  const tool = points.list(toolPoint).find(({ key }) => key === `vorn.environments/conda.${name}`)!;
  // Only the schema is asked and the tool does not run, so bad input is turned away without
  // starting a bridge.
  const [issue] = tool.implementation!.input.safeParse(input).error!.issues;
  expect(issue!.message).toMatch(message);
  expect(issue!.path[0]).toBe(field);
  // Nobody has needed the bridge yet.
  expect(lines.filter((line) => line.includes('Starting bridge'))).toEqual([]);
});

test('without the feature the agent has no tools for conda, but still asks before it uses conda in a shell', async () => {
  const { points, methods } = await startPlugin({ isEnabled: false });
  const stamp = { chatId: null, directory: null, workSessionId: null, workspaceId: null };
  const config = await points.list(chatConfigPoint)[0]!.implementation!.configure(stamp);
  // The number is fixed, so a change in how many tools are disabled has to be made here too.
  expect(config.disableTools).toHaveLength(13);
  expect(config.disableTools).toContain('zudovuz_environments_conda_envs_create');
  expect(config.permissions).toContainEqual({ permission: 'bash', pattern: '*mamba env create*', action: 'ask' });
  const failure = 'Conda Environments is not enabled for this account.';
  // Switching the feature off also closes the methods of the conda object, not just the agent's
  // tools.
  await expect(methods.listEnvironments()).rejects.toThrow(failure);
});

test('the end of the program calls off what runs and leaves no bridge behind', async () => {
  const { kernel, methods, planFaults, lines } = await startPlugin();
  // The delay is far longer than the test, so the creation is still under way when the kernel
  // stops.
  planFaults({ method: 'conda.create', delay: 60_000 });
  // Changes run one after another, so a is running and b waiting at the stop. The catch is
  // attached at once, which keeps the rejections from going unhandled.
  const creations = ['a', 'b'].map((name) =>
    methods.createEnvironment({ name }).catch((error: KernelError) => error.message),
  );
  // Without this wait the kernel could stop before there was a process to end.
  await vi.waitFor(() => expect(lines.some((line) => line.includes('started and responding'))).toBe(true));
  await kernel.stop();
  expect(await Promise.all(creations)).toEqual(Array(2).fill('JOB_CANCELLED: Operation was cancelled.'));
  const ends = (text: string) => lines.filter((line) => line.includes(text)).length;
  // One start and one exit: calling off the jobs must not bring up another bridge.
  expect([ends('Starting bridge'), ends('Process exited')]).toEqual([1, 1]);
});
