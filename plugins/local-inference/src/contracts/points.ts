import { defineExtensionPoint, implementedIn, type Disposer } from '@vorn/kernel';
import { z } from 'zod';
import type { CatalogAccess, CatalogFile, CatalogList, DownloadRequest, SignInResult } from './catalog';
import type { LaunchRecipe, LocalModel } from './localModels';

const Title = z.object({ title: z.string().min(1) });
type Awaitable<Value> = Value | Promise<Value>;

export interface ModelCatalogSource {
  access(): CatalogAccess;
  /** Calls back when the access or the models may have changed. */
  subscribe?(listener: () => void): Disposer;
  list(): Awaitable<CatalogList>;
  /** Where to fetch the main file of a quantization, or one of its others. */
  downloadUrl(
    request: DownloadRequest & { source: string },
    signal: AbortSignal,
    file?: CatalogFile,
  ): Awaitable<string>;
  /** Finds out who is signed in. */
  resolveAccess?(): Awaitable<unknown>;
  signIn?(): Awaitable<SignInResult>;
  cancelSignIn?(): Awaitable<void>;
}

export const modelCatalogPoint = defineExtensionPoint({
  id: 'vorn.local-inference/model-catalog',
  kind: 'additive',
  description:
    'A browsable list of GGUF models to download into the Local Model Server, one Catalog entry per contribution.',
  /** `icon` names one of the window's icons. */
  metadata: Title.extend({ icon: z.string().min(1).optional() }),
  implementation: implementedIn<ModelCatalogSource>('main'),
});

export interface LaunchRecipeSource {
  recipeFor(model: LocalModel): Awaitable<z.input<typeof LaunchRecipe> | null | undefined>;
  subscribe?(listener: () => void): Disposer;
}

export const launchRecipePoint = defineExtensionPoint({
  id: 'vorn.local-inference/launch-recipe',
  kind: 'additive',
  description: 'Recommended llama.cpp flags and sampling for installed models, tried by priority.',
  metadata: Title,
  implementation: implementedIn<LaunchRecipeSource>('main'),
});

export interface LlamaRuntimeSource {
  /** The path of the server's program, which may have to be installed first. */
  resolveExecutable(): Awaitable<string>;
}

export const llamaRuntimePoint = defineExtensionPoint({
  id: 'vorn.local-inference/llama-runtime',
  kind: 'additive',
  description: 'A way to get the llama.cpp server binary, tried by priority.',
  metadata: Title,
  implementation: implementedIn<LlamaRuntimeSource>('main'),
});
