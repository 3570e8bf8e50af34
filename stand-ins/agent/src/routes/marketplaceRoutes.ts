import { z } from 'zod';
import { projectPlace, userPlace } from '../config/places';
import { messageOf } from '../http/errors';
import { route } from '../http/route';
import type { Routes } from '../http/route';
import type { Instances } from '../instances/Instances';
import type { Catalog } from '../marketplace/catalog/Catalog';
import { install, listInstalled, remove } from '../marketplace/Marketplace';

const type = z.enum(['agent', 'skill', 'mcp']);
const scope = z.enum(['project', 'global']);

export function marketplaceRoutes(environment: NodeJS.ProcessEnv, instances: Instances, catalog: Catalog): Routes {
  const placeOf = (where: z.infer<typeof scope>, directory: string) =>
    where === 'global' ? userPlace(environment) : projectPlace(environment, directory);

  /** A change that fails is an answer too; one that succeeds counts at once. */
  const change = async (work: () => unknown) => {
    try {
      const filePath = await work();
      instances.disposeAll();
      return { success: true, ...(typeof filePath === 'string' && { filePath }) };
    } catch (error) {
      return { success: false, error: messageOf(error) };
    }
  };

  return {
    'vorncode.marketplace.list': route({}, (_fields, { directory }) => ({
      items: catalog.list(),
      installed: {
        project: listInstalled(placeOf('project', directory)),
        global: listInstalled(placeOf('global', directory)),
      },
    })),
    'vorncode.marketplace.install': route(
      {
        item: z.strictObject({ type, id: z.string(), content: z.unknown() }),
        target: scope,
        parameters: z.record(z.string(), z.string()).optional(),
      },
      ({ item, target, parameters = {} }, { directory }) =>
        change(() => install(item, parameters, placeOf(target, directory))),
    ),
    'vorncode.marketplace.remove': route(
      { item: z.strictObject({ type, id: z.string() }), scope },
      ({ item, scope: where }, { directory }) => change(() => remove(item, placeOf(where, directory))),
    ),
  };
}
