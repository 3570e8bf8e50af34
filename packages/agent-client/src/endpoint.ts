// An endpoint is a row of data: its verb, its path, and where each argument travels. The client calls what the row says
// and the server answers it.

export type Verb = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';

/** An argument that travels under its own name, or under another one. */
export type FieldName<Parameters> =
  | (keyof Parameters & string)
  | { argument: keyof Parameters & string; sentAs: string };

type EndpointFields<Parameters> = {
  /** Path placeholders whose argument has another name. Every other placeholder is an argument of the same name. */
  path?: readonly FieldName<Parameters>[];
  query?: readonly FieldName<Parameters>[];
  /** The fields of the JSON body, or `{ whole: argument }` when one argument is the entire body. */
  body?: readonly FieldName<Parameters>[] | { whole: keyof Parameters & string };
};

export type Endpoint<Parameters = UntypedParameters, Data = unknown> = {
  verb: Verb;
  path: string;
  fields: EndpointFields<Parameters>;
  /** Answers with server-sent events. */
  events?: true;
  /** Takes only the options of the call. */
  optionsOnly?: true;
  /** Serves all folders alike, so no folder can be named in a call. */
  unscoped?: true;
  /** Never set; keeps the type of the answer, or of each event. */
  answer?: Data;
};

export type UntypedParameters = Record<string, unknown>;

const endpointOf =
  (verb: Verb) =>
  <Data = unknown, Parameters = UntypedParameters>(
    path: string,
    fields: EndpointFields<NoInfer<Parameters>> = {},
  ): Endpoint<Parameters, Data> => ({ verb, path, fields });

export const get = endpointOf('GET');
export const post = endpointOf('POST');
export const put = endpointOf('PUT');
export const patch = endpointOf('PATCH');
export const remove = endpointOf('DELETE');

export const events = <Entry extends { verb: Verb }>(endpoint: Entry) => ({ ...endpoint, events: true as const });
export const optionsOnly = <Entry extends { verb: Verb }>(endpoint: Entry) => ({
  ...endpoint,
  optionsOnly: true as const,
});
export const unscoped = <Entry extends { verb: Verb }>(endpoint: Entry) => ({ ...endpoint, unscoped: true as const });

export function isEndpoint(entry: object): entry is Endpoint {
  return 'verb' in entry && typeof entry.verb === 'string';
}

export function pathPlaceholders(path: string): string[] {
  return [...path.matchAll(/\{(\w+)\}/g)].map(([, name]) => name!);
}
