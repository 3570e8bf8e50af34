/*
 * Feeds whole query strings to the link parser and compares the complete result, with a case for
 * each reason of refusal, then checks what telemetry keeps of an accepted link.
 */
import { expect, test } from 'vitest';
import { modelInstallLinkTelemetry, parseModelInstallLink } from './parseModelInstallLink';

// Two cases stand right at a rule's edge: 129 letters are one over the limit, and a..b fails by
// its double dot alone.
test.each([
  ['page=2', undefined],
  ['modelAction=install&model= qwen3-8b &file=', { kind: 'install', model: 'qwen3-8b' }],
  ['modelAction=install&model=a&file=q4&source=mail', { kind: 'install', model: 'a', file: 'q4', source: 'mail' }],
  ['modelAction=Install&model=a', { kind: 'invalid', reason: 'unsupported-action' }],
  ['model=a', { kind: 'invalid', reason: 'unsupported-action' }],
  ['modelAction=install', { kind: 'invalid', reason: 'missing-model' }],
  ['modelAction=install&model=org/a', { kind: 'invalid', reason: 'invalid-model' }],
  ['modelAction=install&model=a..b', { kind: 'invalid', reason: 'invalid-model' }],
  [`modelAction=install&model=${'a'.repeat(129)}`, { kind: 'invalid', reason: 'invalid-model' }],
  ['modelAction=install&model=a&file=.q4', { kind: 'invalid', reason: 'invalid-file' }],
])('%s', (search, expected) => {
  expect(parseModelInstallLink(Object.fromEntries(new URLSearchParams(search)))).toEqual(expected);
});

test('what is told of a link says neither the model nor where it stood', () => {
  // The whole object is compared, so a model or file name added to the data would fail here.
  const { data } = modelInstallLinkTelemetry({ kind: 'install', model: 'secret', file: 'q4', source: 'my.site' });
  expect(data).toEqual({ hasFile: true, source: 'other' });
});
