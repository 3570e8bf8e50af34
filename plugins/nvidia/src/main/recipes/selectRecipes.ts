import type { Recipe } from './recipeCatalog';
import type { RecipeTarget } from './recipeTarget';

/** Cards report a little less memory than they are sold with. */
const MEMORY_TOLERANCE_GB = 0.5;

export function isRecipeEligible(recipe: Recipe, { os, hardware, vramGb }: RecipeTarget): boolean {
  const { backend, platform, min_vidmem_gb: minimum } = recipe;
  return (
    backend === 'llama-cpp' &&
    platform.execution === 'native' &&
    os.has(platform.os) &&
    hardware.includes(recipe.hardware) &&
    (minimum == null || vramGb === null || minimum <= vramGb + MEMORY_TOLERANCE_GB)
  );
}

/** The best recipe for each precision and variant, in the order in which those are first listed. */
export function selectRecipesForTarget(
  recipes: readonly Recipe[],
  target: RecipeTarget,
  recommended: ReadonlySet<string>,
): Recipe[] {
  const isBetter = (one: Recipe, other: Recipe): boolean => {
    const [rank, otherRank] = [one, other].map(({ hardware }) => target.hardware.indexOf(hardware)) as [number, number];
    if (rank !== otherRank) return rank < otherRank;
    const [memory, otherMemory] = [one.min_vidmem_gb ?? 0, other.min_vidmem_gb ?? 0];
    if (memory === otherMemory) return recommended.has(one.id) && !recommended.has(other.id);
    // What wants more memory makes more of it, if it is there.
    return target.vramGb === null ? memory < otherMemory : memory > otherMemory;
  };
  const chosen = new Map<string, Recipe>();
  for (const recipe of recipes) {
    if (!isRecipeEligible(recipe, target)) continue;
    const group = `${recipe.precision}\0${recipe.variant ?? ''}`;
    const before = chosen.get(group);
    if (!before || isBetter(recipe, before)) chosen.set(group, recipe);
  }
  return [...chosen.values()];
}
