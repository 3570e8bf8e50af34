/*
 * Pins down the contracts around conda without running conda: the text form of errors and the way
 * back from it, the input schemas with their messages, and the path of a program in an
 * environment. The cases call schemas and plain functions directly, so none needs setup or depends
 * on another.
 */
import { describe, expect, it, test } from 'vitest';
import { condaObject } from './conda';
import { condaExecutablePath } from './condaRuntime';
import { formatEnvironmentError, parseEnvironmentError, splitPolicySuffix } from './errors';
import { AGENT_CHANNEL_MESSAGE, AgentChannel, CondaChannel, CondaPrefix, EnvironmentName, MatchSpec } from './inputs';

describe('a conda failure in the text of an error', () => {
  const policy = {
    blocked: [
      { package: 'numpy', version: '1.0', channel: null, org: 'Acme', policy: 'P', policyId: '7', reason: null },
    ],
  };

  test.each([
    ['SOLVE_FAILED', 'First line.\n\nSecond: line.', undefined],
    ['JOB_CANCELLED', undefined, undefined],
    ['POLICY_BLOCKED', 'Blocked.', policy],
    ['NOT_SIGNED_IN', undefined, { refused: { org: null, channel: 'main' } }],
  ] as const)('%s with %j and %j is read back', (code, detail, given) => {
    // Parts that were not given must be missing from the result too, so a code alone comes back as
    // just `{ code }`.
    const expected = { code, ...(detail && { detail }), ...(given && { policy: given }) };
    expect(parseEnvironmentError(formatEnvironmentError(code, detail, given))).toEqual(expected);
  });

  it('holds plain text only', () => {
    // Colour codes, spaces at line ends, `\r\n`, a lone `\r` and the blank last line all have to
    // go; an empty policy adds no suffix.
    const detail = '\u001B[1;31mError\u001B[0m  \r\nnext\t\rlast\n ';
    expect(formatEnvironmentError('SOLVE_FAILED', detail, {})).toBe('SOLVE_FAILED: Error\nnext\nlast');
    expect(formatEnvironmentError('SOLVE_FAILED', '  ')).toBe('SOLVE_FAILED');
  });

  // A known code counts only when it stands bare or has text after the colon.
  test.each(['Something failed.', 'solve_failed', 'SOLVE_FAILED:', 'SOLVE_FAILED: ', 'UNKNOWN_CODE: x'])(
    '%j is another failure',
    (message) => {
      expect(parseEnvironmentError(message)).toBeNull();
    },
  );

  // In turn: a suffix with no error line before it, JSON that is cut off, and a field of the wrong
  // type. The text then stays whole in `body`.
  test.each(['[policy] {"policyNote":true}', 'SOLVE_FAILED\n[policy] {', 'SOLVE_FAILED\n[policy] {"blocked":1}'])(
    '%j holds no policy',
    (message) => {
      expect(splitPolicySuffix(message)).toEqual({ body: message });
    },
  );
});

/**
 * The message of the first issue, or undefined where the text passes.
 */
const problemOf = (schema: typeof MatchSpec, text: string) => schema.safeParse(text).error?.issues[0]?.message;

test.each(['conda-forge::numpy', 'numpy>=1.26', 'python 3.12.*'])('the package %s', (spec) => {
  expect(MatchSpec.safeParse(spec).success).toBe(true);
});

test.each([
  ['./x', /local file path or URL/],
  ['~x', /local file path or URL/],
  ['C:\\x', /local file path or URL/],
  ['https://x/y.conda', /local file path or URL/],
  ['-c', /^MatchSpec must not start with '-'/],
  [' numpy', /^MatchSpec must not have leading/],
  ['numpy\tx', /^MatchSpec must be a single line/],
])('the package %j is refused', (spec, message) => {
  expect(problemOf(MatchSpec, spec)).toMatch(message);
});

test.each(['https://a.example/channel', 'file:///x', '/local'])(
  'people may use the channel %s, agents not',
  (channel) => {
    expect(CondaChannel.safeParse(channel).success).toBe(true);
    expect(problemOf(AgentChannel, channel)).toBe(AGENT_CHANNEL_MESSAGE);
  },
);

test.each([
  [EnvironmentName, ['py3.12_env-1'], ['-x', '.x', 'a b', '']],
  [CondaPrefix, ['/opt/envs/x', 'C:\\envs\\x', 'c:/envs/x'], ['envs/x', '-x', '/a\tb']],
])('names and folders of environments', (schema, accepted, refused) => {
  // Comparing the filtered lists with `[]` makes a failure show the texts that were judged
  // wrongly.
  expect(accepted.filter((text) => !schema.safeParse(text).success)).toEqual([]);
  expect(refused.filter((text) => schema.safeParse(text).success)).toEqual([]);
});

test('which fields go together', () => {
  const { updatePackages, findRepodata, deleteEnvironment } = condaObject.methods;
  // `updateAll: false` without packages fails like the empty input, since it names nothing to
  // update.
  const updates = [
    { packages: ['numpy'] },
    { updateAll: true },
    { packages: ['numpy'], updateAll: true },
    { updateAll: false },
    {},
  ].map((input) => updatePackages.input.safeParse({ name: 'x', ...input }).success);
  expect(updates).toEqual([true, true, false, false, false]);
  expect(deleteEnvironment.input.safeParse({}).success).toBe(false);
  // The schema fills in a limit of 100 and accepts no more than 500.
  expect(findRepodata.input.parse({ query: 'num' })).toEqual({ query: 'num', limit: 100 });
  expect(findRepodata.input.safeParse({ query: 'num', limit: 501 }).success).toBe(false);
  expect(findRepodata.input.safeParse({ query: 'num', names: ['numpy'] }).success).toBe(false);
});

test('a program in an environment', () => {
  // The platform is an argument, so both forms can be tested on any system. The separator at the
  // folder's end must not be doubled.
  expect(condaExecutablePath('C:\\envs\\llm\\', 'llama-server', 'win32')).toBe(
    'C:\\envs\\llm\\Library\\bin\\llama-server.exe',
  );
  expect(condaExecutablePath('/opt/envs/llm/', 'llama-server', 'linux')).toBe('/opt/envs/llm/bin/llama-server');
  expect(() => condaExecutablePath('/opt', '../x', 'linux')).toThrow('Invalid executable name: ../x');
});
