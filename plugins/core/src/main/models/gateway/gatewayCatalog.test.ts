/*
 * Checks the fetching and the keeping of gateway details against a fake fetch that answers with
 * real Response objects. The first tests cover the joining of models with statistics and the
 * failures; the last one drives the catalog with a clock moved by hand.
 */
import { expect, test, vi } from 'vitest';
import type { ModelsState } from '../../../contracts';
import { createGatewayCatalog } from './createGatewayCatalog';
import { fetchGatewayDetails } from './fetchGatewayDetails';

const json = (body: unknown, status = 200) => new Response(JSON.stringify(body), { status });
/**
 * Tells the two requests apart by the end of the address. It takes functions, not responses,
 * because a Response body can be read only once.
 */
const web = (models: () => Response, statistics: () => Response = () => json([])) =>
  vi.fn(async (address: unknown) =>
    String(address).endsWith('/stats') ? statistics() : models(),
  ) as unknown as typeof fetch;

/**
 * The completion price is a number where text is expected, and the risk score of 150 is refused,
 * so neither shows up in the expected detail.
 */
const nova = {
  id: 'maker/nova',
  pricing: { prompt: '0.000003', completion: 0.5 },
  enkrypt: { risk_score: 150 },
  terminalBench: { overallScore: 0.5 },
  context_length: 1000,
};
const statistics = { openrouterId: 'maker/nova', slug: 'nova', chartData: { modeRankings: { code: 3 } } };

test('prices are told for a million tokens, and a value that cannot be is left out', async () => {
  const details = await fetchGatewayDetails(
    web(
      () => json({ data: [nova] }),
      () => json([statistics]),
    ),
  );
  expect(details).toEqual([
    {
      modelId: 'maker/nova',
      inputPricePerMillion: 3,
      vornBenchScore: 0.5,
      contextWindow: 1000,
      codeModeRank: 3,
      modelPageSlug: 'nova',
    },
  ]);
});

test('one damaged entry costs all statistics, but no model', async () => {
  // The second row has no slug, which fails the statistics as a whole, the good row included.
  const damaged = () => json([statistics, { openrouterId: 'x' }]);
  const [detail] = await fetchGatewayDetails(web(() => json({ data: [nova] }), damaged));
  expect(detail).toMatchObject({ modelId: 'maker/nova' });
  expect(detail).not.toHaveProperty('modelPageSlug');
});

// Response.error() has ok false and so counts like a bad status; '<html>' fails later, when it is
// read as JSON.
test.each([
  ['an error', () => json({}, 500), 'Vorn Gateway model details are unavailable.'],
  ['no connection', () => Response.error(), 'Vorn Gateway model details are unavailable.'],
  ['a web page', () => new Response('<html>'), 'Vorn Gateway returned invalid model details.'],
  ['a model without id', () => json({ data: [nova, {}] }), 'Vorn Gateway returned invalid model details.'],
])('%s is reported', async (_, models, message) => {
  await expect(fetchGatewayDetails(web(models))).rejects.toMatchObject({ code: 'UNAVAILABLE', message });
});

test('details stay for five minutes, a failure is not kept', async () => {
  let time = 1000;
  let state: ModelsState['gatewayCatalog'] = { details: [], fetchedAt: null };
  const models = vi.fn(() => json({ data: [nova] }));
  models.mockReturnValueOnce(json({}, 500));
  const catalog = createGatewayCatalog({
    fetch: web(models),
    now: () => time,
    read: () => state,
    write: (next) => void (state = next),
  });
  await expect(catalog.refresh()).rejects.toThrow();
  // The failure wrote nothing, so fetchedAt is still null and this asks again. Both calls share
  // that request, which makes two in all.
  await Promise.all([catalog.refresh(), catalog.refresh()]);
  // Fetched at 1000 and now 299,999 ms old, the details are still fresh.
  time += 299_999;
  await catalog.refresh();
  expect(models).toHaveBeenCalledTimes(2);
  // This brings the age to 300,000 ms, which no longer counts as fresh.
  time += 1;
  await catalog.refresh();
  expect(models).toHaveBeenCalledTimes(3);
});
