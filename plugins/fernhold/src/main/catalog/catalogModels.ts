/*
 * Describes the site's answer to a list request and maps it to the catalog's own models.
 * CatalogAnswer checks the raw answer first; mapCatalogModel then takes the parsed result,
 * converts each model and keeps those with at least one usable file. Names outrank the site's own
 * numbers for the parameter count, and that corrected count also feeds the estimate of active
 * parameters.
 */
import type { CatalogList, CatalogModel, CatalogQuantization } from '@vorn/plugin-local-inference/contracts';
import { z } from 'zod';
import { estimateActiveParameters, parameterCountFromName } from './parameterCounts';

const Name = z.string().min(1);
const Count = z.int().min(0);

/**
 * Missing details are allowed here and only cost the file its place in toQuantization. A malformed
 * one, such as a hash of 63 digits or a size of 0, fails the whole answer.
 */
const SiteFile = z.object({
  file_uuid: Name,
  format: z.string().optional(),
  quant_method: z.string().nullish(),
  size_bytes: z.int().positive().optional(),
  sha256: z
    .string()
    .regex(/^[\da-f]{64}$/i)
    .nullish(),
  published: z.boolean().nullish(),
});
type SiteFile = z.infer<typeof SiteFile>;

/**
 * The list is parsed as one, so a single model that breaks these rules makes the whole answer
 * invalid. The defaults fill in for a missing field, not for null.
 */
const SiteModel = z.object({
  model_uuid: Name,
  name: Name,
  description: z.string(),
  num_parameters: Count,
  model_type: z.string(),
  trained_for: z.string(),
  library_name: z.string(),
  license: z.string(),
  context_window_size: Count,
  first_published: z.string().nullish(),
  modality: z.string().nullish(),
  supports_tool_calling: z.boolean().default(false),
  vision_metadata: z.record(z.string(), z.unknown()).nullish(),
  source: z.object({ name: z.string() }),
  tags: z.array(z.object({ name: Name })).default([]),
  quantized_files: z.array(SiteFile).default([]),
});
type SiteModel = z.infer<typeof SiteModel>;

/** What the site answers for its list. */
export const CatalogAnswer = z.object({ result: z.object({ data: z.array(SiteModel), total: Count }) });
export type CatalogAnswer = z.infer<typeof CatalogAnswer>;

/** What people read in place of a task's technical name. */
export const catalogTaskLabels: ReadonlyMap<string, string> = new Map([
  ['any-to-any', 'Any to Any'],
  ['image-text-to-text', 'Image Text to Text'],
  ['sentence-similarity', 'Sentence Similarity'],
  ['text-generation', 'Text Generation'],
]);

/** The file, where it is one that can be downloaded, checked and run. */
function toQuantization(file: SiteFile): CatalogQuantization[] {
  const { file_uuid: id, format, quant_method: method, size_bytes: sizeBytes, sha256, published } = file;
  // Published has to be exactly true: null and a missing value both count as not published. The
  // format is compared without regard to case, as in 'GGUF'.
  const isOffered = published === true && format?.toLowerCase() === 'gguf';
  // An empty list stands for a rejected file, so that flatMap drops it. The hash is lower-cased to
  // give it one form for comparing.
  return isOffered && method && sizeBytes && sha256 ? [{ id, method, sizeBytes, sha256: sha256.toLowerCase() }] : [];
}

/**
 * Any one hint is enough for a capability, as task, modality and tags may each be the only place
 * that tells it. Tags are compared in lower case, so 'Chat' counts; vision metadata counts even as
 * an empty object.
 */
function capabilitiesOf(model: SiteModel, tags: readonly string[]): CatalogModel['capabilities'] {
  const { trained_for: task, modality } = model;
  const known = new Set(tags.map((tag) => tag.toLowerCase()));
  return {
    chat: task === 'text-generation' || known.has('chat'),
    embedding: task === 'sentence-similarity' || modality === 'embedding' || known.has('embedding'),
    vision:
      Boolean(model.vision_metadata) ||
      ['vision-language', 'video-language'].includes(modality ?? '') ||
      ['image-text-to-text', 'any-to-any'].includes(task),
    toolCalling: model.supports_tool_calling || known.has('tool-calling'),
  };
}

/**
 * The site's model_type serves only as a hint for the active count. The modelType that comes out
 * is the label of the task, or the task's raw name where no label is known.
 */
function toCatalogModel(model: SiteModel): CatalogModel {
  const { name, description, model_type: modelType, trained_for: task } = model;
  const tags = model.tags.map((tag) => tag.name);
  // A name such as 'Harbor-30B-A3B' gives 30 billion whatever the site says. 'Atlas-17B-16E' tells
  // no total, so the site's number is used.
  const numParameters = parameterCountFromName(name) ?? model.num_parameters;
  const active = estimateActiveParameters({ name, description, modelType, tags }, numParameters);
  return {
    id: model.model_uuid,
    name,
    description,
    numParameters,
    activeParameters: active.count,
    activeParametersEstimated: active.estimated,
    modelType: catalogTaskLabels.get(task) ?? task,
    publisher: model.source.name,
    libraryName: model.library_name,
    license: model.license,
    contextWindowSize: model.context_window_size,
    publishedAt: model.first_published ?? null,
    tags,
    quantizations: model.quantized_files.flatMap(toQuantization),
    capabilities: capabilitiesOf(model, tags),
  };
}

/** The site's models as the Local Model Server lists them, without those that have nothing to run. */
export function mapCatalogModel({ result }: CatalogAnswer): CatalogList {
  // The total is counted after filtering, so it matches the models returned and not the number
  // that the site reports.
  const models = result.data.map(toCatalogModel).filter(({ quantizations }) => quantizations.length > 0);
  return { models, total: models.length };
}
