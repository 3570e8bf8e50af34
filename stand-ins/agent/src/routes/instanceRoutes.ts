import { extname } from 'node:path';
import { readSmallFile } from '@vorn/kernel/files';
import { z } from 'zod';
import { changeConfigFile, findUserConfigFile, readConfigFile } from '../config/configFile';
import type { EventStreams } from '../events/EventStreams';
import { badRequest, HttpError, notFound } from '../http/errors';
import { route } from '../http/route';
import type { Routes } from '../http/route';
import type { Instances } from '../instances/Instances';
import type { Permissions } from '../permissions/Permissions';
import { askUnlessSaid } from '../permissions/rules';
import type { Providers } from '../models/Providers';
import { repositoryOf } from '../sessions/Snapshots';
import { targetOf } from '../tools/paths';
import { MEDIA_TYPES } from '../tools/read';
import { version } from '../version';

/** Chats show pictures and plans, whoever has named them. */
const LARGEST_SHOWN_BYTES = 64 * 1024 * 1024;

type Services = {
  instances: Instances;
  permissions: Permissions;
  providers: Providers;
  streams: EventStreams;
  environment: NodeJS.ProcessEnv;
};

/** What the agent has loaded, and its configuration. */
export function instanceRoutes({ instances, permissions, providers, streams, environment }: Services): Routes {
  const server = { server: z.string().optional() };
  return {
    'global.health': route({}, () => ({ healthy: true, version })),
    'global.event': route({}, (_fields, { takeResponse }) => streams.openEverywhere(takeResponse())),
    'event.subscribe': route({}, (_fields, { directory, takeResponse }) =>
      streams.openFolder(takeResponse(), directory),
    ),
    'global.config.get': route({}, () => readConfigFile(findUserConfigFile(environment))),
    'global.config.update': route({ config: z.record(z.string(), z.unknown()) }, ({ config }) =>
      changeConfigFile(findUserConfigFile(environment), config),
    ),
    'global.dispose': route({}, () => {
      providers.refresh();
      instances.disposeAll();
      return true;
    }),
    'instance.dispose': route({}, (_fields, { directory }) => {
      instances.dispose(directory);
      return true;
    }),
    'telemetry.setEnabled': route({ enabled: z.boolean() }, () => true),

    'app.agents': route({}, (_fields, { directory }) =>
      instances.get(directory).agents.map(({ prompt: _prompt, rules: _rules, ...agent }) => agent),
    ),
    'app.skills': route({}, (_fields, { directory }) =>
      instances.get(directory).skills.map(({ folder: _folder, ...skill }) => skill),
    ),
    'command.list': route({}, (_fields, { directory }) =>
      instances.get(directory).commands.map(({ template: _template, subtask: _subtask, ...command }) => command),
    ),
    'project.current': route({}, async (_fields, { directory }) => {
      const repository = await repositoryOf(directory);
      return { id: repository ?? directory, worktree: repository ?? directory, ...(repository && { vcs: 'git' }) };
    }),
    'file.read': route({ path: z.string().min(1) }, async ({ path }, { directory }) => {
      const target = targetOf(directory, path);
      if (target.name === target.path) throw badRequest(`${path} lies outside the folder.`);
      const content = await readSmallFile(target.path, LARGEST_SHOWN_BYTES).catch(() => {
        throw notFound('File', path);
      });
      const mimeType = MEDIA_TYPES[extname(path).toLowerCase()];
      const isText = !mimeType && !content.subarray(0, 8000).includes(0);
      return isText
        ? { type: 'text', content: content.toString('utf8') }
        : { type: 'binary', content: content.toString('base64'), encoding: 'base64', mimeType };
    }),

    'mcp.status': route({}, (_fields, { directory }) => instances.get(directory).mcp.status()),
    'mcp.authenticate': route({ name: z.string() }, ({ name }, { directory, signal }) =>
      instances.get(directory).mcp.signIn(name, signal),
    ),
    'mcp.callTool': route(
      { name: z.string(), arguments: z.record(z.string(), z.unknown()).optional(), ...server },
      async ({ name, arguments: input, server: from }, { directory, signal }) => {
        const { mcp, config } = await instances.current(directory);
        const holder = from ?? (await mcp.serverWithTool(name));
        const permission = `${holder}_${name}`;
        const rules = (await mcp.asksByDefault(holder, name)) ? askUnlessSaid(permission, config.rules) : config.rules;
        // Pages call tools without anybody who could be asked.
        if (!permissions.allows(directory, [rules], permission)) {
          throw new HttpError(
            403,
            'PermissionDeniedError',
            `${name} needs your permission, so only the agent can use it.`,
          );
        }
        return mcp.callTool(name, input, holder, signal);
      },
    ),
    'mcp.resources': route(server, ({ server: from }, { directory }) =>
      instances.get(directory).mcp.listResources(from),
    ),
    'mcp.readResource': route({ uri: z.string(), ...server }, ({ uri, server: from }, { directory }) =>
      instances.get(directory).mcp.readResource(uri, from),
    ),
  };
}
