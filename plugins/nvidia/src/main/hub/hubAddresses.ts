import { MODEL_HUB_URL } from '@vorn/plugin-core/contracts';

/** A file on the model hub. */
export interface HubFileRef {
  /** Owner and name. */
  repo: string;
  /** A branch, a tag or a commit. */
  revision: string;
  /** Inside the repository. */
  path: string;
}

export const encodeSegments = (path: string): string => path.split('/').map(encodeURIComponent).join('/');

/** Reads the address of a file's page, or of its download. Others lead nowhere. */
export function parseHubFileUrl(text: string): HubFileRef | undefined {
  const hub = new URL(MODEL_HUB_URL);
  const url = URL.canParse(text) ? new URL(text) : undefined;
  if (url?.protocol !== 'https:' || url.host !== hub.host) return undefined;
  try {
    const [owner, name, form, revision, ...path] = url.pathname.split('/').filter(Boolean).map(decodeURIComponent);
    if (!owner || !name || !revision || path.length === 0 || !['blob', 'resolve'].includes(form ?? ''))
      return undefined;
    return { repo: `${owner}/${name}`, revision, path: path.join('/') };
  } catch {
    return undefined;
  }
}

/** Where a file is downloaded from; the hub may be led to another address. */
export const hubDownloadUrl = ({ repo, revision, path }: HubFileRef, hubUrl = MODEL_HUB_URL): string =>
  `${hubUrl}${repo}/resolve/${encodeURIComponent(revision)}/${encodeSegments(path)}`;

/** The further parts of a split model, of which the first one is given. */
export function expandShardFiles(first: HubFileRef): HubFileRef[] {
  const [, stem, total = ''] = /^(.*)-00001-of-(\d{5})\.gguf$/.exec(first.path) ?? [];
  return Array.from({ length: Math.max(0, Number(total) - 1) }, (_, index) => ({
    ...first,
    path: `${stem}-${String(index + 2).padStart(5, '0')}-of-${total}.gguf`,
  }));
}
