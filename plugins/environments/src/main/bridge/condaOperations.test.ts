/*
 * Tests the operations over a fake `call` that answers from a table, and the explanation of
 * failures on errors and transactions built by hand. A method that is not in the table acts like
 * one the bridge lacks, which is how the tests reach the fallbacks. The recorded requests show
 * what was sent. The failure tests compare whole messages, in which the code comes first and
 * policy details follow as JSON.
 */
import { silentLogger } from '@vorn/kernel';
import { describe, expect, test } from 'vitest';
import { explainBridgeFailure, explainFailedTransaction } from './bridgeFailures';
import { createCondaOperations } from './condaOperations';

/** An operation over a bridge that gives these answers; one that is an error fails. */
function condaWith(answers: Record<string, unknown>) {
  const requests: [string, unknown][] = [];
  const call = async (method: string, params: unknown, options: object = {}) => {
    requests.push([method, params]);
    if (!(method in answers)) {
      // Uses `in`, as the real `call` does, so that an explicit undefined is returned and not
      // thrown over.
      if ('ifMissing' in options) return options.ifMissing;
      throw new Error(`${method} is missing`);
    }
    if (answers[method] instanceof Error) throw answers[method];
    return answers[method];
  };
  return { conda: createCondaOperations(call as never, silentLogger), requests };
}

const numpy = { name: 'numpy', version: '2.1.3', build_string: 'py_0', channel: 'defaults' };

test('an install tells the packages that were asked for, whatever stands around their names', async () => {
  // "six" is in the environment but was not asked for, so it must not be in the answer.
  const packages = [numpy, { ...numpy, name: 'six' }];
  const { conda, requests } = condaWith({ 'conda.install': {}, 'conda.list': { packages } });
  const target = { name: 'ml', prefix: '/envs/ml', packages: ['conda-forge::numpy>=2'] };
  expect(await conda.install(target)).toEqual({
    envName: 'ml',
    installed: [{ name: 'numpy', version: '2.1.3', build: 'py_0', channel: 'defaults' }],
  });
  // The folder alone is sent although the target has a name too, and the spec goes out unchanged.
  expect(requests[0]).toEqual([
    'conda.install',
    { prefix: '/envs/ml', packages: ['conda-forge::numpy>=2'], skip_preview: true },
  ]);
});

test('an install stays a success when its packages cannot be listed afterwards', async () => {
  // `conda.list` is left out of the table, so the listing after the install throws.
  const { conda } = condaWith({ 'conda.install': { success: true } });
  expect(await conda.install({ name: 'ml', packages: ['six'] })).toEqual({ envName: 'ml', installed: [] });
});

test('what was removed is what the bridge took out, else what was asked for', async () => {
  const target = { name: 'ml', packages: ['numpy'] };
  // pandas was not asked for but went along with numpy. It must be told, with channel, version and
  // build cut from both.
  const actions = { UNLINK: ['defaults::numpy==2.1.3=0', 'defaults::pandas==2.2.3=0'] };
  const told = condaWith({ 'conda.remove': { actions } }).conda;
  const silent = condaWith({ 'conda.remove': {} }).conda;
  expect((await told.uninstall(target)).removed).toEqual(['numpy', 'pandas']);
  expect((await silent.uninstall(target)).removed).toEqual(['numpy']);
});

test('an older bridge names environments by their folders and channels by their text', async () => {
  // The empty list sends `list` on to `conda.info`, and the missing `conda_tools.resolve_channel`
  // makes resolveChannel compare texts.
  const { conda } = condaWith({
    'conda_tools.describe_environments': [],
    'conda.info': { envs: ['/opt/conda/envs/ml/'] },
    'conda_tools.list_channels': [{ url: 'https://x:y@host/t/secret/main' }],
  });
  // The slash at the end of the folder must not lead to an empty name.
  expect(await conda.list()).toEqual([{ name: 'ml', prefix: '/opt/conda/envs/ml/' }]);
  // The channel is found by its full text, while the name shown has lost the user, the password
  // and the token.
  expect(await conda.resolveChannel({ channel: 'https://x:y@host/t/secret/main' })).toMatchObject({
    name: 'https://host/t/<TOKEN>/main',
    configured: true,
    exact: false,
  });
});

test('a search answers the best names first and no more than a page and one', async () => {
  // 602 names fit the query, and the two best stand last, so a cut before the ranking would lose
  // them.
  const names = [...Array.from({ length: 600 }, (_, index) => `a-num-${index}`), 'numpy', 'Num'];
  const { conda } = condaWith({ 'repodata.find': Object.fromEntries(names.map((name) => [name, { version: '1' }])) });
  const found = await conda.findRepodata({ query: 'num' });
  expect(found.slice(0, 3).map(({ name }) => name)).toEqual(['Num', 'numpy', 'a-num-0']);
  // The fake ignores the limit it is sent, so this length comes from the cut in findRepodata.
  expect(found).toHaveLength(501);
});

describe('failures', () => {
  // The numeric code makes the error count as an answer from the bridge; without it `data` would
  // not be read.
  const answered = (message: string, data: object = {}) => Object.assign(new Error(message), { code: -32_603, data });
  // The spaces and the newline at the end check that the last line is found and the path trimmed.
  const traceback = 'Traceback:\n  File "x"\nCondaValueError: prefix already exists: /envs/ml  \n';

  test.each([
    [answered('x', { code: 'conda:environment:not-found', message: 'No ml.' }), 'ENV_NOT_FOUND: No ml.'],
    [answered('x', { code: 'conda:validation', message: 'Bad.' }), 'INVALID_CHANNEL: Bad.'],
    [
      answered('x', { code: 'conda:new', message: 'PackagesNotFoundError: y' }),
      'PACKAGE_NOT_FOUND: PackagesNotFoundError: y',
    ],
    [answered('Failed.', { details: { traceback } }), 'ENV_EXISTS: /envs/ml'],
    [answered('No luck.'), 'PROVIDER_NOT_READY: fernhold-bridge-sidecar error: No luck.'],
    [new Error('No channels are configured.'), 'NO_CHANNELS_CONFIGURED: No channels are configured.'],
    [
      answered('x', { code: 'auth:access-denied', message: 'No.', details: { channel: 'secure' } }),
      'CHANNEL_ACCESS_DENIED: No.\n[policy] {"refused":{"org":null,"channel":"secure"}}',
    ],
  ])('of a request: %o', (error, message) => {
    // Takes the place of the general meaning, INVALID_MATCHSPEC, in the second case.
    const codes = { 'conda:validation': 'INVALID_CHANNEL' } as const;
    expect(explainBridgeFailure(error, silentLogger, codes).message).toBe(message);
  });

  test('of a transaction that a policy forbids', () => {
    // The second entry names no package and has to disappear from the result.
    const blocked = [{ package: 'numpy', version: '2.0', policy_id: '7' }, { version: '1' }];
    const details = { blocked, policy_note: false } as never;
    const [body, policy] = explainFailedTransaction({
      success: false,
      reason: 'blocked_by_policy',
      message: 'No.',
      details,
    }).message.split('\n[policy] ');
    expect(body).toBe('POLICY_BLOCKED: No.');
    expect(JSON.parse(policy!).blocked).toEqual([
      { package: 'numpy', version: '2.0', channel: null, org: null, policy: null, policyId: '7', reason: null },
    ]);
  });

  test('of a transaction without a known reason', () => {
    // Neither the reason is known nor a message given, so both defaults apply, while the policy
    // note is still kept.
    const failed = { success: false, reason: 'new', details: { policy_note: true } } as const;
    expect(explainFailedTransaction(failed).message).toBe(
      'SOLVE_FAILED: transaction failed\n[policy] {"policyNote":true}',
    );
  });
});
