import { listEndpoints } from '@vorn/agent-client';
import type { Endpoint } from '@vorn/agent-client';
import { debugEndpoints } from '../debug/debugEndpoints';
import { badRequest } from './errors';
import type { Route, Routes } from './route';

type Entry = { endpoint: Endpoint; pattern: RegExp; name: string; route: Route };
type RouteMatch = { name: string; route: Route; endpoint: Endpoint; path: Record<string, string> };

const SCOPE_FIELDS = ['directory', 'workspace'];

/** Finds the route of a request in the table of endpoints that the clients use too. */
export class Router {
  readonly #entries: Entry[];

  constructor(routes: Routes) {
    const endpoints = new Map([...listEndpoints(), ...listEndpoints(debugEndpoints)]);
    this.#entries = Object.entries(routes).map(([name, route]) => {
      const endpoint = endpoints.get(name);
      if (!endpoint) throw new Error(`There is no endpoint ${name}.`);
      const pattern = new RegExp(`^${endpoint.path.replace(/\{(\w+)\}/g, '(?<$1>[^/]+)')}$`);
      return { endpoint, pattern, name, route };
    });
    // `/session/status` is no session called "status".
    this.#entries.sort((a, b) => placeholderCount(a) - placeholderCount(b));
  }

  find(verb: string, path: string): RouteMatch | undefined {
    for (const { endpoint, pattern, name, route } of this.#entries) {
      const match = endpoint.verb === verb ? pattern.exec(path) : null;
      if (match) return { name, route, endpoint, path: { ...match.groups } };
    }
    return undefined;
  }
}

const placeholderCount = ({ endpoint }: Entry) => endpoint.path.split('{').length;

/** Puts the pieces of a request together again, the way the client took the arguments of the call apart. */
export function collectFields({ endpoint, path }: RouteMatch, query: URLSearchParams, body: unknown): object {
  const fields: Record<string, unknown> = {};
  for (const [name, value] of Object.entries(path)) fields[name] = decodeURIComponent(value);

  const queryNames = (endpoint.fields.query ?? []).map((field) => (typeof field === 'string' ? field : field.sentAs));
  for (const [name, value] of query) {
    if (SCOPE_FIELDS.includes(name)) continue;
    if (!queryNames.includes(name)) throw badRequest(`The query field ${name} is not known here.`);
    fields[name] = value;
  }

  const bodyFields = endpoint.fields.body;
  if (bodyFields && 'whole' in bodyFields) fields[bodyFields.whole] = body;
  else if (body !== undefined) {
    if (!bodyFields || typeof body !== 'object' || body === null || Array.isArray(body)) {
      throw badRequest(bodyFields ? 'The body must be an object.' : 'This request has no body.');
    }
    Object.assign(fields, body);
  }
  return fields;
}
