import { defineDomainObject, defineMethod, noValue } from '@vorn/kernel';
import { z } from 'zod';
import {
  CatalogDescriptor,
  CatalogList,
  CatalogSourceInput,
  DownloadRequest,
  ModelDownload,
  SignInResult,
} from './catalog';
import { ServerSettings } from './settings';

const Text = z.string().min(1);
const Bytes = z.int().min(0);
const ModelIds = z.array(z.string()).default([]);

export const ServerConnection = z.object({ port: z.int().positive(), baseUrl: z.url(), apiKey: Text });
export type ServerConnection = z.infer<typeof ServerConnection>;

export const ModelServerStatus = z.discriminatedUnion('status', [
  /** `disconnected`: the user turned the server off. */
  z.object({ status: z.enum(['idle', 'preparing-runtime', 'starting', 'stopping', 'disconnected']) }),
  z.object({
    status: z.literal('ready'),
    loadedModelId: z.string().optional(),
    loadedModelIds: ModelIds,
    connection: ServerConnection.optional(),
  }),
  z.object({
    status: z.literal('loading-model'),
    modelId: z.string(),
    loadedModelIds: ModelIds,
    connection: ServerConnection.optional(),
  }),
  /** With a connection only one model failed, and the server answers for the others. */
  z.object({ status: z.literal('error'), message: Text, connection: ServerConnection.optional() }),
]);
export type ModelServerStatus = z.infer<typeof ModelServerStatus>;

export const ResourceUsage = z.object({
  system: z.object({
    cpuPercent: z.number().min(0).max(100),
    cpuSpeedGHz: z.number().min(0).nullable(),
    gpuMemoryUsedBytes: Bytes.nullable(),
    gpuMemoryTotalBytes: Bytes.nullable(),
    memoryUsedBytes: Bytes,
    memoryTotalBytes: Bytes,
  }),
});
export type ResourceUsage = z.infer<typeof ResourceUsage>;

/** What the computer offers to models. */
export const HardwareProfile = z.object({
  name: Text,
  kind: z.enum(['unified-memory', 'dedicated-gpu', 'system-memory', 'mobile']),
  accelerator: z.enum(['metal', 'cuda', 'vulkan', 'cpu']),
  memoryTotalBytes: Bytes,
  systemMemoryTotalBytes: Bytes,
  memoryBandwidthGBps: z.number().positive().nullable(),
});
export type HardwareProfile = z.infer<typeof HardwareProfile>;

const Done = z.object({ ok: z.literal(true) });

export const modelServerObject = defineDomainObject({
  id: 'vorn.local-inference/model-server',
  home: 'main',
  description: 'The Local Model Server: status, settings, the model catalog and its downloads.',
  state: z.object({
    status: ModelServerStatus,
    downloads: z.array(ModelDownload),
    catalogs: z.array(CatalogDescriptor).default([]),
  }),
  methods: {
    status: defineMethod(noValue, ModelServerStatus),
    /** Settles when the server runs and has loaded the model. */
    prepare: defineMethod(z.object({ modelId: Text }), Done),
    connect: defineMethod(noValue, Done),
    disconnect: defineMethod(noValue, Done),
    retry: defineMethod(noValue, Done),
    settings: defineMethod(noValue, ServerSettings),
    /** Replaces all settings. */
    updateSettings: defineMethod(ServerSettings, ServerSettings),
    usage: defineMethod(noValue, ResourceUsage),
    hardwareProfile: defineMethod(noValue, HardwareProfile),
    listCatalog: defineMethod(CatalogSourceInput, CatalogList),
    resolveCatalogAccess: defineMethod(CatalogSourceInput, noValue),
    signInToCatalog: defineMethod(CatalogSourceInput, SignInResult),
    cancelCatalogSignIn: defineMethod(CatalogSourceInput, noValue),
    listDownloads: defineMethod(noValue, z.array(ModelDownload)),
    /** Answers the download that is under way already, if there is one. */
    startDownload: defineMethod(DownloadRequest, ModelDownload),
    cancelDownload: defineMethod(DownloadRequest, ModelDownload),
  },
});
