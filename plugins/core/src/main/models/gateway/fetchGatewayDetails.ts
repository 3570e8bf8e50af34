/*
 * Fetches the model list and the statistics side by side and joins them by model id into one
 * detail per listed model. The model list is required, so a failed or malformed one raises
 * UNAVAILABLE, while bad statistics shrink to an empty list. Optional fields are checked singly,
 * so an unusable value is left out and its model stays.
 */
import { KernelError, isRecord } from '@vorn/kernel';
import { z } from 'zod';
import { GatewayModelDetail, PRODUCT_WEB_HOST } from '../../../contracts';
import { validFields } from '../../validFields';

const MODELS_PATH = '/api/gateway/models';
const STATISTICS_PATH = '/api/models/stats';

/**
 * One entry without an id fails the whole list. Loose objects keep their other fields, which are
 * still unchecked when describeModel reads them.
 */
const ModelList = z.object({ data: z.array(z.looseObject({ id: z.string().min(1) })) });
const Statistics = z.array(z.looseObject({ openrouterId: z.string().min(1), slug: z.string().min(1) }));

type ModelEntry = z.infer<typeof ModelList>['data'][number];
type StatisticsEntry = z.infer<typeof Statistics>[number];

/** What the gateway publishes about its models. Statistics are an extra: without them the rest still counts. */
export async function fetchGatewayDetails(fetchFromWeb: typeof fetch): Promise<GatewayModelDetail[]> {
  // Turns a failed request and a bad status alike into undefined, so that neither request can
  // reject the pair and the caller chooses which answer it can do without.
  const read = async (path: string): Promise<Response | undefined> => {
    try {
      const response = await fetchFromWeb((process.env.VORN_WEB_HOST_URL || PRODUCT_WEB_HOST) + path);
      return response.ok ? response : undefined;
    } catch {
      return undefined;
    }
  };
  const [modelsAnswer, statisticsAnswer] = await Promise.all([read(MODELS_PATH), read(STATISTICS_PATH)]);
  if (!modelsAnswer) throw new KernelError('UNAVAILABLE', 'Vorn Gateway model details are unavailable.');
  const list = ModelList.safeParse(await readJson(modelsAnswer));
  if (!list.success) throw new KernelError('UNAVAILABLE', 'Vorn Gateway returned invalid model details.');

  // A missing answer is undefined, which fails the array schema and so ends in the empty default.
  const { data: statistics = [] } = Statistics.safeParse(statisticsAnswer && (await readJson(statisticsAnswer)));
  // If two rows share an openrouterId, the later one counts.
  const statisticsById = new Map(statistics.map((entry) => [entry.openrouterId, entry]));
  return list.data.data.map((model) => describeModel(model, statisticsById.get(model.id)));
}

async function readJson(response: Response): Promise<unknown> {
  try {
    return await response.json();
  } catch {
    return undefined;
  }
}

function describeModel(model: ModelEntry, statistics: StatisticsEntry | undefined): GatewayModelDetail {
  // A section that is missing or no object reads as {}, so its fields become undefined instead of
  // throwing.
  const section = (name: string) => (isRecord(model[name]) ? model[name] : {});
  const [pricing, benchmark] = [section('pricing'), section('terminalBench')];
  const chart = isRecord(statistics?.chartData) ? statistics.chartData : {};
  // The id is required and set directly; the remaining schemas are the ones each optional value
  // must pass.
  const { modelId: _modelId, ...optionalFields } = GatewayModelDetail.shape;
  return {
    modelId: model.id,
    ...validFields(optionalFields, {
      description: model.description,
      inputPricePerMillion: pricePerMillion(pricing.prompt),
      outputPricePerMillion: pricePerMillion(pricing.completion),
      averageAttemptCostUsd: benchmark.avgAttemptCostUsd,
      vornBenchScore: benchmark.overallScore,
      codingIndex: statistics?.codingIndex,
      codeModeRank: isRecord(chart.modeRankings) ? chart.modeRankings.code : undefined,
      enkryptRiskScore: section('enkrypt').risk_score,
      contextWindow: model.context_length,
      maxOutputTokens: section('top_provider').max_completion_tokens,
      isFree: model.isFree,
      mayTrainOnYourPrompts: model.mayTrainOnYourPrompts,
      hasUserByokAvailable: model.hasUserByokAvailable,
      modelPageSlug: statistics?.slug,
    }),
  };
}

/** The gateway gives prices as text, for a single token. */
function pricePerMillion(price: unknown): number | undefined {
  // Number('') is 0, so blank text would otherwise become a price of zero.
  if (typeof price !== 'string' || price.trim() === '') return undefined;
  // Fifteen digits are what a number holds exactly: 0.000003 is 3 a million, not 2.9999999999999996.
  return Number((Number(price) * 1_000_000).toPrecision(15));
}
