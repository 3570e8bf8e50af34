/** GitHub itself, or a company's own host below its data-residency domain. */
const GITHUB_HOST = /^(?:(?:www\.)?github\.com|[a-z0-9-]+\.ghe\.com)$/;

const HAS_SCHEME = /^[a-z][a-z0-9+.-]*:\/\//i;
/** `git@host:owner/repository` */
const SHORT_SSH_FORM = /^(?:[^@/\s]+@)?([^:/\s]+):(?!\/)(.+)$/;

/** The web address of the repository that a git remote names, or null when it is not on GitHub. */
export function githubWebUrl(remote: string): string | null {
  const { host, path } = hostAndPath(remote.trim()) ?? {};
  if (!host || !path || !GITHUB_HOST.test(host)) return null;
  const repository = path.replace(/^\/+|\/+$/g, '').replace(/\.git$/i, '');
  return /^[^/:]+\/[^/:]+$/.test(repository) ? `https://${host}/${repository}` : null;
}

function hostAndPath(remote: string): { host?: string; path?: string } | undefined {
  if (HAS_SCHEME.test(remote)) {
    if (!URL.canParse(remote)) return undefined;
    const { hostname, pathname } = new URL(remote);
    return { host: hostname.toLowerCase(), path: pathname };
  }
  const [, host, path] = SHORT_SSH_FORM.exec(remote) ?? [];
  return { host: host?.toLowerCase(), path };
}
