/*
 * Checks the two downloaded JSON files and reshapes them into one catalog of models plus a set of
 * recommended recipe ids. The strictness differs: an unknown schema version or a malformed model
 * rejects the catalog file, a malformed recipe is left out, and unreadable recommendations count
 * as none.
 */
import { z } from 'zod';

const Text = z.string().min(1);
const optionalText = z.string().nullish();

const Recipe = z.object({
  id: Text,
  /** A class of hardware, such as `geforce-rtx`. */
  hardware: Text,
  platform: z.object({ os: z.string(), execution: z.string() }),
  backend: z.string(),
  min_vidmem_gb: z.number().nullish(),
  precision: Text,
  variant: optionalText,
  status: z.string().optional(),
  /** Addresses of files on the model hub. */
  checkpoint: z.object({ target: Text, draft: optionalText }),
  serve: z.object({ command: Text }),
});
export type Recipe = z.infer<typeof Recipe>;

/**
 * `recipes` stays unknown here on purpose: with `Recipe` in its place, one bad entry would fail
 * the whole file.
 */
const CatalogFile = z.object({
  schema_version: z.literal(1),
  models: z.array(
    z.object({
      id: Text,
      display_name: Text,
      builder: Text,
      summary: optionalText,
      modalities: z.array(z.string()).default([]),
      recipes: z.array(z.unknown()).default([]),
    }),
  ),
});

const RecommendedFile = z.object({
  recommended_recipes: z
    .record(z.string(), z.record(z.string(), z.array(z.object({ recipe: z.string() }))))
    .default({}),
});

export interface RecipeModel {
  id: string;
  displayName: string;
  builder: string;
  summary: string;
  modalities: string[];
  recipes: Recipe[];
}

export interface RecipeCatalog {
  models: RecipeModel[];
  /** The ids of the recipes that NVIDIA recommends. */
  recommended: ReadonlySet<string>;
}

/** Reads NVIDIA's two files. A recipe that cannot be read costs only itself. */
export function parseRecipeCatalog(catalog: unknown, recommended?: unknown): RecipeCatalog {
  const models = CatalogFile.parse(catalog).models.map(
    ({ id, display_name, builder, summary, modalities, recipes }) => ({
      id,
      displayName: display_name,
      builder,
      summary: summary ?? '',
      modalities,
      recipes: recipes.flatMap((recipe) => {
        const parsed = Recipe.safeParse(recipe);
        return parsed.success ? [parsed.data] : [];
      }),
    }),
  );
  // Also covers a call without recommendations, where parsing undefined fails and leaves no data.
  const groups = RecommendedFile.safeParse(recommended).data?.recommended_recipes ?? {};
  // The keys of both levels are dropped: `{ a: { b: [{ recipe: 'r1' }] } }` gives the set of `r1`,
  // and duplicates merge.
  const ids = Object.values(groups)
    .flatMap((group) => Object.values(group).flat())
    .map(({ recipe }) => recipe);
  return { models, recommended: new Set(ids) };
}
