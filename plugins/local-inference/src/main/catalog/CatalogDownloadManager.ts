import { mkdir, readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { type Logger, messageOf } from '@vorn/kernel';
import { QUOTA_USED_UP } from '@vorn/kernel/files';
import type { CatalogFile, DownloadRequest, ModelDownload } from '../../contracts';
import type { AddedModel } from '../models/LocalModelRegistry';
import { DownloadFailure, downloadFile, isPresent, partFileOf } from './downloadFile';
import { type DownloadLayout, isManagedPart, type LayoutFile, managedDownloadLayout } from './managedDownloadLayout';
import type { CatalogArtifact } from './ModelCatalogService';

export interface DownloadManagerOptions {
  modelsFolder: string;
  fetch: typeof fetch;
  resolveArtifact: (request: DownloadRequest) => Promise<CatalogArtifact>;
  resolveDownloadUrl: (artifact: CatalogArtifact, signal: AbortSignal, file?: CatalogFile) => Promise<string>;
  addModel: (model: AddedModel) => Promise<unknown>;
  /** Called with a copy whenever a download has changed. */
  emit: (download: ModelDownload) => void;
  logger: Pick<Logger, 'warn' | 'error'>;
}

interface Entry {
  state: ModelDownload;
  abort: AbortController;
  artifact: CatalogArtifact;
  /** Takes away what would be left behind if the download ended now. */
  cleanUp?: (() => Promise<void>) | undefined;
  /** All files are in place: it is too late to cancel. */
  isCommitting: boolean;
  task: Promise<void>;
}

const keyOf = ({ source = '', modelId, quantizationId }: DownloadRequest) =>
  [source, modelId, quantizationId].join('\0');

/** Downloads models from catalogs, checks every file, and adds them to the server. */
export class CatalogDownloadManager {
  readonly #options: DownloadManagerOptions;
  readonly #entries = new Map<string, Entry>();
  #isShuttingDown = false;

  constructor(options: DownloadManagerOptions) {
    this.#options = options;
  }

  /** Removes what downloads of an earlier run have left half done. */
  async initialize(): Promise<void> {
    const { modelsFolder } = this.#options;
    await mkdir(modelsFolder, { recursive: true });
    const entries = await readdir(modelsFolder, { withFileTypes: true });
    const folders = [
      modelsFolder,
      ...entries.flatMap((entry) => (entry.isDirectory() ? join(modelsFolder, entry.name) : [])),
    ];
    for (const folder of folders) {
      const names = await readdir(folder);
      const isUsed = (path: string) =>
        [...this.#entries.values()].some(({ state, artifact }) => {
          const isRunning = state.status === 'downloading' || state.status === 'cancelling';
          return (
            isRunning &&
            managedDownloadLayout(modelsFolder, artifact).files.some((file) => partFileOf(file.path) === path)
          );
        });
      const parts = names.map((name) => join(folder, name)).filter(isManagedPart);
      await Promise.all(parts.filter((path) => !isUsed(path)).map((path) => rm(path, { force: true })));
    }
  }

  list(): ModelDownload[] {
    return [...this.#entries.values()].map(({ state }) => ({ ...state }));
  }

  async start(request: DownloadRequest): Promise<ModelDownload> {
    const running = () => {
      if (this.#isShuttingDown) throw new Error('Model downloads are unavailable while shutting down.');
      const state = this.#entries.get(keyOf(request))?.state;
      return state?.status === 'downloading' || state?.status === 'cancelling' ? { ...state } : undefined;
    };
    const known = running();
    if (known) return known;
    const artifact = await this.#options.resolveArtifact(request);
    // Somebody else may have started it meanwhile.
    return running() ?? this.#begin(request, artifact);
  }

  cancel(request: DownloadRequest): ModelDownload {
    const entry = this.#entries.get(keyOf(request));
    if (!entry) throw new Error('No matching model download is active.');
    if (entry.state.status === 'downloading' && !entry.isCommitting) {
      this.#change(entry, { status: 'cancelling' });
      entry.abort.abort();
    }
    return { ...entry.state };
  }

  /** Settles when no download writes any more. */
  async dispose(): Promise<void> {
    this.#isShuttingDown = true;
    for (const entry of this.#entries.values()) {
      if (entry.state.status !== 'downloading' || entry.isCommitting) continue;
      entry.state = { ...entry.state, status: 'cancelling' };
      entry.abort.abort();
    }
    await Promise.all([...this.#entries.values()].map(({ task }) => task));
  }

  #begin(request: DownloadRequest, artifact: CatalogArtifact): ModelDownload {
    const { modelId, quantizationId, modelName: name, sizeBytes, files } = artifact;
    const entry: Entry = {
      state: {
        ...(request.source !== undefined && { source: request.source }),
        modelId,
        quantizationId,
        name,
        status: 'downloading',
        transferredBytes: 0,
        totalBytes: files.reduce((total, file) => total + file.sizeBytes, sizeBytes),
        percentage: 0,
      },
      abort: new AbortController(),
      artifact,
      isCommitting: false,
      task: Promise.resolve(),
    };
    this.#entries.set(keyOf(request), entry);
    this.#change(entry, {});
    entry.task = this.#download(entry).catch((error: unknown) => this.#fail(entry, error));
    return { ...entry.state };
  }

  #change(entry: Entry, change: Partial<ModelDownload>): void {
    entry.state = { ...entry.state, ...change };
    this.#options.emit({ ...entry.state });
  }

  async #download(entry: Entry): Promise<void> {
    const { modelsFolder } = this.#options;
    const { signal } = entry.abort;
    await mkdir(modelsFolder, { recursive: true });
    const layout = managedDownloadLayout(modelsFolder, entry.artifact);
    const presence = await Promise.all(layout.files.map((file) => isPresent(file, signal)));
    const missing = layout.files.filter((_, index) => !presence[index]);
    if (missing.length > 0) await this.#fetchMissing(entry, layout, missing);
    signal.throwIfAborted();
    entry.isCommitting = true;
    await this.#register(entry, layout);
    entry.cleanUp = undefined;
    const { totalBytes } = entry.state;
    this.#change(entry, { status: 'completed', transferredBytes: totalBytes, percentage: 100 });
  }

  async #fetchMissing(entry: Entry, { folder, files }: DownloadLayout, missing: readonly LayoutFile[]): Promise<void> {
    const { signal } = entry.abort;
    const isNew = missing.length === files.length;
    if (folder !== undefined) {
      await mkdir(folder, { recursive: true });
      if (isNew) entry.cleanUp = () => rm(folder, { recursive: true, force: true });
    }
    const keepsOthers = folder === undefined || !isNew;
    const present = files.filter((file) => !missing.includes(file));
    this.#count(
      entry,
      present.reduce((size, file) => size + file.sizeBytes, 0),
    );
    for (const target of missing) {
      const part = partFileOf(target.path);
      if (keepsOthers) entry.cleanUp = () => rm(part, { force: true });
      await Promise.all([target.path, part].map((path) => rm(path, { force: true })));
      const url = await this.#options.resolveDownloadUrl(entry.artifact, signal, target.file);
      const { fetch } = this.#options;
      await downloadFile(target, { url, fetch, signal, onBytes: (count) => this.#count(entry, count) });
      if (keepsOthers) entry.cleanUp = undefined;
    }
    const [main] = files;
    if (folder === undefined) entry.cleanUp = () => rm(main.path, { force: true });
  }

  /** 100 % is told when the model can be used. */
  #count(entry: Entry, bytes: number): void {
    const { transferredBytes, totalBytes, percentage: before } = entry.state;
    const transferred = Math.min(transferredBytes + bytes, totalBytes);
    const percentage = Math.min(99, Math.floor((transferred / totalBytes) * 100));
    entry.state = { ...entry.state, transferredBytes: transferred, percentage };
    if (percentage !== before) this.#options.emit({ ...entry.state });
  }

  async #register({ artifact, state }: Entry, { files: [main, ...others] }: DownloadLayout): Promise<void> {
    const { modelId, quantizationId, publisher, source, modelName, quantization } = artifact;
    const companions = others.flatMap(({ file, path }) => {
      return file && file.role !== 'shard' ? [{ role: file.role, path }] : [];
    });
    await this.#options.addModel({
      path: main.path,
      name: `${modelName} (${quantization})`,
      catalog: {
        modelId,
        quantizationId,
        ...(publisher && { publisher }),
        source,
        ...(companions.length > 0 && { files: companions }),
      },
      managedFile: true,
      sizeBytes: state.totalBytes,
    });
  }

  async #fail(entry: Entry, error: unknown): Promise<void> {
    const { logger } = this.#options;
    const { modelId, quantizationId } = entry.artifact;
    await entry.cleanUp?.().catch((problem: unknown) => {
      logger.warn(`Could not clean up model download for ${modelId}.`, problem);
    });
    if (entry.abort.signal.aborted) return this.#change(entry, { status: 'cancelled' });
    logger.error(`Catalog model download failed for ${modelId}/${quantizationId}: ${messageOf(error)}`);
    this.#change(entry, { status: 'failed', error: sentenceFor(error) });
  }
}

function sentenceFor(error: unknown): string {
  if (error instanceof DownloadFailure) return error.message;
  return ['ENOSPC', QUOTA_USED_UP].includes((error as NodeJS.ErrnoException | undefined)?.code ?? '')
    ? 'There is not enough disk space to download this model.'
    : 'The model could not be downloaded.';
}
