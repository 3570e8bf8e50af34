type Piece = number | string;

/** What is missing counts as 0: `1` is `1.0`. */
function compareLists<Item>(a: Item[], b: Item[], nothing: Item, compare: (a: Item, b: Item) => number): number {
  for (let index = 0; index < Math.max(a.length, b.length); index++) {
    const order = compare(a[index] ?? nothing, b[index] ?? nothing);
    if (order !== 0) return order;
  }
  return 0;
}

/** Texts come before numbers, "dev" before every other text, and "post" after everything. */
function rankOf(piece: Piece): number {
  if (typeof piece === 'number') return piece;
  if (piece === 'post') return Infinity;
  return piece === 'dev' ? -2 : -1;
}

function comparePieces(a: Piece, b: Piece): number {
  const [rankA, rankB] = [rankOf(a), rankOf(b)];
  if (rankA !== rankB) return rankA - rankB;
  return rankA !== -1 || a === b ? 0 : a > b ? 1 : -1;
}

/** `1.0rc2` is `[1]`, `[0, 'rc', 2]`. A part that begins with a text has a 0 before it. */
const partsOf = (release: string): Piece[][] =>
  release.split(/[._-](?!$)/).map((part) => {
    const pieces = part.match(/\d+|\D+/g) ?? [];
    return [...(/^\d/.test(part) ? [] : [0]), ...pieces.map((piece) => (/^\d/.test(piece) ? Number(piece) : piece))];
  });

const compareReleases = (a: string, b: string) =>
  compareLists(partsOf(a), partsOf(b), [0], (partA, partB) => compareLists<Piece>(partA, partB, 0, comparePieces));

/** Conda's order of versions: positive when the first is newer, negative when it is older, 0 when they are equal. */
export function compareCondaVersions(a: string, b: string): number {
  const [[epochA, releaseA, localA], [epochB, releaseB, localB]] = [a, b].map((version) => {
    const [, epoch = '0', release = '', local = '0'] =
      /^(?:(\d+)!)?([^+]*)(?:\+(.*))?$/.exec(version.toLowerCase()) ?? [];
    return [Number(epoch), release, local] as const;
  }) as [[number, string, string], [number, string, string]];
  return epochA - epochB || compareReleases(releaseA, releaseB) || compareReleases(localA, localB);
}
