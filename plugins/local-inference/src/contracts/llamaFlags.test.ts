/*
 * Tests how llama.cpp flags are read, refused and written, how settings are checked and compacted,
 * which arguments the router gets, and what the catalog schemas accept. The flag cases go through
 * one helper that returns either the flags or the error text, so a table row can state its outcome
 * as a plain value.
 */
import { describe, expect, it, test } from 'vitest';
import { CatalogModel, CatalogSourceInput } from './catalog';
import { formatLlamaFlags, parseLlamaFlags, splitExtraArguments } from './flagTexts';
import { buildRouterArguments } from './router';
import {
  compactServerSettings,
  isSettingOverriddenByFlag,
  ModelSettings,
  pickSamplingSettings,
  ServerSettings,
} from './settings';

const read = (text: string) => {
  const result = parseLlamaFlags(text);
  return result.ok ? result.flags : result.error;
};

// The first line that is neither empty nor a comment decides the form: with `--` in front the text
// is read as a command line, otherwise as `name = value` lines. In `--temp -1` the `-1` is a
// value, since only two hyphens start the next flag. `--a=b=c` is split at its first equals sign,
// which leaves `b=c`.
test.each([
  ['Ctx_Size = 4096', { 'ctx-size': '4096' }],
  ['# note\n\nn-gpu-layers=99\r\n  mlock = true', { 'n-gpu-layers': '99', mlock: 'true' }],
  ['--temp -1 --mlock', { temp: '-1', mlock: 'true' }],
  ['# note\n--a=b=c\n--d "x \\" # y" --e \'a\\b\'', { a: 'b=c', d: 'x " # y', e: 'a\\b' }],
  ['--a one\\ word\n# a comment "with a quote\n--b 2', { a: 'one word', b: '2' }],
  ['', {}],
  ['# only a note', {}],
])('%j', (text, flags) => {
  expect(read(text)).toEqual(flags);
});

// In `--a b -c` the flag has already taken `b`, so `-c` stands where a flag must come. The `#` in
// `--a b # note` is an ordinary word, because a comment can only start a line. `--CTX_SIZE`
// collides with `--ctx-size`, as names are normalized before they are compared.
test.each([
  ['--port 1', 'Set port in Server settings, not as a llama.cpp flag.'],
  ['models-max = 2', 'Set models kept loaded in Server settings, not as a llama.cpp flag.'],
  ['--host x', 'Cannot override reserved llama.cpp flag "host".'],
  ['--ctx-size 1 --CTX_SIZE 2', 'llama.cpp flag "ctx-size" is set more than once.'],
  ['--a=', 'Flag name and value are both required.'],
  ['--1a 2', 'Each llama.cpp flag name must be like "n-gpu-layers".'],
  ['--a "x', 'Extra arguments contain an unterminated quote.'],
  ['--a x\\', 'Extra arguments end with an incomplete escape.'],
  ['--a b -c', 'Expected a llama.cpp flag, but found "-c".'],
  ['--a b # note', 'Expected a llama.cpp flag, but found "#".'],
  ['--a "b\nc"', 'llama.cpp flag values must be a single line.'],
  ['just words', 'Each llama.cpp flag must be in the form "name = value".'],
])('%j is refused: %s', (text, message) => {
  expect(read(text)).toBe(message);
});

// Adjoining quoted and bare pieces form one word, so `'b c'd` becomes `b cd`.
test('an empty quoted word counts', () => {
  expect(splitExtraArguments(`a "" 'b c'd`)).toEqual({ ok: true, tokens: ['a', '', 'b cd'] });
});

test('what is written is read back the same', () => {
  // Each value strains the writer differently: `true` is written as a bare flag, `--verbose` needs
  // an equals sign so as not to become a flag itself, and quotes, backslashes and blanks need
  // quoting or escaping.
  const values = [
    'true',
    '4096',
    '-1',
    '--verbose',
    '--a "b" #c',
    'with blanks',
    '#x',
    '"quoted"',
    "it's",
    'C:\\m',
    'a=b',
    'é',
  ];
  const flags = Object.fromEntries(values.map((value, index) => [`flag-${index}`, value]));
  expect(read(formatLlamaFlags(flags))).toEqual(flags);
});

describe('settings', () => {
  it('leaves to the server what is its own', () => {
    // Gives an empty list when the schema accepts the flag, so `[]` below means allowed.
    const messages = (schema: typeof ModelSettings | typeof ServerSettings, name: string) =>
      schema.safeParse({ llamaFlags: { [name]: 'x' } }).error?.issues.map(({ message }) => message) ?? [];
    expect(messages(ModelSettings, 'jinja')).toEqual([]);
    expect(messages(ServerSettings, 'jinja')).toEqual(['Cannot override reserved llama.cpp flag "jinja".']);
    expect(messages(ModelSettings, 'port')).toEqual(['Set port in Server settings, not as a llama.cpp flag.']);
    // The whole parse has to fail here; a schema that quietly dropped `host` would not pass.
    expect(ServerSettings.safeParse({ host: 'x' }).success).toBe(false);
  });

  it('stores only what says something', () => {
    // A `topK` of 0 is a real choice and stays although it is falsy, while `false` and an empty
    // flag object are dropped.
    expect(pickSamplingSettings({ topK: 0, includeVornContext: false, llamaFlags: {} })).toEqual({ topK: 0 });
    expect(pickSamplingSettings({ includeVornContext: false })).toBeUndefined();
    // Mode `one` and a `false` switch say nothing new, so nothing is left to store; `all` below is
    // kept.
    expect(compactServerSettings({ modelLoadMode: 'one', serveOnLocalNetwork: false })).toBeUndefined();
    expect(compactServerSettings({ port: 1, modelLoadMode: 'all' })).toEqual({ port: 1, modelLoadMode: 'all' });
  });

  it('knows the flags that win over a setting', () => {
    // `ctx` is another spelling of the context size flag, so aliases have to count as well.
    expect(isSettingOverriddenByFlag({ llamaFlags: { ctx: '1' } }, 'contextLength')).toBe(true);
    expect(isSettingOverriddenByFlag({ llamaFlags: { ctx: '1' } }, 'topP')).toBe(false);
    expect(isSettingOverriddenByFlag(undefined, 'topP')).toBe(false);
  });
});

test('the server listens to this computer only and gets its flags in the way it reads them', () => {
  const files = { port: 8080, apiKeyPath: '/k', presetPath: '/p', modelCount: 3 };
  const given = buildRouterArguments({
    ...files,
    settings: { modelLoadMode: 'all', llamaFlags: { 'n-gpu-layers': '99', mlock: 'true' } },
  });
  // Mode `all` turns the three models into `--models-max 3`. The person's flags come last and
  // sorted by name, and `mlock` loses its value `true` because it is written as a bare flag.
  expect(given.join(' ')).toBe(
    '--host 127.0.0.1 --port 8080 --api-key-file /k --models-preset /p --models-max 3 --no-models-autoload --jinja ' +
      '--mlock --n-gpu-layers 99',
  );
  expect(buildRouterArguments(files)).toContain('1');
});

test('a catalog may leave things out, but no digest and no proper file name', () => {
  const model = {
    id: 'm',
    name: 'M',
    description: '',
    numParameters: 1,
    modelType: 'chat',
    publisher: '',
    libraryName: '',
    license: '',
    contextWindowSize: 0,
  };
  const parsed = CatalogModel.parse(model);
  expect([parsed.tags, parsed.quantizations, parsed.capabilities.chat]).toEqual([[], [], false]);
  const accepts = (sha256: string, fileName: string) =>
    CatalogModel.safeParse({ ...model, quantizations: [{ id: 'q', method: 'Q4', sizeBytes: 1, sha256, fileName }] })
      .success;
  // Upper-case hex is accepted; dropping one character below leaves 63, which is refused.
  const digest = 'A'.repeat(64);
  expect(accepts(digest, 'Model-1.0_Q4.gguf')).toBe(true);
  expect(accepts(digest.slice(1), 'm.gguf')).toBe(false);
  // The last name has 251 letters and a five-character extension, 256 in all and one over the
  // limit.
  for (const name of ['.m.gguf', 'm.GGUF', '../m.gguf', `${'m'.repeat(251)}.gguf`]) {
    expect(accepts(digest, name)).toBe(false);
  }
  expect(
    [undefined, {}, { source: 'a.b/c' }, { source: '' }].map((input) => CatalogSourceInput.safeParse(input).success),
  ).toEqual([true, true, true, false]);
});
