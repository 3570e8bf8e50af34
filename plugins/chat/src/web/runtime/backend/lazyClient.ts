type Call = (...args: unknown[]) => unknown;

/** A client that exists before it can be had: every call waits for it first. */
export function createLazyClient<Client extends object>(getClient: () => Promise<Client>): Client {
  const memberAt = (path: readonly PropertyKey[]): object =>
    new Proxy((() => {}) as Call, {
      // A promise has `then`, and whoever awaits the client must not take it for one.
      get: (_target, key) => (key === 'then' ? undefined : memberAt([...path, key])),
      apply: async (_target, _self, args: unknown[]) => {
        let member: unknown = await getClient();
        for (const key of path) member = Reflect.get(member as object, key);
        return (member as Call)(...args);
      },
    });
  return memberAt([]) as Client;
}
