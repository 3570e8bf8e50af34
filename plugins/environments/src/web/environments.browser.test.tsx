/*
 * Drives the environments page in a browser while each test answers the conda methods itself.
 * openEnvironmentsPage takes those answers and gives back callsOf, which tells the calls of a
 * method with their input and time, and tellProgress, which reports on a job. The tests click and
 * type as a person would, wait for what shows, and then look at what was called. A promise that
 * never settles holds a job in its running state, and a rejected KernelError plays a failure.
 */
import { KernelError } from '@vorn/kernel';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { RepodataPackage, TransactionPreview } from '../contracts';
import { ml, openEnvironmentsPage } from '../testing/openEnvironmentsPage';

beforeEach(async () => {
  // Session storage outlives a single test in the same page, so what one test leaves there would
  // be found by the next.
  sessionStorage.clear();
  // How many rows are drawn depends on the height of the window, and some tests set a limit to
  // that number.
  await page.viewport(1200, 800);
});

const button = (name: string | RegExp) => page.getByRole('button', { name });

/**
 * Enters several values within one task, each with its own input event, so no timer can fire
 * between them. It calls the setter of the prototype because React puts its own value property on
 * the field: written through that one, the value would count as known already and React would
 * ignore the event.
 */
function typeAtOnce(field: HTMLInputElement, ...values: string[]): void {
  const { set } = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!;
  for (const value of values) {
    set!.call(field, value);
    field.dispatchEvent(new Event('input', { bubbles: true }));
  }
}

/**
 * The newest version is 2.0 with 1.0 below it, so a package installed at 1.0 or lower has an
 * update.
 */
const found = (name: string): RepodataPackage => ({
  name,
  version: '2.0',
  build: 0,
  channel: 'defaults',
  summary: '',
  home: '',
  versions: ['2.0', '1.0'].map((version) => ({ version, size: 1000 })),
});
const changesNothingElse: TransactionPreview = {
  upgraded: [],
  downgraded: [],
  added: [],
  removed: [],
  rebuilt: [],
  nothingToDo: false,
};

test('packages are searched for once per pause, and tried once they are chosen', async () => {
  // previewInstall reads this variable at each call, so holdTrial can put another promise in its
  // place between two previews.
  let whenTried = Promise.resolve(changesNothingElse);
  let finish = () => {};
  // Previews from here on stay open until finish is called. Each call makes a new promise and
  // points finish at it, so it has to come before the choice that starts the preview.
  const holdTrial = () => {
    whenTried = new Promise((resolve) => (finish = () => resolve(changesNothingElse)));
  };
  const { callsOf } = await openEnvironmentsPage({
    findRepodata: ({ query = '' }) => ({
      packages: ['numpy', 'numba', 'pandas'].filter((name) => name.includes(query)).map(found),
      truncated: false,
    }),
    previewInstall: () => whenTried,
    // Never settles, so the button stays at Installing… long enough to be seen.
    installPackages: () => new Promise(() => {}),
  });
  await button('Open ml').click();
  await button('Add packages').click();
  const search = page.getByRole('textbox', { name: 'Search packages' }).last();
  await expect.element(page.getByRole('row', { name: /pandas/ })).toBeVisible();
  // Within one task, so without a pause however busy the machine is.
  typeAtOnce(search.element() as HTMLInputElement, 'nump', 'numpy');
  await expect.element(page.getByRole('row', { name: /pandas/ })).not.toBeInTheDocument();
  await search.fill('');
  await expect.element(page.getByRole('row', { name: /pandas/ })).toBeVisible();
  // Calls without a query are left out, as the list also loads with no search. An empty string
  // would not be left out, so this also shows that clearing the field does not send one. That nump
  // is missing shows that only the last text of a pause is asked for.
  const queries = callsOf('findRepodata').map(({ input }) => (input as { query?: string }).query);
  expect(queries.filter((query) => query !== undefined)).toEqual(['numpy']);

  const boxes = ['numpy', 'numba', 'pandas'].map((name) => page.getByRole('checkbox', { name: `Select ${name}` }));
  holdTrial();
  // The elements are clicked directly and without waiting, so that all three choices fall into one
  // pause and lead to the single preview expected below.
  for (const box of boxes) (box.element() as HTMLElement).click();
  // Taken after the clicks, so the pause measured from here is never longer than the real one and
  // the lower limit below stays strict.
  const chosenAt = performance.now();
  const install = button('Install 3 packages');
  await expect.element(install).toBeDisabled();
  finish();
  await expect.element(install).toBeEnabled();
  const previews = callsOf('previewInstall');
  expect(previews).toHaveLength(1);
  expect(previews[0]!.at - chosenAt).toBeGreaterThan(1300);

  holdTrial();
  await page.getByRole('combobox', { name: 'Version for numba' }).click();
  await page.getByRole('option', { name: '1.0' }).click();
  // Looked at once and without waiting: the button has to be off as soon as the version changes,
  // not only when the new preview begins.
  expect(install.element()).toBeDisabled();
  finish();
  await expect.element(install).toBeEnabled();
  await install.click();
  await expect.element(button('Installing…')).toBeDisabled();
  // Only numba had its version chosen by hand, so it alone carries one; the others go by name.
  expect(callsOf('installPackages').map(({ input }) => input)).toMatchObject([
    { name: 'ml', prefix: '/envs/ml', packages: ['numpy', 'numba=1.0', 'pandas'] },
  ]);
});

test('of hundreds of packages only those in view are drawn, and one question finds all updates', async () => {
  const names = Array.from({ length: 600 }, (_, index) => `lib-${index}`);
  const { callsOf } = await openEnvironmentsPage({
    listPackages: () => ({
      envName: 'ml',
      packages: names.map((name) => ({ name, version: '1.0', build: '0', channel: 'defaults' })),
    }),
    // Answers for the first two of the names asked for. Their 2.0 against the installed 1.0 makes
    // the two updates that the button counts.
    findRepodata: ({ names: wanted = [] }) => ({ packages: wanted.slice(0, 2).map(found), truncated: false }),
  });
  await button('Open ml').click();
  const rows = page.getByRole('row', { name: /lib-/ });
  await expect.element(rows.first()).toBeVisible();
  // Well below the 600 rows of the whole list, with room for those drawn just outside the view.
  expect(rows.elements().length).toBeLessThan(80);
  await expect.element(button('Update 2 packages')).toBeVisible();
  // All installed names travel in one call; a call for each package or each batch would raise this
  // count.
  expect(callsOf('findRepodata')).toHaveLength(1);
  await page.getByRole('textbox', { name: 'Search packages' }).fill('LIB-59');
  // lib-59 and lib-590 to lib-599 make 11. The capitals in the search show that case does not
  // count.
  await expect.poll(() => rows.elements()).toHaveLength(11);
});

test('an environment is made only where the person said, and a wrong place is told without asking conda', async () => {
  const { callsOf } = await openEnvironmentsPage({
    checkPrefix: () => ({ available: true }),
    createEnvironment: () => Promise.reject(new KernelError('UNAVAILABLE', 'SOLVE_FAILED: Nothing provides it.')),
  });
  await button('New environment').click();
  await page.getByRole('menuitem').first().click();
  const create = button('Create environment');
  const name = page.getByLabelText('Name', { exact: true });
  const location = page.getByLabelText('Location');
  await name.fill('demo');
  await expect.element(location).toHaveValue('/envs');
  await expect.element(create).toBeEnabled();
  // Counted once the button is on, so the check of /envs/demo is already in it and only later ones
  // add to it.
  const asked = callsOf('checkPrefix').length;
  await location.fill('envs');
  await expect.element(page.getByText('The location must be an absolute path to a folder.')).toBeVisible();
  await userEvent.tab();
  await expect.element(create).toBeDisabled();
  await location.fill('/mine');
  await userEvent.tab();
  await expect.element(create).toBeEnabled();
  // Exactly one more, for /mine/demo. The relative envs was turned down before any call, though
  // the person paused on it and left the field.
  expect(callsOf('checkPrefix')).toHaveLength(asked + 1);
  await create.click();
  await expect.element(page.getByText('Could not create demo')).toBeVisible();
  await expect.element(page.getByText('Nothing provides it.')).toBeVisible();
  expect(callsOf('createEnvironment')).toHaveLength(1);
  // The folder sent is the location and the name joined, and the location is the one written last,
  // not the /envs that was filled in at first.
  expect(callsOf('createEnvironment')[0]!.input).toMatchObject({ name: 'demo', prefix: '/mine/demo' });
});

test('Enter after the name makes the environment once its place is checked, and after a search for packages does not', async () => {
  const { callsOf } = await openEnvironmentsPage({
    checkPrefix: () => ({ available: true }),
    // Left open so that the dialog stays at Creating… and a second Enter or click would show up as
    // another call.
    createEnvironment: () => new Promise(() => {}),
  });
  await button('New environment').click();
  await page.getByRole('menuitem').first().click();
  const name = page.getByLabelText('Name', { exact: true });
  await name.fill('demo');
  await expect.element(button('Create environment')).toBeEnabled();
  await page.getByRole('textbox', { name: 'Search packages' }).last().click();
  // Were this Enter to make the environment, the calls at the end would begin with demo.
  await userEvent.keyboard('numpy{Enter}');
  await name.click();
  // Enter follows the text at once, while the place of demo-2 is still unchecked. The press has to
  // be kept until the answer is there, not dropped and not carried out early.
  await userEvent.keyboard('-2{Enter}');
  await expect.element(button('Creating…')).toBeDisabled();
  expect(callsOf('createEnvironment').map(({ input }) => input)).toMatchObject([{ name: 'demo-2' }]);
});

test('nothing is updated without the copy that was asked for, until the person says so', async () => {
  const { callsOf } = await openEnvironmentsPage({
    listPackages: () => ({
      envName: 'ml',
      packages: [{ name: 'numpy', version: '1.0', build: '0', channel: 'defaults' }],
    }),
    findRepodata: () => ({ packages: [found('numpy')], truncated: false }),
    previewUpdate: () => changesNothingElse,
    // The backup is a clone, so its failure is what has to stop the update.
    cloneEnvironment: () => Promise.reject(new KernelError('UNAVAILABLE', 'The disk is full.')),
    updatePackages: () => ({ jobId: '1', envName: 'ml', updated: [] }),
  });
  await button('Open ml').click();
  await button('Update 1 package').click();
  await page.getByRole('checkbox', { name: /Back up before updating/ }).click();
  await button('Back up and update 1 package').click();
  await expect.element(page.getByText('Could not back up ml')).toBeVisible();
  // Looked at once the failure is on the screen, when an update that did not depend on the backup
  // would have been under way.
  expect(callsOf('updatePackages')).toHaveLength(0);
  await button('Update anyway').click();
  await expect.element(page.getByText('Packages updated')).toBeVisible();
  await expect.element(page.getByText('Could not back up ml')).not.toBeInTheDocument();
  // One call with the newest version found, 2.0, written out. toEqual also rules out further
  // fields in the input.
  expect(callsOf('updatePackages').map(({ input }) => input)).toEqual([
    { name: 'ml', prefix: '/envs/ml', packages: ['numpy=2.0'] },
  ]);
});

test('while another choice is tried, what searches the changes stays, and after a failure the next one is tried at once', async () => {
  // One answer for each preview in turn: for the dialog as it opens, for the first choice and for
  // the second. A fourth preview would find the list empty and throw.
  const answers = [
    () => ({ ...changesNothingElse, added: [{ name: 'six', fromVersion: null, toVersion: '1', channel: '' }] }),
    () => Promise.reject(new KernelError('UNAVAILABLE', 'SOLVE_FAILED: Nothing fits.')),
    () => changesNothingElse,
  ];
  const { callsOf } = await openEnvironmentsPage({
    listPackages: () => ({
      envName: 'ml',
      packages: [{ name: 'numpy', version: '0.1', build: '0', channel: 'defaults' }],
    }),
    findRepodata: () => ({ packages: [found('numpy')], truncated: false }),
    previewUpdate: () => answers.shift()!(),
  });
  const choose = async (version: RegExp) => {
    await page.getByRole('combobox', { name: 'Version for numpy' }).click();
    await page.getByRole('option', { name: version }).click();
    // The time is taken after the click, as the start of the wait that is compared at the end.
    return performance.now();
  };
  await button('Open ml').click();
  await button('Update 1 package').click();
  await expect.element(page.getByText('six')).toBeVisible();
  const firstChosenAt = await choose(/^1.0/);
  await expect.element(page.getByText('Resolving dependencies')).toBeVisible();
  await button(/^Filter dependency changes/).click();
  // The filter can still be opened while the next preview is awaited, with a dash where the number
  // of added packages would stand.
  await expect.element(page.getByRole('menuitemradio', { name: 'Added –' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByText('Nothing fits.')).toBeVisible();
  const nextChosenAt = await choose(/^2.0/);
  await expect.element(page.getByText('No other packages change.')).toBeVisible();
  // The first preview came with the dialog and not from a choice, so it is skipped.
  const [, first, next] = callsOf('previewUpdate').map(({ at }) => at);
  // Both waits run from their own choice. The one after the failure has to be at least 500 ms
  // shorter: had the first taken 1400 ms, the next would have to stay below 900.
  expect(next! - nextChosenAt).toBeLessThan(first! - firstChosenAt - 500);
});

test('an environment with any name opens, and versions stand there newest first', async () => {
  // Compared as text, 9 would come before 2024; as versions it is the oldest, and 2024.1 is newer
  // than 2024.
  const versions = ['2024.1', '2024', '9'].map((version) => ({ version, size: 1 }));
  const { callsOf } = await openEnvironmentsPage({
    listEnvironments: () => [{ name: '_a  b', prefix: '/envs/_a  b' }],
    findRepodata: () => ({ packages: [{ ...found('tzdata'), version: '2024.1', versions }], truncated: false }),
  });
  // The name holds two spaces, but white space is collapsed in the accessible name of a button, so
  // one is written here.
  await button('Open _a b').click();
  await expect.element(page.getByText('No packages installed')).toBeVisible();
  // The folder keeps both spaces, as it is what conda is asked with. The name does not fit the
  // rules for names and is left out, and toEqual would fail if it were sent.
  expect(callsOf('listPackages')[0]!.input).toEqual({ prefix: '/envs/_a  b' });
  await button('Add packages').click();
  await page.getByRole('combobox', { name: 'Version for tzdata' }).click();
  const options = page.getByRole('option');
  // The first option stands for the latest version, whichever that is, so 2024.1 appears twice.
  await expect
    .poll(() => options.elements().map(({ textContent }) => textContent))
    .toEqual(['2024.1 (latest)', '2024.1', '2024', '9']);
});

test('of an environment file with many lines only those around the view are drawn', async () => {
  // Two lines of heading and 30,000 packages make the 30,002 of aria-setsize below. They are
  // joined by \r\n, which has to count as one break.
  const content = ['name: ml', 'dependencies:', ...Array.from({ length: 30_000 }, (_, line) => `  - p${line}`)];
  await openEnvironmentsPage({
    pickEnvironmentFile: () => ({ filePath: '/a/env.yml' }),
    readEnvironmentFile: () => ({ content: content.join('\r\n'), stagedHandle: crypto.randomUUID() }),
  });
  await button('New environment').click();
  await page.getByRole('menuitem', { name: 'Import file' }).click();
  await button('Browse').click();
  await expect.element(page.getByText('- p0', { exact: true })).toBeVisible();
  const lines = page.getByRole('dialog').getByRole('listitem');
  expect(lines.elements().length).toBeLessThan(300);
  // As few items exist in the page, the attribute is what tells a screen reader how long the whole
  // list is.
  await expect.element(lines.first()).toHaveAttribute('aria-setsize', '30002');
});

test('after a failed import the name stays as it was written, and the file can be tried again', async () => {
  const handles = [crypto.randomUUID(), crypto.randomUUID(), crypto.randomUUID()];
  // A copy to take handles from, one for each read of the file, while handles itself stays whole
  // for the comparison.
  const unused = [...handles];
  const { callsOf } = await openEnvironmentsPage({
    pickEnvironmentFile: () => ({ filePath: '/a/env.yml' }),
    // What follows the # is a YAML comment, so the name filled in is ml alone.
    readEnvironmentFile: () => ({ content: 'name: ml # mine', stagedHandle: unused.shift()! }),
    createEnvironmentFromFile: () => Promise.reject(new KernelError('UNAVAILABLE', 'ENV_EXISTS: /envs/ml')),
  });
  await button('New environment').click();
  await page.getByRole('menuitem', { name: 'Import file' }).click();
  await button('Browse').click();
  const name = page.getByLabelText('Name override');
  await expect.element(name).toHaveValue('ml');
  await name.fill('mine');
  // Each try has to send the next handle, so the file must have been read anew after a failure.
  // The third handle serves the read after the second failure, which turns Import on again.
  for (const stagedHandle of handles.slice(0, 2)) {
    await button('Import').click();
    await expect.poll(() => callsOf('createEnvironmentFromFile').at(-1)?.input).toEqual({ stagedHandle, name: 'mine' });
    await expect.element(button('Import')).toBeEnabled();
  }
  await expect.element(name).toHaveValue('mine');
});

test('a name leaves with the file that it came from, and one that somebody wrote stays', async () => {
  // Read in this order, so each round of the loop gets a file with a name first and then one
  // without.
  const contents = ['name: one', 'dependencies: []', 'name: two', 'dependencies: []'];
  await openEnvironmentsPage({
    pickEnvironmentFile: () => ({ filePath: '/a/env.yml' }),
    readEnvironmentFile: () => ({ content: contents.shift()!, stagedHandle: crypto.randomUUID() }),
  });
  await button('New environment').click();
  await page.getByRole('menuitem', { name: 'Import file' }).click();
  const name = page.getByLabelText('Name override');
  for (const written of [undefined, 'mine']) {
    await button('Browse').click();
    // Waits for the name from the file, since one that arrived later could replace what is written
    // next.
    await expect.element(name).not.toHaveValue('');
    if (written) await name.fill(written);
    await button('Remove file').click();
    await button('Browse').click();
    await expect.element(page.getByText('dependencies')).toBeVisible();
    // In the first round one came from the file and goes with it, leaving the field empty; in the
    // second, mine was typed over two and stays.
    await expect.element(name).toHaveValue(written ?? '');
    await button('Remove file').click();
  }
});

test('an environment that the agent makes appears in the list', async () => {
  const environments = [ml];
  // The answer is the array itself, so what is pushed to it later shows up at the next read.
  const { tellProgress } = await openEnvironmentsPage({ listEnvironments: () => environments });
  await expect.element(page.getByText('/envs/ml', { exact: true })).toBeVisible();
  environments.push({ name: 'new', prefix: '/envs/new' });
  // Only a job that has ended makes the list be read again; queued or running would leave it as it
  // is.
  tellProgress({ jobId: 'conda-1', provider: 'conda', kind: 'envs.create', status: 'succeeded' });
  await expect.element(page.getByText('/envs/new', { exact: true })).toBeVisible();
});

test('an environment that was removed in a terminal is gone from the list for whoever found nothing in it', async () => {
  const environments = [ml, { name: 'old', prefix: '/envs/old' }];
  await openEnvironmentsPage({ listEnvironments: () => environments });
  await expect.element(button('Open old')).toBeVisible();
  // Taken away without any event, so the page can learn of it only by asking again on the way back
  // to the list.
  environments.pop();
  await button('Open old').click();
  await button('Back to environments').click();
  await expect.element(button('Open ml')).toBeVisible();
  await expect.element(button('Open old')).not.toBeInTheDocument();
});

test('while conda starts, the list is asked for again until it is there', async () => {
  let isReady = false;
  const { callsOf } = await openEnvironmentsPage({
    // Fails as a bridge does that is still starting, until the test sets isReady.
    listEnvironments() {
      if (!isReady) throw new KernelError('UNAVAILABLE', 'PROVIDER_NOT_READY: The conda bridge is starting.');
      return [];
    },
  });
  await expect.element(page.getByText(/Starting the conda backend/)).toBeVisible();
  isReady = true;
  // Counted after isReady is set, so the next call is the first that gets an answer.
  const asked = callsOf('listEnvironments').length;
  // One more call and no further: asking has to stop once an answer is there.
  await vi.waitFor(() => expect(callsOf('listEnvironments')).toHaveLength(asked + 1));
  await expect.element(page.getByText('No conda environments found')).toBeVisible();
});
