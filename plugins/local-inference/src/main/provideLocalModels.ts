/*
 * Publishes the local models as a domain object whose methods forward to the inference service.
 * The methods do not touch the published state; `refresh` does, and has to be called after a
 * change. The initial state comes straight from the service, while later ones pass through
 * `withRecipes` first.
 */
import { KernelError, messageOf, type PluginSdk } from '@vorn/kernel';
import { type LocalModel, localModelsObject } from '../contracts';
import type { LocalInferenceService } from './inference/LocalInferenceService';

/** Whoever called reads the reason of a failure. */
export async function passReason<Result>(work: () => Result | Promise<Result>): Promise<Result> {
  try {
    return await work();
  } catch (error) {
    // A `NOT_FOUND` thrown inside the work keeps its code; other errors become `BUSINESS` with
    // their own message.
    if (error instanceof KernelError) throw error;
    throw new KernelError('BUSINESS', messageOf(error), { cause: error });
  }
}

const notFound = () => new KernelError('NOT_FOUND', 'Local model not found.');

export function provideLocalModels(
  sdk: PluginSdk,
  service: LocalInferenceService,
  withRecipes: (models: LocalModel[]) => Promise<LocalModel[]>,
) {
  const withRecipe = async (model: LocalModel) => (await withRecipes([model]))[0] ?? model;
  const isKnown = (id: string) => service.list().some((model) => model.id === id);
  const provider = sdk.domainObjects.provide(localModelsObject, () => ({
    initialState: { models: service.list(), formerNames: service.formerNames() },
    methods: {
      listModels: () => withRecipes(service.list()),
      addModel: (model) => passReason(async () => withRecipe(await service.add(model))),
      removeModel: ({ id, mode }) =>
        passReason(async () => {
          if (!(await service.remove(id, mode))) throw notFound();
          return { ok: true as const };
        }),
      updateModel: ({ id, settings }) =>
        passReason(() => {
          // Checked first, so that an unknown id is answered with `NOT_FOUND` and never reaches
          // the update.
          if (!isKnown(id)) throw notFound();
          return withRecipe(service.update(id, settings));
        }),
    },
  }));
  let refreshes = 0;
  return {
    /** Shows the models as they are now. What plugins recommend may take a moment. */
    refresh(): void {
      const refresh = ++refreshes;
      void withRecipes(service.list()).then((models) => {
        // Only the latest call may publish. If the first is slow and the second is done before it,
        // the counter stands at 2, and the first list is dropped.
        if (refresh === refreshes) provider.setState({ models, formerNames: service.formerNames() });
      });
    },
  };
}
