/*
 * Checks the path from stored settings through the form's values and back to what would be saved.
 * Values equal to the defaults are left out of the result, and flags that the form does not show
 * are carried over.
 */
import { expect, test } from 'vitest';
import type { ServerSettings } from '../../contracts';
import { changedSettings, parsePort, serverSettingsFormValues, type ServerSettingsValues } from './serverSettingsForm';

const llamaFlags = { threads: '2' };

test.each<[string, ServerSettings, Partial<ServerSettingsValues>, ServerSettings | undefined]>([
  ['what counts anyway', {}, { modelLoadMode: 'one', serveOnLocalNetwork: false }, undefined],
  ['all models', {}, { modelLoadMode: 'all' }, { modelLoadMode: 'all' }],
  ['no port, and keeps the flags', { port: 8080, llamaFlags }, { port: '' }, { llamaFlags }],
  ['no network', { port: 1, serveOnLocalNetwork: true }, { serveOnLocalNetwork: false }, { port: 1 }],
])('saves %s', (_what, stored, typed, expected) => {
  const values = { ...serverSettingsFormValues(stored), ...typed };
  const port = parsePort(values.port);
  // A port that does not parse gives false here, which toEqual tells apart from the undefined of
  // an unchanged form.
  expect(port.ok && changedSettings(values, port.value, stored)).toEqual(expected);
});

test.each(['0', '65536', '80.5', 'http'])('%s is no port', (text) => {
  expect(parsePort(text)).toEqual({ ok: false, error: 'Server port must be an integer from 1 to 65535.' });
});
