/*
 * Turns NVIDIA's recipes into models for the Local Model Server catalog. Listing loads the recipes
 * and the target, keeps the recipes that fit, asks the hub for sizes and digests, and puts
 * recommended models first. On the way it remembers the files of each recipe, and download
 * addresses are built from that memory, so a listing has to come before a download. A recipe whose
 * lookup fails is logged and left out while others can still be offered.
 */
import { type Logger, messageOf } from '@vorn/kernel';
import { NVIDIA_RECIPES_COMMIT } from '@vorn/plugin-core/contracts';
import {
  CatalogFile,
  type CatalogModel,
  type CatalogQuantization,
  type ModelCatalogSource,
  quantizationTotalBytes,
} from '@vorn/plugin-local-inference/contracts';
import { expandShardFiles, type HubFileRef, hubDownloadUrl } from './hub/hubAddresses';
import type { HubFileInfo, HuggingFaceFiles } from './hub/HuggingFaceFiles';
import { analyzeLaunchRecipe } from './launch/toLaunchRecipe';
import type { Recipe, RecipeModel } from './recipes/recipeCatalog';
import type { RecipeStore } from './recipes/RecipeStore';
import type { RecipeTarget } from './recipes/recipeTarget';
import { selectRecipesForTarget } from './recipes/selectRecipes';

interface CatalogOptions {
  store: RecipeStore;
  hub: HuggingFaceFiles;
  /** Where the hub's files are downloaded from. */
  hubUrl?: string | undefined;
  target: () => Promise<RecipeTarget | undefined>;
  logger: Pick<Logger, 'warn'>;
}

/** The files of a recipe on the hub. */
interface RecipeFiles {
  main: HubFileRef;
  /** By the file's name. */
  companions: Map<string, HubFileRef>;
}

interface Failure {
  recipe: Recipe;
  error: unknown;
}

/** About so much a parameter takes in the forms that are offered. */
const USUAL_BYTES_PER_PARAMETER = 0.55;

const fileNameOf = ({ path }: HubFileRef) => path.slice(path.lastIndexOf('/') + 1);
const isSafeName = (name: string) => CatalogFile.shape.name.safeParse(name).success;

/** All parameters and those that take part in each token, as a model's name tells them: `30B-A3B`. */
export function parseParameterCounts(name: string): { total: number; active?: number } {
  // Counts in billions: `3.5B` becomes 3,500,000,000, and a text without a match gives 0.
  const numberIn = (text: string, pattern: RegExp) => Math.round(Number(pattern.exec(text)?.[1] ?? 0) * 1e9);
  const active = numberIn(name, /-A(\d+(?:\.\d+)?)B/i);
  // The active part is cut out first so that it cannot be taken for the total: `30B-A3B` gives 30
  // billion in total and 3 billion active. The lookahead keeps `4bit` from reading as four
  // billion.
  const total = numberIn(name.replace(/-A\d+(?:\.\d+)?B/gi, ''), /(\d+(?:\.\d+)?)B(?![a-z])/i);
  return { total, ...(active > 0 && { active }) };
}

export function recipeMethodLabel({ precision, variant }: Pick<Recipe, 'precision' | 'variant'>): string {
  // `q4-k-m` becomes `Q4_K_M`, and with the variant `fast` it reads `Q4_K_M · fast`.
  const method = precision.toUpperCase().replaceAll('-', '_');
  return variant ? `${method} · ${variant}` : method;
}

/** NVIDIA's models, each in the forms that its recipes for this computer name. */
export function createNvidiaModelCatalog({ store, hub, hubUrl, target, logger }: CatalogOptions): ModelCatalogSource {
  // Keyed by the recipe's id, which is also the id of the quantization, so a download request
  // finds its entry directly.
  const listedFiles = new Map<string, RecipeFiles>();

  async function quantizationOf(recipe: Recipe): Promise<CatalogQuantization | undefined> {
    const { main, draft, mmproj } = analyzeLaunchRecipe(recipe).files;
    if (!main) return undefined;
    const info = await hub.fileInfo(main);
    const name = fileNameOf(info.ref);
    if (!isSafeName(name)) return undefined;
    const others = [
      ...expandShardFiles(info.ref).map((ref) => ({ role: 'shard' as const, ref })),
      ...(draft ? [{ role: 'draft' as const, ref: draft }] : []),
      ...(mmproj ? [{ role: 'mmproj' as const, ref: mmproj }] : []),
    ];
    // One companion that cannot be looked up fails the whole recipe, so it is not offered with a
    // part missing from the lookup.
    const found = await Promise.all(others.map(async ({ role, ref }) => ({ role, file: await hub.fileInfo(ref) })));
    const companions = new Map<string, { role: CatalogFile['role']; file: HubFileInfo }>();
    for (const companion of found) {
      const companionName = fileNameOf(companion.file.ref);
      // Companions are found again by bare file name, so a name may stand for one file only. On a
      // clash the main file keeps it, then the earlier entry: shards come before the draft, the
      // draft before the mmproj.
      const isTaken = companionName === name || companions.has(companionName);
      if (isSafeName(companionName) && !isTaken) companions.set(companionName, companion);
    }
    // These refs carry the commit for which size and digest were read, so a branch that moves on
    // between listing and download does not change which file is fetched.
    listedFiles.set(recipe.id, {
      main: info.ref,
      companions: new Map([...companions].map(([key, { file }]) => [key, file.ref])),
    });
    const files = [...companions].map(
      ([
        fileName,
        {
          role,
          file: { sizeBytes, sha256 },
        },
      ]) => {
        return { role, name: fileName, sizeBytes, sha256 };
      },
    );
    return {
      id: recipe.id,
      method: recipeMethodLabel(recipe),
      sizeBytes: info.sizeBytes,
      sha256: info.sha256,
      fileName: name,
      ...(files.length > 0 && { files }),
    };
  }

  // Gathers the error instead of rejecting, since one rejection would end the `Promise.all` over
  // all recipes of the model.
  const quantizationOrNone = (recipe: Recipe, failures: Failure[]) =>
    quantizationOf(recipe).catch((error: unknown) => {
      failures.push({ recipe, error });
      return undefined;
    });

  /** Says once what several have in common, such as that there is no connection. */
  function tellSkipped(failures: readonly Failure[]): void {
    // Three recipes that fail with the same message make one warning that names all three ids.
    const reasons = new Set(failures.map(({ error }) => messageOf(error)));
    for (const reason of reasons) {
      const skipped = failures.filter(({ error }) => messageOf(error) === reason).map(({ recipe }) => recipe.id);
      logger.warn(`Skipping NVIDIA recipe ${skipped.join(', ')}: ${reason}`);
    }
  }

  async function modelOf(model: RecipeModel, recipes: Recipe[], recommended: ReadonlySet<string>, failures: Failure[]) {
    const isRecommended = ({ id }: Recipe) => recommended.has(id);
    // The sort is stable: recommended recipes move to the front, and within both groups the given
    // order stays.
    const ordered = recipes.toSorted((one, other) => Number(isRecommended(other)) - Number(isRecommended(one)));
    const resolved = await Promise.all(ordered.map((recipe) => quantizationOrNone(recipe, failures)));
    const quantizations = resolved.filter((quantization) => quantization !== undefined);
    if (quantizations.length === 0) return [];
    // `owner/Name-8B` becomes `Name-8B`. Without a slash `indexOf` gives -1, so the slice starts
    // at 0 and keeps the whole name.
    const name = model.displayName.slice(model.displayName.indexOf('/') + 1);
    const { total, active } = parseParameterCounts(name);
    // Shards hold part of the model's own weights and count; draft and mmproj are files beside it
    // and do not. The smallest sum serves as an estimate when the name tells no total: 5.5 billion
    // bytes divided by 0.55 make 10 billion parameters.
    const weights = quantizations.map(({ files = [], ...main }) =>
      quantizationTotalBytes({ ...main, files: files.filter(({ role }) => role === 'shard') }),
    );
    const isVision = model.modalities.includes('image');
    const catalogModel: CatalogModel = {
      id: model.id,
      name,
      description: model.summary,
      numParameters: total || Math.round(Math.min(...weights) / USUAL_BYTES_PER_PARAMETER),
      ...(active !== undefined && { activeParameters: active }),
      modelType: isVision ? 'Vision language model' : 'Text generation',
      publisher: model.builder,
      libraryName: 'llama.cpp',
      license: 'See the model card',
      contextWindowSize: Math.max(0, ...recipes.map((recipe) => analyzeLaunchRecipe(recipe).contextLength ?? 0)),
      tags: [
        'nvidia-recipe',
        ...(recipes.some(isRecommended) ? ['recommended'] : []),
        ...(recipes.every(({ status }) => status === 'experimental') ? ['experimental'] : []),
      ],
      quantizations,
      capabilities: { chat: true, embedding: false, vision: isVision, toolCalling: false },
    };
    return [catalogModel];
  }

  return {
    // No sign-in is involved, and the key changes with the commit of the recipes.
    access: () => ({ status: 'signed-in', accountKey: `recipes:${NVIDIA_RECIPES_COMMIT}` }),
    subscribe: (listener) => store.subscribe(listener),

    async list() {
      // The two do not depend on each other, so they run side by side. A missing target is
      // reported as an error, not as an empty list.
      const [{ models, recommended }, machine] = await Promise.all([store.load(), target()]);
      if (!machine) throw new Error("NVIDIA's model recipes need an NVIDIA RTX GPU on Windows or Linux.");
      const failures: Failure[] = [];
      const listed = await Promise.all(
        models.map(async (model) => {
          const recipes = selectRecipesForTarget(model.recipes, machine, recommended);
          return recipes.length > 0 ? modelOf(model, recipes, recommended, failures) : [];
        }),
      );
      // Without the hub nothing is known of the files, which is no empty catalog.
      if (listed.flat().length === 0 && failures[0]) throw failures[0].error;
      // Reached also when nothing was listed and nothing failed, for instance when no recipe fits
      // the machine; then there is nothing to warn of.
      tellSkipped(failures);
      const isRecommended = ({ tags }: CatalogModel) => tags.includes('recommended');
      const sorted = listed
        .flat()
        .toSorted(
          (one, other) =>
            Number(isRecommended(other)) - Number(isRecommended(one)) || one.name.localeCompare(other.name),
        );
      return { models: sorted, total: sorted.length };
    },

    downloadUrl({ quantizationId }, _signal, file) {
      // Filled by `list`, so a recipe that has not been listed by this source ends in the error
      // below.
      const files = listedFiles.get(quantizationId);
      if (!files) throw new Error('This NVIDIA recipe is no longer available.');
      // A request that names no file means the main one.
      const ref = file ? files.companions.get(file.name) : files.main;
      if (!ref) throw new Error(`This NVIDIA recipe has no file named ${file?.name}.`);
      return hubDownloadUrl(ref, hubUrl);
    },
  };
}
