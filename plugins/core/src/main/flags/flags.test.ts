/*
 * Checks the flag code at several depths: a whole core against a local flag service, the service
 * client alone, the source with a fake client, and the stored values and context mapping as plain
 * calls. The fake client keeps the options it was opened with, so a test can deliver values by
 * hand in any order. Where a service is involved, values arrive in their own time, so those tests
 * poll.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { flagContextKey, kernelFlagsObject, type IdentityState, type Logger, silentLogger } from '@vorn/kernel';
import { startFlagService } from '@vorn/stand-in-flags';
import { expect, onTestFinished, test, vi } from 'vitest';
import { startLateAddress } from '../../../../../tests/support/startLateAddress';
import { startCore, temporaryFolder } from '../testing/startCore';
import { memoryStorage } from '@vorn/kernel/testing';
import { FeatureFlagSource } from './FeatureFlagSource';
import { describeFlagContext, flagContextOf } from './FlagContext';
import { openFlagServiceClient, type FlagServiceClientOptions } from './FlagServiceClient';
import { KnownFlagValues } from './KnownFlagValues';
import { registerFlags } from './registerFlags';
import { serviceContextOf } from './serviceContext';

const FLAG = 'external-api-apps-settings';

/**
 * Its condition is the context key of the flag, so the plugin's state shows whether a value got
 * all the way to the kernel.
 */
const pluginBehindTheFlag = {
  source: 'bundled' as const,
  manifest: {
    manifestVersion: 1 as const,
    id: 'vorn.behind',
    displayName: 'Behind',
    version: '1.0.0',
    when: { all: [flagContextKey(FLAG)] },
  },
  entry: { register() {} },
};

async function startService(values: Record<string, unknown>) {
  const file = join(temporaryFolder(), 'flags.json');
  // Text is written as it stands, which lets a test put broken JSON into the file.
  const write = (next: Record<string, unknown> | string) =>
    writeFileSync(file, typeof next === 'string' ? next : JSON.stringify(next));
  write(values);
  const service = await startFlagService({ file });
  onTestFinished(() => service.close());
  return { ...service, write };
}

test('a change of the flags file reaches the plugins behind the flag, and holds without a service', async () => {
  // The record is no boolean, string or number, so the client filters it out before anyone hears
  // of it.
  const service = await startService({ [FLAG]: false, record: {} });
  // Shared by both cores below, so the second one finds what the first one stored.
  const known = new KnownFlagValues(memoryStorage());
  const start = (serviceUrl: string) =>
    startCore({ register: (sdk) => registerFlags(sdk, { serviceUrl, known }), otherPlugins: [pluginBehindTheFlag] });

  const { kernel, core } = await start(service.url);
  // The service client is opened only after the 'ready' phase, so the core has to hear of its
  // window before values can come from the service.
  await kernel.windowShown();
  const flags = () => core.domainObjects.get(kernelFlagsObject)!.getState();
  await expect.poll(flags).toMatchObject({ ready: true, flags: { [FLAG]: { value: false, origin: 'source' } } });
  // Unfinished JSON, like a file caught in the middle of a write. The valid one that follows has
  // to get through all the same.
  service.write('{');
  service.write({ [FLAG]: true });
  await expect.poll(() => kernel.pluginState('vorn.behind')).toBe('active');
  expect(core.context.get(flagContextKey(FLAG))).toBe(true);
  await kernel.stop();

  // No flag service answers here, so the value true can come only from the store that the first
  // core filled.
  const unreachable = 'http://127.0.0.1:9';
  const { kernel: later } = await start(unreachable);
  await expect.poll(() => later.pluginState('vorn.behind')).toBe('active');
});

test('flags of a service that comes up late arrive', async () => {
  const address = await startLateAddress();
  const onValues = vi.fn();
  const client = await openFlagServiceClient({
    serviceUrl: address.url,
    environmentId: 'e1',
    context: { kind: 'user', key: 'anonymous', anonymous: true },
    logger: silentLogger,
    onValues,
  });
  onTestFinished(() => client.close());
  // A failed start is logged and not thrown, and values are told only after a successful one, so
  // this settles with the callback still unused.
  await client.start();
  expect(onValues).not.toHaveBeenCalled();
  address.leadTo((await startService({ late: 1 })).url);
  // lastCall is the list of arguments, hence the array around the values.
  await expect.poll(() => onValues.mock.lastCall).toEqual([{ late: 1 }]);
});

const account = {
  id: 'ada@example.com',
  email: 'ada@example.com',
  attributes: { isEmployee: true },
  source: 'vorn.core/a',
};
const signedOut: IdentityState = { primary: null, linked: [] };
const signedIn: IdentityState = { primary: account, linked: [] };

test('answers for somebody who is no longer signed in are dropped, and nobody is asked about twice', async () => {
  const opened: FlagServiceClientOptions[] = [];
  const close = vi.fn(async () => {});
  const source = new FeatureFlagSource({
    serviceUrl: '',
    environmentId: '',
    appVersion: '1.0.0',
    logger: silentLogger,
    known: new KnownFlagValues(memoryStorage()),
    openClient: async (options) => {
      opened.push(options);
      return { start: async () => {}, close };
    },
  });
  await source.identify(signedIn);
  // The fake client reports nothing and the store is empty, so identify falls back to publishing
  // an empty record.
  expect(source.values()).toEqual({});
  // The clone is another object with the same JSON text, which must not open a second client.
  await source.identify(structuredClone(signedIn));
  expect(opened).toHaveLength(1);
  await source.identify(signedOut);
  opened[1]?.onValues({ a: 1 });
  // This callback belongs to attempt 1 while the counter stands at 2, so its value is dropped and
  // a stays 1.
  opened[0]?.onValues({ a: 2 });
  expect(source.values()).toEqual({ a: 1 });
  // Only the first client is closed, when the identity changes; the second is still in use.
  expect(close).toHaveBeenCalledOnce();
});

test('a damaged record of known values costs only itself', () => {
  const context = flagContextOf(signedOut);
  const storage = memoryStorage();
  new KnownFlagValues(storage).set(context, { a: 1 });
  const { known } = storage.saved['flag-cache'] as { known: object[] };
  // The damaged entry is put before the good one, and its values are text where a record is
  // expected. Reading must drop that entry alone.
  storage.saved['flag-cache'] = { known: [{ context: 'other', values: 'damaged' }, ...known] };
  expect(new KnownFlagValues(storage).get(context)).toEqual({ a: 1 });
});

test('the service learns of the organisation and of linked accounts, each under a kind of its own', () => {
  // Two accounts of one plugin, so the second cannot take the plugin's name as its kind.
  const linked: IdentityState['linked'] = [
    { id: '1', attributes: { plan: 'pro' }, source: 'vorn.fernhold/a' },
    { id: '2', attributes: {}, source: 'vorn.fernhold/b' },
  ];
  const organization = { id: 'o1', name: 'Org' };
  const context = flagContextOf({ primary: { ...account, organization }, linked });
  // An organization or a linked account makes the context a 'multi' one. Each account's id becomes
  // its key, and its attributes stand beside that key.
  expect(serviceContextOf(context, '1.0.0')).toEqual({
    kind: 'multi',
    user: {
      key: 'ada@example.com',
      anonymous: false,
      email: 'ada@example.com',
      is_fernhold_employee: true,
      app_version: '1.0.0',
      linked_accounts: ['vorn.fernhold', 'vorn.fernhold.b'],
    },
    organization: { key: 'o1', name: 'Org' },
    'vorn.fernhold': { key: '1', plan: 'pro' },
    'vorn.fernhold.b': { key: '2' },
  });
  expect(describeFlagContext(context)).toBe(
    'userId=set employee=true email=a***@example.com org=o1 linked=vorn.fernhold,vorn.fernhold.b',
  );
  // With nobody signed in there is just the user, whose fields stand next to the kind.
  expect(serviceContextOf(flagContextOf(signedOut), '1.0.0')).toEqual({
    kind: 'user',
    key: 'anonymous',
    anonymous: true,
    is_fernhold_employee: false,
    app_version: '1.0.0',
  });
});

test('no line of the log holds an e-mail address', async () => {
  const service = await startService({ a: 1 });
  const lines: string[] = [];
  const write = (line: string) => void lines.push(line);
  // All levels write to the same list, so a leak is found whichever level it is logged at.
  const logger: Logger = { debug: write, info: write, warn: write, error: write };
  const context = serviceContextOf(flagContextOf(signedIn), '1.0.0');
  const onValues = vi.fn();
  const options = { serviceUrl: service.url, environmentId: 'e1', context, logger, onValues };
  const client = await openFlagServiceClient(options);
  await client.start();
  await client.close();
  expect(onValues).toHaveBeenCalledWith({ a: 1 });
  // An address could carry the context as base64, where a search for the plain e-mail finds
  // nothing. The first 40 characters stand for its first 30 bytes.
  const encoded = Buffer.from(JSON.stringify(context)).toString('base64').slice(0, 40);
  expect(lines.filter((line) => line.includes('ada@example.com') || line.includes(encoded))).toEqual([]);
});
