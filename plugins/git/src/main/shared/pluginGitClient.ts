import { createGitClient, type GitClient, type GitLogger } from '@vorn/git-client';

export const createPluginGitClient = (logger: GitLogger): GitClient => createGitClient({ logger });

/**
 * A view of a client whose operations first wait, so that git is looked for along the search path of the person's
 * login shell.
 */
export function withReadiness(client: GitClient, ready: () => Promise<unknown>): GitClient {
  return new Proxy(client, {
    get(target, name) {
      const member: unknown = Reflect.get(target, name, target);
      if (typeof member !== 'function') return member;
      return async (...args: unknown[]) => {
        await ready();
        return (member as (...values: unknown[]) => unknown).apply(target, args);
      };
    },
  });
}
