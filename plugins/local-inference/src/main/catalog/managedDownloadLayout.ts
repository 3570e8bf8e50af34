import { createHash } from 'node:crypto';
import { join } from 'node:path';
import type { CatalogFile } from '../../contracts';
import type { CatalogArtifact } from './ModelCatalogService';

export interface LayoutFile {
  path: string;
  role: 'main' | CatalogFile['role'];
  /** None for the main file. */
  file?: CatalogFile;
  sizeBytes: number;
  sha256: string;
}

export interface DownloadLayout {
  /** A folder for this model alone, when it has several files. */
  folder?: string;
  /** The main file first. */
  files: [LayoutFile, ...LayoutFile[]];
}

/** A part of a file name that every system takes. */
export function safeFileStem(text: string, fallback: string, maxBytes: number): string {
  const cleaned = text
    .normalize('NFKC')
    .replace(/[<>:"/\\|?*\p{Cc}]|\s+/gu, '-')
    .replace(/-+/g, '-')
    .replace(/^[. -]+|[. -]+$/g, '');
  let stem = '';
  for (const character of cleaned) {
    if (Buffer.byteLength(stem + character) > maxBytes) break;
    stem += character;
  }
  return stem || fallback;
}

/** Where the files of an artifact belong. It is the same each time, so that what is there already is found. */
export function managedDownloadLayout(modelsFolder: string, artifact: CatalogArtifact): DownloadLayout {
  const { modelId, quantizationId, modelName, quantization, fileName, sizeBytes, sha256, files } = artifact;
  const digest = createHash('sha256').update(`${modelId}\0${quantizationId}`).digest('hex').slice(0, 16);
  const model = safeFileStem(modelName, 'model', 96);
  const name = `${model}_${safeFileStem(quantization, 'quantized', 64)}_${digest}`;
  const main = { role: 'main', sizeBytes, sha256 } as const;
  if (files.length === 0) return { files: [{ ...main, path: join(modelsFolder, `${name}.gguf`) }] };
  const folder = join(modelsFolder, name);
  return {
    folder,
    files: [
      { ...main, path: join(folder, fileName ?? 'model.gguf') },
      ...files.map((file) => ({ ...file, file, path: join(folder, file.name) })),
    ],
  };
}

/** Whether a file is a half-done one of such a layout: others may lie beside them, where people share the folder. */
export const isManagedPart = (path: string) => /_[\da-f]{16}([/\\][^/\\]+)?\.gguf\.part$/.test(path);
