/*
 * Tests the domain map without drawing it: building the model from a snapshot, routing an activity
 * through it, laying it out, animating traffic and logging. The small builders at the top fill in
 * the fields a test doesn't care about.
 */
import { expect, it } from 'vitest';
import { DomainActivityLog, payloadText } from './activity/DomainActivityLog';
import { buildDomainMapModel } from './model/buildDomainMapModel';
import { routeActivity } from './model/queries';
import type { DomainMapSnapshot } from './model/types';
import { DomainTrafficAnimator } from './scene/DomainTrafficAnimator';
import { archPoint, layoutDomainMap } from './scene/layoutDomainMap';

/**
 * The owner is read from the id, so a/one belongs to a. The test for the layout relies on this to
 * place objects with their plugins.
 */
const domain = (id: string, home: 'main' | 'renderer' = 'main') => {
  return { id, owner: id.split('/')[0]!, home, events: ['changed'] };
};
/**
 * The two flags say whether the plugin has a part in the main process and in the window. Both are
 * on unless a test turns one off.
 */
const plugin = (id: string, main = true, web = true) => ({ id, name: id.toUpperCase(), main, web });
const listens = (domainId: string, pluginId: string, process: 'main' | 'window', events: string[] = []) => {
  return { domainId, subscriber: { kind: 'plugin' as const, id: pluginId, pluginId }, state: true, events, process };
};
/**
 * Everything is empty and provided unless the given fields say otherwise, as they are spread last.
 */
const snapshot = (fields: Partial<DomainMapSnapshot>): DomainMapSnapshot => ({
  plugins: [],
  domains: [],
  points: [],
  contributions: [],
  subscriptions: [],
  isProvided: () => true,
  ...fields,
});

it('a window hears the main process through its mirror, and the map never shows its own listeners', () => {
  // Two subscriptions of b to the same object differ only in their events, to see them merged. The
  // one by vorn.domain-map is the map's own.
  const model = buildDomainMapModel(
    snapshot({
      plugins: [plugin('a'), plugin('b')],
      domains: [domain('a/one'), domain('b/view', 'renderer')],
      subscriptions: [
        listens('a/one', 'b', 'window', ['x']),
        listens('a/one', 'b', 'window', ['changed']),
        listens('a/one', 'vorn.domain-map', 'window'),
        listens('b/view', 'a', 'main'),
      ],
    }),
  );
  expect(model.mirrors).toEqual([{ key: 'mirror:a/one', domainId: 'a/one' }]);
  // The match fails on a different number of elements, so exactly one use may remain. Its events
  // are joined and sorted.
  expect(model.uses).toMatchObject([{ source: 'mirror:a/one', events: ['changed', 'x'], targetKey: 'window:b' }]);
  expect(model.plugins.map(({ key }) => key)).toEqual(['main:a', 'window:kernel', 'window:b']);
  const route = routeActivity(model, 'a/one', { kind: 'event', domainId: 'a/one', event: 'changed' });
  // The listener sits in the window and the object in main, so nothing is reached directly and the
  // one use is relayed by the mirror.
  expect(route).toMatchObject({ direct: [], relayed: [{}], mirror: { key: 'mirror:a/one' } });
});

it('an extension point stands where its owner runs, and contributors where they have a part', () => {
  // The point may run anywhere, but its owner a has no main part, so it lands in the window.
  // Plugin b has no window part and contributes from main; its repeated contribution gives a
  // single feed.
  const { points, feeds } = buildDomainMapModel(
    snapshot({
      plugins: [plugin('a', false), plugin('b', true, false)],
      points: [{ id: 'a/slot', owner: 'a', process: 'any' }],
      contributions: [
        { pointId: 'a/slot', pluginId: 'b' },
        { pointId: 'a/slot', pluginId: 'b' },
      ],
    }),
    { includePoints: true },
  );
  expect(points).toMatchObject([{ key: 'window:point:a/slot' }]);
  expect(feeds).toMatchObject([{ from: 'main:b', point: 'window:point:a/slot' }]);
});

it('lays platforms around the kernel, each with room for what stands on it', () => {
  const objects = (owner: string, count: number) =>
    Array.from({ length: count }, (_, index) => domain(`${owner}/${index}`));
  const model = buildDomainMapModel(
    snapshot({
      plugins: [plugin('vorn.core'), plugin('vorn.git')],
      domains: [...objects('kernel', 3), ...objects('vorn.core', 5), ...objects('vorn.git', 1)],
    }),
  );
  const { plugins, planes } = layoutDomainMap(model);
  const core = plugins.get('main:vorn.core')!;
  // Flattens eight numbers for one comparison: the position and radius of vorn.core, the position
  // of vorn.git and the radius of the first plane. The two positions mirror each other across the
  // centre.
  const rounded = [...core.position, core.radius, ...plugins.get('main:vorn.git')!.position, planes[0]!.radius];
  expect(rounded.map((value) => Number(value.toFixed(3)))).toEqual([
    -2.709, 2.5, -0.875, 1.047, 2.709, 2.5, 0.875, 4.894,
  ]);
  expect(archPoint([0, 0, 0], [10, 0, 0])[1]).toBeCloseTo(1.7);
});

// The second pulse waits for the travel time of the first, as a relay through a mirror would.
it('a pulse lights its line until it has arrived, and a moment longer', () => {
  const traffic = new DomainTrafficAnimator();
  traffic.send('a', 'event', [{ key: 'line' }]);
  traffic.send('mirror', 'state', [{ key: 'relayed' }], { after: traffic.travelSeconds });
  // Before any time has passed only the first pulse flashes, because the delayed one has not
  // started.
  expect(traffic.flashes().map(({ domainId }) => domainId)).toEqual(['a']);
  traffic.advance(1.2);
  expect(traffic.litLinks().get('relayed')).toEqual({ strength: 1, kind: 'state' });
  // A tenth of a second into a fade of 0.6 leaves about 0.83, while the relayed line, still under
  // way, is at full strength.
  expect(traffic.litLinks().get('line')?.strength).toBeCloseTo(1 - 0.1 / 0.6);
  traffic.advance(2);
  expect(traffic.idle).toBe(true);
});

it('the log cuts payloads, and prints what cannot be written as such', () => {
  const cyclic: Record<string, unknown> = {};
  cyclic['self'] = cyclic;
  // With its two quotes this makes 161 characters, one too many. The cut keeps the opening quote
  // and 158 letters and adds the ellipsis, 160 in all.
  const long = 'x'.repeat(159);
  expect(payloadText(long, 160)).toBe(`"${'x'.repeat(158)}…`);
  // One letter less makes exactly 160 characters with the quotes, which must pass uncut.
  expect([payloadText(long.slice(1), 160).length, payloadText(cyclic, 160), payloadText(undefined, 160)]).toEqual([
    160,
    '[unprintable]',
    '',
  ]);
  // The third entry pushes out the first, yet the ids go on counting and are not given out again.
  const log = new DomainActivityLog({ limit: 2 });
  for (const event of ['a', 'b', 'c']) log.add({ kind: 'event', domainId: 'd', event }, 1);
  expect(log.entries().map(({ id, name }) => [id, name])).toEqual([
    [3, 'c'],
    [2, 'b'],
  ]);
});
