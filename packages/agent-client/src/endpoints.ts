import { isEndpoint } from './endpoint';
import type { Endpoint } from './endpoint';
import { generalEndpoints } from './generalEndpoints';
import { productEndpoints } from './productEndpoints';

/** Every endpoint of the agent server, by the name under which the client offers it. */
export const agentEndpoints = { ...generalEndpoints, ...productEndpoints };

/** The same as one flat list, with dotted names: `session.get`, `global.config.update`. */
export function listEndpoints(group: object = agentEndpoints, prefix = ''): [name: string, endpoint: Endpoint][] {
  return Object.entries(group).flatMap(([name, entry]: [string, object]) =>
    isEndpoint(entry) ? [[prefix + name, entry] as [string, Endpoint]] : listEndpoints(entry, `${prefix}${name}.`),
  );
}
