import { defineDomainObject, defineMethod, defineObjectType, noValue } from '@vorn/kernel';
import { z } from 'zod';
import { ModelFileRole } from './catalog';
import { LlamaFlags } from './llamaFlags';
import { ContextLength, ModelSettings, SamplingSettings } from './settings';

const Text = z.string().min(1);
const ModelName = z.string().min(1).max(200);
const FilePath = z.string().min(1).max(32_768);

/** Recommended flags and sampling for a model. */
export const LaunchRecipe = z.object({
  title: Text,
  llamaFlags: LlamaFlags.default({}),
  contextLength: ContextLength.optional(),
  sampling: SamplingSettings.optional(),
});
export type LaunchRecipe = z.infer<typeof LaunchRecipe>;

export const LocalModel = z.object({
  id: Text,
  name: ModelName,
  path: FilePath,
  /** The file is there and can be used. */
  available: z.boolean(),
  addedAt: z.int().min(0),
  settings: ModelSettings.optional(),
  /** Where the model was downloaded from. */
  catalog: z
    .object({
      modelId: Text,
      quantizationId: Text,
      publisher: ModelName.optional(),
      source: Text.optional(),
      files: z.array(z.object({ role: ModelFileRole, path: FilePath })).optional(),
    })
    .optional(),
  /** The recipe that applies to the model now. */
  launchRecipe: LaunchRecipe.optional(),
  /** The server downloaded the file, so it may delete it. */
  managedFile: z.boolean().optional(),
  sizeBytes: z.int().positive().optional(),
});
export type LocalModel = z.infer<typeof LocalModel>;

export const localModelType = defineObjectType({
  id: 'vorn.local-inference/local-model',
  description: 'A GGUF model installed in the Local Model Server, keyed by its id.',
});

export const localModelsObject = defineDomainObject({
  id: 'vorn.local-inference/local-models',
  home: 'main',
  description: 'The GGUF models installed in the Local Model Server.',
  objectType: localModelType,
  state: z.object({
    models: z.array(LocalModel),
    /** What removed models were called, by id. */
    formerNames: z.record(z.string(), z.string()).optional(),
  }),
  lookup: (state, id) => state.models.find((model) => model.id === id),
  methods: {
    listModels: defineMethod(noValue, z.array(LocalModel)),
    addModel: defineMethod(
      z.object({ path: FilePath, name: z.string().trim().min(1).max(200).optional() }),
      LocalModel,
    ),
    removeModel: defineMethod(
      z.object({ id: Text, mode: z.enum(['registry-only', 'delete-managed-file']) }),
      z.object({ ok: z.literal(true) }),
    ),
    /** Replaces all of the model's settings. */
    updateModel: defineMethod(z.object({ id: Text, settings: ModelSettings }), LocalModel),
  },
});
