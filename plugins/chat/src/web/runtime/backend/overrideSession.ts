import type { AgentClient } from '@vorn/agent-client';

/** The client with some of its calls about sessions replaced; everything else is the client's own. */
export function overrideSession<Client extends Pick<AgentClient, 'session'>>(
  client: Client,
  replace: (session: Client['session']) => object,
): Client {
  const replaced = replace(client.session);
  const session = new Proxy(client.session, {
    get: (target, key) => Reflect.get(Object.hasOwn(replaced, key) ? replaced : target, key),
  });
  return new Proxy(client, { get: (target, key) => (key === 'session' ? session : Reflect.get(target, key)) });
}
