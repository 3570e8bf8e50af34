/*
 * Tests the analytics sink by itself and then as registered in a started core. The first tests
 * hand records straight to the sink and look at the batches that a fake service has collected. The
 * last one tracks events through the kernel while it changes the acceptance of the terms and the
 * user's choice, to show that both are needed.
 */
import { kernelDataCollectionObject, kernelTelemetryObject, silentLogger, type TelemetryRecord } from '@vorn/kernel';
import { expect, test, vi } from 'vitest';
import { termsObject } from '../../contracts';
import { startCore } from '../testing/startCore';
import { ProductAnalyticsSink } from './ProductAnalyticsSink';
import { registerTelemetry } from './registerTelemetry';

type Batch = { event: string; distinct_id: string; properties: Record<string, unknown> }[];

/** A service that keeps what it is sent. */
function analyticsService() {
  const posted: { address: string; api_key: string; batch: Batch }[] = [];
  // Kept apart from the recording, so a test can make the answer fail while the request is still
  // noted.
  const answer = vi.fn(async () => new Response('{}'));
  const send = (async (address: string, { body }: { body: string }) => {
    posted.push({ address, ...JSON.parse(body) });
    return answer();
  }) as unknown as typeof fetch;
  // The two slashes at the end are there to show that the sink trims them.
  return { posted, answer, options: { projectKey: 'key', serviceUrl: 'http://analytics.test//', fetch: send } };
}

/**
 * The timestamp equals exactly one cohort length, 65 * 86,400 * 1000 = 5,616,000,000 ms, so the
 * cohort is 1. The data carries an appName of its own to show that the sink's value wins.
 */
const record = (email?: string, change: Partial<TelemetryRecord> = {}): TelemetryRecord => ({
  name: 'Page Visit',
  key: 'vorn.shell/page-visit',
  pluginId: 'vorn.shell',
  data: { page: 'home', appName: 'x' },
  identity: {
    primary: email ? { id: email, email, attributes: { isEmployee: true }, source: 'vorn.core/vorn-account' } : null,
    linked: [],
  },
  installationId: 'installation',
  environment: 'stable',
  timestamp: 5_616_000_000,
  ...change,
});

function createSink() {
  const service = analyticsService();
  const sink = new ProductAnalyticsSink({
    ...service.options,
    appVersion: '1.2.3',
    appRunId: 'run',
    logger: silentLogger,
  });
  return { ...service, sink };
}

test('the service learns who an event is about, and that the person had another id before', async () => {
  const { sink, posted } = createSink();
  // Goes from signed out to signed in, then repeats the same person in another spelling, which
  // must not identify her again, and at last changes to another person.
  for (const email of [undefined, 'Ada@Example.com', 'ada@example.com', 'bob@example.com'])
    await sink.deliver(record(email));
  expect(posted.map(({ batch }) => batch.map((item) => [item.event, item.distinct_id, item.properties.alias]))).toEqual(
    [
      [['Page Visit', 'installation', undefined]],
      [
        ['$create_alias', 'ada@example.com', 'installation'],
        ['$identify', 'ada@example.com', undefined],
        ['Page Visit', 'ada@example.com', undefined],
      ],
      [['Page Visit', 'ada@example.com', undefined]],
      [
        ['$create_alias', 'bob@example.com', 'ada@example.com'],
        ['$identify', 'bob@example.com', undefined],
        ['Page Visit', 'bob@example.com', undefined],
      ],
    ],
  );
  expect(posted[0]).toMatchObject({ address: 'http://analytics.test/batch/', api_key: 'key' });
  expect(posted[0]?.batch[0]?.properties).toMatchObject({ page: 'home', appName: 'vorn-desktop', appRunId: 'run' });
  // Without an email there is no cohort, although the record has a timestamp.
  expect(posted[0]?.batch[0]?.properties).not.toHaveProperty('cohortId');
  expect(posted[1]?.batch[1]?.properties).toEqual({
    $set: { email: 'ada@example.com', is_fernhold_employee: true, cohortId: 1 },
  });
});

test('a first event of somebody who is signed in has no other id to name', async () => {
  const { sink, posted } = createSink();
  // One millisecond short of a full cohort length, so the division is rounded down to 0.
  await sink.deliver(record('ada@example.com', { timestamp: 5_615_999_999 }));
  expect(posted[0]?.batch.map(({ event }) => event)).toEqual(['$identify', 'Page Visit']);
  expect(posted[0]?.batch[1]?.properties.cohortId).toBe(0);
});

test('a development build sends nothing, and a service out of reach harms nobody', async () => {
  const { sink, posted, answer } = createSink();
  await sink.deliver(record('ada@example.com', { environment: 'development' }));
  expect(posted).toEqual([]);
  // Fails the next answer only. The sink must catch this, or the await below would reject and fail
  // the test.
  answer.mockRejectedValueOnce(new Error('offline'));
  await sink.deliver(record());
  await sink.flush();
  // The request was noted before its answer failed. The count also shows that flush does not send
  // it a second time.
  expect(posted).toHaveLength(1);
});

test('events are sent once the terms are accepted and while the user allows it, from the very next one on', async () => {
  const { posted, options } = analyticsService();
  // Both functions are placeholders until the callbacks below have run, because the setters they
  // need come from the objects provided there.
  let choose = (_allowed: boolean) => {};
  let acceptTerms = () => {};
  const { core, kernel } = await startCore({
    register(sdk) {
      const initialState = { version: '1', accepted: false, acceptedAt: null };
      const terms = sdk.domainObjects.provide(termsObject, () => ({
        initialState,
        methods: { accept: () => initialState },
      }));
      acceptTerms = () => terms.setState({ version: '1', accepted: true, acceptedAt: 1 });
      registerTelemetry(sdk, options);
    },
    // Provides the data-collection state in place of the kernel's usual source, so the test can
    // switch permission on and off.
    prepare({ domainObjects }) {
      const state = { choice: false, allowed: false, installationId: 'installation', environment: 'stable' };
      const { setState } = domainObjects.provide(kernelDataCollectionObject, () => ({
        initialState: state,
        methods: { setChoice() {} },
      }));
      choose = (allowed) => setState({ ...state, choice: allowed, allowed });
    },
  });
  const track = () => core.domainObjects.get(kernelTelemetryObject)!.methods.track({ event: 'logged-in' });
  const events = () => posted.flatMap(({ batch }) => batch.map(({ event }) => event));
  choose(true);
  await track();
  // The user allows it, but the terms are not accepted yet.
  expect(events()).toEqual([]);
  choose(false);
  acceptTerms();
  // Now it is the other way round: the terms are accepted, but the user does not allow it. This
  // event must not turn up later either, as the final count shows.
  await track();
  choose(true);
  // Permission is given before this call, so the start event tracked in the started phase can pass
  // as well.
  await kernel.windowShown();
  await track();
  // Polls because the start event is not awaited here, and leaves the order of the two open. The
  // service gets titles such as 'Logged In' where the code tracked 'logged-in'.
  await expect.poll(events).toEqual(expect.arrayContaining(['Zudovuz Initialized', 'Logged In']));
  choose(false);
  await track();
  // Still the two from before, so withdrawing permission works from the next event on.
  expect(events()).toHaveLength(2);
});
