import { KernelError } from '@vorn/kernel';
import {
  type CatalogFile,
  CatalogList,
  type DownloadRequest,
  type HardwareProfile,
  type ModelCatalogSource,
} from '../../contracts';
import { estimateModelFit } from '../../shared/modelFit';

export interface ResolvedCatalog {
  key: string;
  source: ModelCatalogSource;
}

/** One form of a model, with all that is needed to download it. Size and digest are those of its main file. */
export interface CatalogArtifact {
  source: string;
  modelId: string;
  quantizationId: string;
  modelName: string;
  publisher: string;
  quantization: string;
  fileName?: string;
  sizeBytes: number;
  sha256: string;
  files: readonly CatalogFile[];
}

interface CatalogServiceOptions {
  /** Without a key the first catalog is meant. */
  resolve: (key?: string) => ResolvedCatalog | undefined;
  hardwareProfile: () => Promise<HardwareProfile>;
}

/** Stands in front of the catalogs that plugins contribute. */
export class ModelCatalogService {
  readonly #options: CatalogServiceOptions;
  /** What each catalog last listed. */
  readonly #lists = new Map<string, CatalogList>();

  constructor(options: CatalogServiceOptions) {
    this.#options = options;
  }

  resolve(key?: string): ResolvedCatalog {
    const catalog = this.#options.resolve(key);
    if (catalog) return catalog;
    const message = key === undefined ? 'No model catalog is available.' : 'This model catalog is unavailable.';
    throw new KernelError('UNAVAILABLE', message);
  }

  async list(key?: string): Promise<CatalogList> {
    const catalog = this.resolve(key);
    const list = CatalogList.parse(await catalog.source.list());
    this.#lists.set(catalog.key, list);
    return list;
  }

  /** Its models may have changed; without a key, those of every catalog. */
  invalidate(key?: string): void {
    if (key === undefined) this.#lists.clear();
    else this.#lists.delete(key);
  }

  /** Finds what is to be downloaded, and refuses what cannot run here. */
  async resolveArtifact({ source, modelId, quantizationId }: DownloadRequest): Promise<CatalogArtifact> {
    const { key } = this.resolve(source);
    const find = (list: CatalogList | undefined) => {
      const model = list?.models.find(({ id }) => id === modelId);
      const quantization = model?.quantizations.find(({ id }) => id === quantizationId);
      return model && quantization && { model, quantization };
    };
    const found = find(this.#lists.get(key)) ?? find(await this.list(key));
    if (!found) throw new KernelError('NOT_FOUND', 'The selected model quantization is no longer available.');
    const { model, quantization } = found;
    const profile = await this.#options.hardwareProfile();
    if (!estimateModelFit({ ...model, quantizations: [quantization] }, profile)) {
      throw new KernelError('BUSINESS', 'This model quantization does not fit on this machine.');
    }
    const { method, fileName, sizeBytes, sha256, files = [] } = quantization;
    return {
      source: key,
      modelId,
      quantizationId,
      modelName: model.name,
      publisher: model.publisher,
      quantization: method,
      ...(fileName !== undefined && { fileName }),
      sizeBytes,
      sha256,
      files,
    };
  }

  /** Where the main file of an artifact is fetched from, or one of its others. */
  async downloadUrl(
    { source, modelId, quantizationId }: CatalogArtifact,
    signal: AbortSignal,
    file?: CatalogFile,
  ): Promise<string> {
    const catalog = this.resolve(source);
    const request = { source: catalog.key, modelId, quantizationId };
    return file ? catalog.source.downloadUrl(request, signal, file) : catalog.source.downloadUrl(request, signal);
  }
}
