/*
 * Defines the schemas for browsing model catalogs and downloading from them, each paired with a
 * type of the same name inferred from it. Models hold quantizations, which may hold further files;
 * a download request names a model and a quantization by id, and the download's state extends that
 * request. Small shared schemas at the top set the rules for text, counts, digests and file names.
 */
import { z } from 'zod';

/**
 * Refuses the empty string, so an optional `Text` is either absent or has content.
 */
const Text = z.string().min(1);
const Count = z.int().min(0);
/**
 * Takes hex digits in either case, so comparing with a computed digest must ignore case.
 */
const Sha256 = z.string().regex(/^[\da-f]{64}$/i);

/**
 * No slash or backslash can pass and the first character must be a letter or digit, so `../m.gguf`
 * and `.m.gguf` fail. The extension must be lower case and counts towards the 255 characters.
 */
const GgufFileName = z
  .string()
  .max(255)
  .regex(/^[A-Za-z\d][\w.-]*\.gguf$/);

/** What a further file of a model is for. */
export const ModelFileRole = z.enum(['shard', 'draft', 'mmproj']);
export type ModelFileRole = z.infer<typeof ModelFileRole>;

export const CatalogFile = z.object({
  role: ModelFileRole,
  name: GgufFileName,
  sizeBytes: z.int().positive(),
  sha256: Sha256,
});
export type CatalogFile = z.infer<typeof CatalogFile>;

/** One form of a model that can be downloaded. Size, digest and name are those of its main file. */
export const CatalogQuantization = z.object({
  id: Text,
  /** Such as `Q4_K_M`. */
  method: Text,
  sizeBytes: z.int().positive(),
  sha256: Sha256,
  fileName: GgufFileName.optional(),
  files: z.array(CatalogFile).optional(),
});
export type CatalogQuantization = z.infer<typeof CatalogQuantization>;

/**
 * With a main file of 100 bytes and further files of 50 and 25 this gives 175. The main file must
 * not be repeated in `files`, or it would count twice.
 */
export function quantizationTotalBytes({ sizeBytes, files = [] }: CatalogQuantization): number {
  return files.reduce((total, file) => total + file.sizeBytes, sizeBytes);
}

/**
 * Parsing fills in absent tags, quantizations and capabilities, so readers need no checks for
 * them. The capabilities default replaces only an absent object; one that lacks a key is refused.
 */
export const CatalogModel = z.object({
  id: Text,
  name: Text,
  description: z.string(),
  numParameters: Count,
  /** Those that take part in each token. */
  activeParameters: Count.optional(),
  activeParametersEstimated: z.boolean().optional(),
  modelType: z.string(),
  publisher: z.string(),
  libraryName: z.string(),
  license: z.string(),
  contextWindowSize: Count,
  publishedAt: z.string().nullish(),
  tags: z.array(z.string()).default([]),
  quantizations: z.array(CatalogQuantization).default([]),
  capabilities: z
    .object({ chat: z.boolean(), embedding: z.boolean(), vision: z.boolean(), toolCalling: z.boolean() })
    .default({ chat: false, embedding: false, vision: false, toolCalling: false }),
});
export type CatalogModel = z.infer<typeof CatalogModel>;

/**
 * `total` is not compared with the length of `models`, so the two may differ.
 */
export const CatalogList = z.object({ models: z.array(CatalogModel), total: Count });
export type CatalogList = z.infer<typeof CatalogList>;

/** Whether a catalog can be browsed. */
export const CatalogAccess = z.discriminatedUnion('status', [
  z.object({ status: z.enum(['resolving', 'signed-out']) }),
  /** `accountKey` tells the accounts apart. */
  z.object({ status: z.literal('signed-in'), accountKey: z.string() }),
  z.object({ status: z.literal('error'), reason: z.string() }),
]);
export type CatalogAccess = z.infer<typeof CatalogAccess>;

export const CatalogDescriptor = z.object({
  /** The key of the catalog's contribution. */
  source: Text,
  title: Text,
  icon: Text.optional(),
  access: CatalogAccess,
});
export type CatalogDescriptor = z.infer<typeof CatalogDescriptor>;

/** Without a source the first catalog is meant. */
export const CatalogSourceInput = z.object({ source: Text.optional() }).optional();
export type CatalogSourceInput = z.infer<typeof CatalogSourceInput>;

export const SignInResult = z.discriminatedUnion('ok', [
  z.object({ ok: z.literal(true) }),
  z.object({ ok: z.literal(false), reason: z.string(), cancelled: z.boolean().optional() }),
]);
export type SignInResult = z.infer<typeof SignInResult>;

export const DownloadRequest = z.object({ source: Text.optional(), modelId: Text, quantizationId: Text });
export type DownloadRequest = z.infer<typeof DownloadRequest>;

export const DownloadStatus = z.enum(['downloading', 'cancelling', 'completed', 'failed', 'cancelled']);
export type DownloadStatus = z.infer<typeof DownloadStatus>;

/**
 * `percentage` takes whole numbers only, so 33.3 must be rounded before it is parsed.
 */
export const ModelDownload = DownloadRequest.extend({
  /** What people call the model. */
  name: Text.optional(),
  status: DownloadStatus,
  transferredBytes: Count,
  totalBytes: z.int().positive(),
  percentage: z.int().min(0).max(100),
  error: Text.optional(),
});
export type ModelDownload = z.infer<typeof ModelDownload>;
