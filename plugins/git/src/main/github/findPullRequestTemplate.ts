const FILES = ['.github', '', 'docs'].flatMap((folder) =>
  ['pull_request_template.md', 'PULL_REQUEST_TEMPLATE.md'].map((name) => (folder ? `${folder}/${name}` : name)),
);
const FOLDERS = ['.github/PULL_REQUEST_TEMPLATE', 'PULL_REQUEST_TEMPLATE', 'docs/PULL_REQUEST_TEMPLATE'];

const LISTING_LENGTH = 100_000;
const TEMPLATE_LENGTH = 8000;

/** Reads git's output up to a length. */
type Read = (args: string[], length: number) => Promise<string>;

/** The repository's text for new pull requests, as it stands in the base. Several to choose from are none. */
export async function findPullRequestTemplate(read: Read, baseRef: string): Promise<string | null> {
  try {
    const listing = await read(
      ['ls-tree', '-r', '-z', '--full-tree', baseRef, '--', ...FILES, ...FOLDERS],
      LISTING_LENGTH,
    );
    const blobs = new Map(
      listing.split('\0').flatMap((entry): [string, string][] => {
        const [, id, path] = /^100(?:644|755) blob ([0-9a-f]{40,64})\t(.+)$/.exec(entry) ?? [];
        return id && path ? [[path, id]] : [];
      }),
    );
    const textOf = async (path: string) => {
      const id = blobs.get(path);
      return id ? (await read(['cat-file', 'blob', id], TEMPLATE_LENGTH)).trim() : '';
    };
    for (const file of FILES) {
      const text = await textOf(file);
      if (text) return text;
    }
    for (const folder of FOLDERS) {
      const inFolder = [...blobs.keys()].filter((path) => {
        const name = path.startsWith(`${folder}/`) ? path.slice(folder.length + 1) : '/';
        return !name.includes('/') && /\.md$/i.test(name);
      });
      const texts = (await Promise.all(inFolder.map(textOf))).filter((text) => text !== '');
      if (texts.length > 0) return texts.length === 1 ? texts[0]! : null;
    }
  } catch {
    // A pull request without the template is better than none.
  }
  return null;
}
