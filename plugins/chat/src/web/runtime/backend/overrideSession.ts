/** The client with some calls of one group replaced; everything else is the client's own. */
export function overrideGroup<Client extends object, Name extends keyof Client>(
  client: Client,
  name: Name,
  replace: (group: Client[Name]) => object,
): Client {
  const group = client[name];
  const replaced = replace(group);
  const overridden = new Proxy(group as object, {
    get: (target, key) => (Object.hasOwn(replaced, key) ? Reflect.get(replaced, key) : Reflect.get(target, key)),
  });
  return new Proxy(client, { get: (target, key) => (key === name ? overridden : Reflect.get(target, key)) });
}
