/*
 * Opens notebooks in a project folder and follows how they come to a Python and its packages, with
 * real Pythons and a real pip. The usual path is that `environment.yml` names packages, the
 * client's state lists the missing ones, `dependencies` gives the fingerprint of that list, and
 * `approve` with it installs them so that cells can run. Environment variables steer the Pythons
 * that are started after they are set, so their order matters, and they are taken back after each
 * test. Some tests ask `findPython` or `toRequirement` directly, without a notebook.
 */
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { mkdir, readdir, readFile, rm, symlink, writeFile } from 'node:fs/promises';
import { type AddressInfo, createServer } from 'node:net';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { NotebookClient } from '@vorn/notebook-client/protocol';
import { openNotebookById } from '@vorn/notebook-client';
import { TestDaemon } from '../../testing/testDaemon';
import { findPython, findSystemPython } from './findPython';
import { toRequirement } from './packages';
import { runPython } from './runPython';

/** Packages that only these tests have. */
const MAKE_WHEELS = `
import sys, zipfile
folder, *names = sys.argv[1:]
for name in names:
    module = name.replace("-", "_")
    with zipfile.ZipFile(f"{folder}/{module}-1.0-py3-none-any.whl", "w") as wheel:
        wheel.writestr(f"{module}.py", "answer = 42")
        wheel.writestr(f"{module}-1.0.dist-info/METADATA", f"Metadata-Version: 2.1\\nName: {name}\\nVersion: 1.0\\n")
        wheel.writestr(f"{module}-1.0.dist-info/WHEEL", "Wheel-Version: 1.0\\nRoot-Is-Purelib: true\\nTag: py3-none-any\\n")
        wheel.writestr(f"{module}-1.0.dist-info/RECORD", "")
`;

let daemon: TestDaemon;
/**
 * The folder's name matters: a Python that belongs to this folder is called `atlas`, while the
 * system's is called `Python`.
 */
let project: string;
beforeEach(async () => {
  daemon = await TestDaemon.start();
  project = join(daemon.folder, 'atlas');
  await mkdir(join(project, '.git'), { recursive: true });
  await mkdir(join(project, 'notebooks'));
});
afterEach(async () => {
  // Without this the next test's Pythons would still look for packages and `sitecustomize.py` in
  // this test's folder.
  vi.unstubAllEnvs();
  await daemon.stop();
});

/**
 * Makes a wheel for each name and has pip take packages from there. `demo-dep` becomes
 * `demo_dep-1.0-py3-none-any.whl` with the module `demo_dep`. The wheels name no dependencies, so
 * nothing comes along unasked. A second call adds to the same folder.
 */
async function offerWheels(...names: string[]) {
  const system = (await findSystemPython())!;
  await runPython(system.executable, ['-c', MAKE_WHEELS, daemon.folder, ...names]);
  // Without an index, a name that has no wheel here fails at once and needs no network.
  vi.stubEnv('PIP_NO_INDEX', '1');
  vi.stubEnv('PIP_FIND_LINKS', daemon.folder);
}

/**
 * Each call makes up a new id, so two calls with one folder give two notebooks that share its
 * Python.
 */
async function openIn(folder: string) {
  const client = new NotebookClient(
    await openNotebookById({
      ...daemon.peer,
      notebookId: randomUUID(),
      ephemeral: false,
      packageManager: 'conda',
      workingDir: folder,
    }),
  );
  // The first cell is there once the client is in step with the daemon, and the tests reach for it
  // right away.
  await client.synced;
  return client;
}

test('packages that the project names later are asked for while Python runs', async () => {
  await offerWheels('demo-dep');
  const client = await openIn(project);
  const cell = client.notebook.getCell(0);
  const run = (code: string) => {
    cell.setSource(code);
    return client.request('execute', { cells: [{ id: cell.getId() }] });
  };
  // Nothing is named yet, so this starts the system's Python, which keeps running while the folder
  // gets its own.
  await run('x = 1');
  await writeFile(join(project, 'environment.yml'), 'dependencies:\n  - demo-dep\n');
  await expect.poll(() => client.state.missingPackages).toEqual(['demo-dep']);
  // The fingerprint is a hash of the missing packages, so it is asked for after the new list has
  // arrived.
  const { fingerprint } = await client.request('dependencies');
  await client.request('approve', { fingerprint });
  // They are in the folder's own Python now, and the system's runs.
  expect(client.state).toMatchObject({
    problem: 'Restart Python to use the new packages.',
    python: { name: 'Python' },
  });
  await client.request('restart');
  expect(await run('import demo_dep')).toEqual({ status: 'ok' });

  await writeFile(join(project, 'environment.yml'), 'dependencies:\n  - no-such-package\n');
  await expect.poll(() => client.state.missingPackages).toEqual(['no-such-package']);
  // `demo-dep` is in the folder's Python since the approval above, so naming it again leaves
  // nothing to ask for.
  await writeFile(join(project, 'environment.yml'), 'dependencies:\n  - demo-dep\n');
  await expect.poll(() => client.state.missingPackages).toEqual([]);
});

test('packages that another notebook has installed meanwhile count as installed', async () => {
  await offerWheels('demo-dep');
  await writeFile(join(project, 'environment.yml'), 'dependencies:\n  - demo-dep\n');
  const [first, second] = [await openIn(project), await openIn(project)];
  const { fingerprint } = await second.request('dependencies');
  await first.request('approve', { fingerprint });
  // This fingerprint stands for a list that is empty by now. `install` looks at the folder again
  // and returns on an empty list before it compares fingerprints, so this is not refused as
  // `CHANGED`.
  await second.request('approve', { fingerprint });
  expect(second.state).toMatchObject({ problem: null, missingPackages: [] });
});

test('plotly comes with what it needs to show a figure', async () => {
  // `nbformat` is not named by the project. `install` adds it when it sees `plotly` among the
  // requirements, so a wheel for it has to be on offer.
  await offerWheels('plotly', 'nbformat');
  await writeFile(join(project, 'environment.yml'), 'dependencies:\n  - plotly\n');
  const client = await openIn(project);
  await expect.poll(() => client.state.missingPackages).toEqual(['plotly']);
  const { fingerprint } = await client.request('dependencies');
  await client.request('approve', { fingerprint });
  const cell = client.notebook.getCell(0);
  cell.setSource('import plotly, nbformat');
  expect(await client.request('execute', { cells: [{ id: cell.getId() }] })).toEqual({ status: 'ok' });
});

test('a Python that gets what runs notebooks can show the figures of a plotly that a cell installs', async () => {
  await offerWheels('ipykernel', 'nbformat');
  // A plain venv doesn't see the system's packages, so `ipykernel` is missing even if the system
  // has it.
  await runPython('/usr/bin/python3', ['-m', 'venv', join(project, '.venv')]);
  const client = await openIn(project);
  await expect.poll(() => client.state.missingPackages).toEqual(['ipykernel']);
  const { fingerprint } = await client.request('dependencies');
  await client.request('approve', { fingerprint });
  // No plotly is named here: `nbformat` came along with `ipykernel`.
  expect(await client.request('packages')).toContainEqual({ name: 'nbformat', version: '1.0' });
});

test('what runs notebooks can be installed later where an index does not have it yet', async () => {
  await offerWheels('demo-dep');
  await runPython('/usr/bin/python3', ['-m', 'venv', join(project, '.venv')]);
  const client = await openIn(project);
  const { fingerprint } = await client.request('dependencies');
  await client.request('approve', { fingerprint });
  // Other packages that fail are given up and leave the list. This one stays on it, as no cell can
  // run without it.
  expect(client.state).toMatchObject({
    missingPackages: ['ipykernel'],
    problem: expect.stringMatching(/^ipykernel could not be installed\. .*No matching distribution/),
  });
  await offerWheels('ipykernel', 'nbformat');
  // The list is the same as before, so its fingerprint still holds and the approval can be
  // repeated.
  await client.request('approve', { fingerprint });
  expect(await client.request('packages')).toContainEqual({ name: 'ipykernel', version: '1.0' });
});

test('a cell waits until the packages that the project names are approved and installed', async () => {
  await offerWheels('demo-dep');
  // `ipykernel` is not reported as missing: a Python that is still to be made will see what the
  // system's has, and it is looked up there.
  await writeFile(join(project, 'environment.yml'), 'dependencies:\n  - ipykernel\n  - pip:\n    - demo-dep\n');
  // The notebook lies one folder below `environment.yml`, which has to be found from there.
  const client = await openIn(join(project, 'notebooks'));
  await expect.poll(() => client.state).toMatchObject({ lifecycle: 'AwaitingTrust', missingPackages: ['demo-dep'] });

  const cell = client.notebook.getCell(0);
  cell.setSource('import demo_dep; demo_dep.answer');
  // Not awaited, since it ends only after the approval further down.
  const running = client.request('execute', { cells: [{ id: cell.getId() }] });
  const { fingerprint, trust, uv } = await client.request('dependencies');
  // What stands under `pip:` is told as `uv`, apart from the conda packages.
  expect({ trust, uv }).toEqual({
    trust: { needsApproval: true, status: 'untrusted' },
    uv: { dependencies: ['demo-dep'] },
  });
  expect(client.state.runs).toEqual({ [cell.getId()]: { status: 'waiting' } });

  // A fingerprint of another list installs nothing, and the cell goes on waiting.
  await expect(client.request('approve', { fingerprint: 'another' })).rejects.toMatchObject({ code: 'CHANGED' });
  await client.request('approve', { fingerprint });
  expect(await running).toEqual({ status: 'ok' });
  await expect.poll(() => cell.toJSON()).toMatchObject({ outputs: [{ data: { 'text/plain': '42' } }] });
  expect(client.state).toMatchObject({ missingPackages: [], python: { name: 'atlas' } });
  // The new environment lies inside the project, and this pattern makes git ignore all of it.
  expect(await readFile(join(project, '.conda/.gitignore'), 'utf8')).toBe('*\n');
  expect(await client.request('packages')).toContainEqual({ name: 'demo-dep', version: '1.0' });
});

test('an installation that is stopped lets no cell run, and can be begun again', async () => {
  // Answers nobody, so pip waits.
  const index = createServer().listen(0, '127.0.0.1');
  // The port is chosen by the system, and `address()` knows it only once the server listens.
  await once(index, 'listening');
  vi.stubEnv('PIP_INDEX_URL', `http://127.0.0.1:${(index.address() as AddressInfo).port}`);
  await writeFile(join(project, 'environment.yml'), 'dependencies: [demo-dep]');
  const client = await openIn(project);
  const running = client.request('execute', { cells: [{ id: client.notebook.getCell(0).getId() }] });
  const { fingerprint } = await client.request('dependencies');
  // Listened for before the approval, or the connection could come before anybody waits for it.
  const isAsked = once(index, 'connection');
  const installing = client.request('approve', { fingerprint });
  // From here on pip is surely under way, so the interrupt below stops an installation and not the
  // steps before it.
  await isAsked;
  // Another page opens the notebook.
  await client.request('dependencies');
  expect(client.state.lifecycle).toBe('Installing');
  await client.request('interrupt');
  // The approval ends without an error although it was stopped.
  await installing;
  expect(await running).toEqual({ status: 'aborted' });
  // To stop is not to fail: the package is not given up but still missing, and there is no problem
  // to tell.
  expect(client.state).toMatchObject({ lifecycle: 'AwaitingTrust', missingPackages: ['demo-dep'], problem: null });
  index.close();
});

test('packages that cannot be had are told, and hold back neither the others nor the cells', async () => {
  await offerWheels('demo-dep');
  // `no-python=1.2` is in conda's notation and has no wheel, while `demo-dep` has one. Asked for
  // together, the first must not keep the second from being installed.
  await writeFile(join(project, 'environment.yml'), 'dependencies: [no-python=1.2, demo-dep]');
  const client = await openIn(project);
  const cell = client.notebook.getCell(0);
  cell.setSource('import demo_dep');
  const running = client.request('execute', { cells: [{ id: cell.getId() }] });
  const { fingerprint, missing } = await client.request('dependencies');
  expect(missing).toEqual(['no-python=1.2', 'demo-dep']);
  await client.request('approve', { fingerprint });
  expect(await running).toEqual({ status: 'ok' });
  expect(client.state.problem).toMatch(/^no-python=1.2 could not be installed\. .*No matching distribution/);
  // It is not for Python, so nobody is asked again.
  await client.request('restart');
  // What could not be had was also written to `unknown-packages.json` in the Python's folder.
  // `refresh` leaves out what stands there, even after `forgetFailures` has emptied the list in
  // memory.
  expect(client.state).toMatchObject({ lifecycle: 'Running', problem: null, missingPackages: [] });
});

test('a folder gets its Python also on a disk that knows no links', async () => {
  // Python imports `sitecustomize` at its start, so `os.symlink` already fails when the
  // environment is made, as on a disk without links.
  const refuse =
    'import os\ndef refuse(*_, **__): raise PermissionError(1, "Operation not permitted")\nos.symlink = refuse';
  await writeFile(join(daemon.folder, 'sitecustomize.py'), refuse);
  vi.stubEnv('PYTHONPATH', daemon.folder);
  // An `environment.yml` is enough for the folder to get a Python of its own. As it names no
  // packages, no approval stands in the way of the cell.
  await writeFile(join(project, 'environment.yml'), 'dependencies: []');
  const client = await openIn(project);
  const cell = client.notebook.getCell(0);
  cell.setSource('1');
  expect(await client.request('execute', { cells: [{ id: cell.getId() }] })).toEqual({ status: 'ok' });
  expect(client.state.python).toMatchObject({ name: 'atlas' });
});

/** Runs at the start of each Python from now on. */
async function customize(code: string) {
  // One file for the whole test: a later call replaces the code of an earlier one.
  await writeFile(join(daemon.folder, 'sitecustomize.py'), code);
  vi.stubEnv('PYTHONPATH', daemon.folder);
}

/** Ends what makes a new Python as soon as that is there. */
const CUT_OFF = 'import os, venv\nvenv.EnvBuilder.setup_scripts = lambda *_: os._exit(1)';
/** New folders take long, as on a network drive. */
const SLOW_DISK = `
import os, time
make = os.makedirs
os.makedirs = lambda *place, **options: (time.sleep(0.1), make(*place, **options))`;

test('notebooks that start together get one Python, also on a slow disk', async () => {
  // Each new folder takes a tenth of a second longer, which gives two makers that are not kept
  // apart time to get in each other's way.
  await customize(SLOW_DISK);
  await writeFile(join(project, 'environment.yml'), 'dependencies: []');
  const clients = [await openIn(project), await openIn(project)];
  // Both runs are begun before either is awaited. `prepare` lets them in one after the other, and
  // the second finds the executable there and makes nothing.
  const runs = clients.map((client) =>
    client.request('execute', { cells: [{ id: client.notebook.getCell(0).getId() }] }),
  );
  expect(await Promise.all(runs)).toEqual([{ status: 'ok' }, { status: 'ok' }]);
});

test('a new Python runs notebooks as soon as it is there, before all of its folder is made', async () => {
  await customize(CUT_OFF);
  await writeFile(join(project, 'environment.yml'), 'dependencies: []');
  const client = await openIn(project);
  const run = () => client.request('execute', { cells: [{ id: client.notebook.getCell(0).getId() }] });
  // The making ends with an error, so this run is given up. The executable is there by then, so
  // the next run doesn't make it again and works with the unfinished folder.
  expect(await run()).toEqual({ status: 'aborted' });
  expect(await run()).toEqual({ status: 'ok' });
  expect(client.state.python).toMatchObject({ name: 'atlas' });
});

test('what `!pip` installs is there for the notebook, also in a folder that was made without pip', async () => {
  await offerWheels('demo-dep');
  const environment = join(project, '.conda');
  // The system's packages are visible, so `ipykernel` is there and no approval is needed. Pip has
  // to be added before a cell can use it.
  await runPython('/usr/bin/python3', ['-m', 'venv', '--without-pip', '--system-site-packages', environment]);
  const client = await openIn(project);
  const cell = client.notebook.getCell(0);
  // The last line shows where the module lies. It must be below the notebook's own environment,
  // not where some other pip on the path would put it.
  cell.setSource('!pip install demo_dep\nimport demo_dep\ndemo_dep.__file__');
  expect(await client.request('execute', { cells: [{ id: cell.getId() }] })).toEqual({ status: 'ok' });
  await expect.poll(() => JSON.stringify(cell.toJSON())).toContain(join(environment, 'lib'));
});

test.runIf((await findSystemPython())?.refusesPackages)(
  'a cell can install packages where the system takes none, and a `.venv` that is made later comes first',
  async () => {
    await offerWheels('demo-a', 'demo-b', 'demo-c');
    const client = await openIn(project);
    const cell = client.notebook.getCell(0);
    // Three ways to reach pip: the magic, the command, and the module of whatever `python` the
    // shell finds. All three must install to where the running notebook imports from.
    cell.setSource(
      '%pip install demo-a\n!pip install demo-b\n!python -m pip install demo-c\nimport demo_a, demo_b, demo_c',
    );
    expect(await client.request('execute', { cells: [{ id: cell.getId() }] })).toEqual({ status: 'ok' });
    const environment = join(project, '.venv');
    await runPython('/usr/bin/python3', ['-m', 'venv', '--without-pip', environment]);
    // Asked directly, so this tells what the folder would get now, whatever the open notebook
    // still runs.
    expect(await findPython(project)).toMatchObject({ environment });
  },
);

test.runIf((await findSystemPython())?.refusesPackages)(
  'what a cell has installed is still there once the folder gets a Python of its own',
  async () => {
    await offerWheels('demo-kept');
    const client = await openIn(project);
    const cell = client.notebook.getCell(0);
    const run = (code: string) => {
      cell.setSource(code);
      return client.request('execute', { cells: [{ id: cell.getId() }] });
    };
    await writeFile(join(project, 'notebooks/linked.py'), '');
    // A `.pth` file adds the folder it names to the import path, as an editable installation does.
    // `linked` can be imported only where such files are heeded, so a path to the packages alone
    // would not do.
    const link = `open(sysconfig.get_path("purelib") + "/linked.pth", "w").write("${project}/notebooks")`;
    await run(`%pip install demo-kept\nimport sysconfig\n${link}`);
    await writeFile(join(project, 'environment.yml'), 'dependencies: []');
    // Set after the first run, so that it cuts off just the making of the folder's own Python.
    // What the cell installed must be within reach even then.
    await customize(CUT_OFF);
    await client.request('restart');
    expect(await run('import demo_kept, linked')).toEqual({ status: 'ok' });
    await writeFile(join(project, 'environment.yml'), 'dependencies: [demo-kept]');
    // This notebook has run nothing, so the package has to be found by reading folders, without
    // starting the folder's Python.
    const other = await openIn(project);
    await expect.poll(() => other.state).toMatchObject({ python: { name: 'atlas' }, missingPackages: [] });
  },
);

test('a notebook runs nothing of its folder before somebody runs a cell', async () => {
  const environment = join(project, '.venv');
  await runPython('/usr/bin/python3', ['-m', 'venv', '--without-pip', '--system-site-packages', environment]);
  const [python, mark] = [join(environment, 'bin/python'), join(project, 'ran')];
  await rm(python);
  // Stands in for the environment's Python and leaves a mark whenever it is started, then goes on
  // as the real one.
  await writeFile(python, `#!/bin/sh\ntouch ${mark}\nexec ${environment}/bin/python3 "$@"`, { mode: 0o755 });

  // The folder is named after Python's version, which depends on the machine.
  const [library] = await readdir(join(environment, 'lib'));
  const plotly = join(environment, 'lib', library!, 'site-packages/plotly/package_data');
  await mkdir(plotly, { recursive: true });
  await writeFile(join(plotly, 'plotly.min.js'), 'var Plotly;');

  const client = await openIn(project);
  await expect.poll(() => client.state).toMatchObject({ python: { name: 'atlas' }, lifecycle: 'NotStarted' });
  // Both answers come from the system's Python, which is told where the environment's packages
  // lie.
  expect(await client.request('packages')).toContainEqual(expect.objectContaining({ name: 'ipykernel' }));
  expect(await client.request('plotScript')).toBe('var Plotly;');
  expect(existsSync(mark)).toBe(false);

  const cell = client.notebook.getCell(0);
  cell.setSource('1');
  expect(await client.request('execute', { cells: [{ id: cell.getId() }] })).toEqual({ status: 'ok' });
  // Shows that the mark does appear once the folder's Python runs, so its absence above means
  // something.
  expect(existsSync(mark)).toBe(true);
});

// The names start from `site-packages`: the empty one is that folder itself, three steps up is
// `.venv`, and four is the project. `/dev/zero` has no end, so whoever read it whole would never
// be done.
test.each([
  ['ipykernel-6.0.dist-info/METADATA', '/dev/zero'],
  ['ipykernel-6.0.dist-info/METADATA', '/proc/self/pagemap'],
  ['plotly/package_data/plotly.min.js', '/dev/zero'],
  ['', '/dev/zero'],
  ['../../../pyvenv.cfg', '/dev/zero'],
  ['../../../../environment.yml', '/dev/zero'],
  ['../../../unknown-packages.json', '/dev/zero'],
])('a notebook opens also where %s of its Python leads to %s', async (name, target) => {
  const packages = join(project, '.venv/lib/python3.11/site-packages');
  // Makes just the parent, because in one case `site-packages` itself has to be the link.
  await mkdir(join(packages, '..'), { recursive: true });
  await mkdir(join(project, '.venv/bin'));
  // An empty file is enough for the environment to be found, but it could not answer anything if
  // it were run.
  await writeFile(join(project, '.venv/bin/python'), '');
  const link = join(packages, name);
  await mkdir(dirname(link), { recursive: true });
  await symlink(target, link);
  const client = await openIn(project);
  await expect.poll(() => client.state).toMatchObject({ python: { name: 'atlas' }, missingPackages: ['ipykernel'] });
  expect(await client.request('packages')).toEqual([]);
  expect(await client.request('plotScript')).toBeNull();
});

// The second column is where the link leads, seen from the daemon's folder. In the last case the
// name looks like that of the script, and only following the second link shows that it ends in
// `.ssh`.
test.each([
  ['a package manager keeps it', 'cache/plotly.min.js', 'var Plotly;'],
  ['the person keeps a secret', '.ssh/id_rsa', null],
  ['another link leads to a secret', 'cache/linked/plotly.min.js', null],
])('the script for plots that is a link to where %s', async (_where, target, expected) => {
  const packages = join(project, '.venv/lib/python3.11/site-packages/plotly/package_data');
  const [cache, secrets] = [join(daemon.folder, 'cache'), join(daemon.folder, '.ssh')];
  for (const folder of [packages, join(project, '.venv/bin'), join(cache, 'linked'), secrets]) {
    await mkdir(folder, { recursive: true });
  }
  await writeFile(join(project, '.venv/bin/python'), '');
  await writeFile(join(cache, 'plotly.min.js'), 'var Plotly;');
  await writeFile(join(secrets, 'id_rsa'), 'secret');
  await symlink(join(secrets, 'id_rsa'), join(cache, 'linked/plotly.min.js'));
  await symlink(join(daemon.folder, target), join(packages, 'plotly.min.js'));
  expect(await (await openIn(project)).request('plotScript')).toBe(expected);
});

// The files are made in the project and the search starts in `notebooks`. In the last case
// `notebooks/.conda` does not exist: the nearer `environment.yml` outweighs the finished
// environment further up.
test.each([
  ['its own folder’s', ['notebooks/.venv', '.conda'], 'notebooks/.venv'],
  ['the project’s', ['.conda'], '.conda'],
  ['a visible', ['venv'], 'venv'],
  ['a new one beside the nearest environment.yml', ['notebooks/environment.yml', '.conda'], 'notebooks/.conda'],
])('a notebook uses %s Python', async (_, files, expected) => {
  for (const file of files.map((name) => join(project, name))) {
    if (file.endsWith('.yml')) await writeFile(file, '');
    else await runPython('/usr/bin/python3', ['-m', 'venv', '--without-pip', file]);
  }
  const python = await findPython(join(project, 'notebooks'));
  expect(python?.environment).toBe(join(project, expected));
  // A Python is called after the folder that holds its environment: `dirname` gives `.` for
  // `.conda`, which is the project, and `notebooks` for `notebooks/.venv`.
  expect(python?.name).toBe(dirname(expected) === '.' ? 'atlas' : 'notebooks');
});

test('the version of a conda environment is that of its modules, which also have the name of an old one', async () => {
  const library = join(project, '.conda/lib');
  await mkdir(join(library, 'python3.11'), { recursive: true });
  // The link sorts before the real folder, so taking the first name would give 3.1. The empty
  // `bin/python` cannot be asked, so the version has to come from these names.
  await symlink('python3.11', join(library, 'python3.1'));
  await mkdir(join(project, '.conda/bin'));
  await writeFile(join(project, '.conda/bin/python'), '');
  expect(await findPython(project)).toMatchObject({ version: '3.11' });
});

// A single `=` in conda's notation means a version's beginning, hence `1.26.*`, while `==` stays
// exact. Channel and build are dropped. `constructor` is also a property that plain JavaScript
// objects inherit, so a careless lookup of renamed packages would find something there. `python`
// itself is nothing to install and gives `undefined`.
test.each([
  ['conda-forge::numpy=1.26=py311_0', 'numpy==1.26.*'],
  ['pandas >=2, <3', 'pandas>=2,<3'],
  ['scipy 1.11', 'scipy==1.11.*'],
  ['scipy==1.11.0', 'scipy==1.11.0'],
  ['pytorch', 'torch'],
  ['constructor', 'constructor'],
  ['python=3.12', undefined],
])('PyPI names %s as %s', (spec, requirement) => {
  expect(toRequirement(spec)).toBe(requirement);
});
