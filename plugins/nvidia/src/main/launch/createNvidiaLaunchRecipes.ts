/*
 * Leads an installed model back to the recipe it was listed under and turns that into launch
 * settings. The match goes by the catalog's key and the quantization's id, which is the recipe's
 * id.
 */
import type { LaunchRecipeSource } from '@vorn/plugin-local-inference/contracts';
import { NVIDIA_MODEL_CATALOG } from '../../contracts';
import type { Recipe, RecipeCatalog } from '../recipes/recipeCatalog';
import type { RecipeStore } from '../recipes/RecipeStore';
import { toLaunchRecipe } from './toLaunchRecipe';

const CATALOG_KEY = `vorn.nvidia/${NVIDIA_MODEL_CATALOG}`;

/** Runs the models that come from NVIDIA's catalog as NVIDIA recommends. */
export function createNvidiaLaunchRecipes(store: RecipeStore): LaunchRecipeSource {
  // Recipes by id, built on first use and again once the store holds another catalog object.
  // Without a catalog the index is empty.
  let indexed: { catalog: RecipeCatalog | undefined; byId: ReadonlyMap<string, Recipe> } | undefined;
  const recipes = () => {
    const catalog = store.current;
    if (!indexed || indexed.catalog !== catalog) {
      const all = catalog?.models.flatMap((model) => model.recipes) ?? [];
      indexed = { catalog, byId: new Map(all.map((recipe) => [recipe.id, recipe])) };
    }
    return indexed.byId;
  };
  return {
    recipeFor({ catalog }) {
      const recipe = catalog?.source === CATALOG_KEY ? recipes().get(catalog.quantizationId) : undefined;
      // Covers a model from elsewhere, an unknown recipe and a recipe for another backend alike.
      if (recipe?.backend !== 'llama-cpp') return null;
      const pathOf = (role: string) => catalog?.files?.find((file) => file.role === role)?.path;
      return toLaunchRecipe(recipe, 'NVIDIA recipe', { draft: pathOf('draft'), mmproj: pathOf('mmproj') });
    },
    subscribe: (listener) => store.subscribe(listener),
  };
}
