/*
 * Asks the contributed recipe sources for a launch recipe for each model and attaches the answer
 * to a copy of that model. The point is followed from the moment the tracker is created, so its
 * owner has to call dispose.
 */
import { type Disposer, messageOf, type PluginSdk } from '@vorn/kernel';
import { isReservedLlamaFlag, LaunchRecipe, launchRecipePoint, type LocalModel } from '../../contracts';
import { followSources } from './followSources';

/**
 * A recipe whose flags are all reserved still counts, with an empty set of flags.
 */
const withoutReserved = ({ llamaFlags, ...recipe }: LaunchRecipe): LaunchRecipe => ({
  ...recipe,
  llamaFlags: Object.fromEntries(Object.entries(llamaFlags).filter(([name]) => !isReservedLlamaFlag(name))),
});

/** What plugins recommend for models. Tells when that may have changed. */
export function trackLaunchRecipes(
  sdk: Pick<PluginSdk, 'extensions' | 'logger'>,
  onChange: () => void,
): { withRecipes: (models: LocalModel[]) => Promise<LocalModel[]>; dispose: Disposer } {
  const { extensions, logger } = sdk;

  /** The first usable answer counts. */
  async function recipeFor(model: LocalModel): Promise<LaunchRecipe | undefined> {
    // Sources are asked one after another in list order. No answer, an invalid one or an exception
    // moves on to the next source, so a broken plugin does not make withRecipes reject.
    for (const { key, implementation } of extensions.list(launchRecipePoint)) {
      const warn = (what: string, error: unknown) => logger.warn(`Launch recipe "${key}" ${what}: ${messageOf(error)}`);
      try {
        const answer = await implementation?.recipeFor(model);
        if (!answer) continue;
        const recipe = LaunchRecipe.safeParse(answer);
        if (recipe.success) return withoutReserved(recipe.data);
        warn(`returned an invalid recipe for "${model.id}"`, recipe.error);
      } catch (error) {
        warn(`failed for "${model.id}"`, error);
      }
    }
    return undefined;
  }

  return {
    withRecipes: (models) =>
      Promise.all(
        models.map(async (model) => {
          // Models are asked about in parallel, yet Promise.all keeps their order.
          const launchRecipe = await recipeFor(model);
          return launchRecipe ? { ...model, launchRecipe } : model;
        }),
      ),
    dispose: followSources(sdk, launchRecipePoint, onChange),
  };
}
