import type { PackageRecord } from '../records';

interface Repository {
  name: string;
  records: readonly PackageRecord[];
}

interface Question {
  specs: readonly string[];
  /** The first has the highest priority. */
  repositories: readonly Repository[];
  /** Stays as it is where it can. */
  installed?: readonly PackageRecord[];
}

/** Why there is no answer, in conda's words. */
export class SolverError extends Error {}

// The solver reads its channels from the web. No other part of this program asks for anything there.
const WEB = 'http://solver.invalid';
const pages = new Map<string, string>();
let questions = 0;

globalThis.fetch = async (input) => {
  const url = input instanceof Request ? input.url : String(input);
  const page = pages.get(url);
  const response = new Response(page ?? '', { status: page === undefined ? 404 : 200 });
  // Without its address the solver ends the process.
  return Object.defineProperty(response, 'url', { value: url });
};

/** Takes 4 MB into memory, so it waits for the first use. */
export const loadRattler = () => import('@conda-org/rattler');

/** The packages that fulfil all specs together with what they need. */
export async function askSolver({ specs, repositories, installed = [] }: Question): Promise<PackageRecord[]> {
  const { simpleSolve } = await loadRattler();
  const question = `${WEB}/${++questions}`;
  const byUrl = new Map<string, PackageRecord>();
  const addressOf = (folder: string, record: PackageRecord) => {
    const url = `${folder}/noarch/${fileNameOf(record)}`;
    byUrl.set(url, record);
    return url;
  };

  const channels = repositories.map(({ name, records }, index) => {
    const channel = `${question}/${index}/${encodeURIComponent(name)}`;
    for (const record of records) addressOf(channel, record);
    pages.set(`${channel}/noarch/repodata.json`, repodataOf(records));
    return channel;
  });
  const locked = installed.map((record) => ({
    packageName: record.name,
    version: record.version,
    build: record.build,
    depends: record.depends,
    filename: fileNameOf(record),
    url: addressOf(`${question}/installed`, record),
    subdir: 'noarch',
  }));
  try {
    const solved = await simpleSolve([...specs], channels, ['noarch'], locked);
    return solved.map(({ url }) => byUrl.get(url)!);
  } catch (error) {
    throw new SolverError(withChannelNames(String(error)));
  } finally {
    for (const channel of channels) pages.delete(`${channel}/noarch/repodata.json`);
  }
}

const fileNameOf = ({ name, version, build }: PackageRecord) => `${name}-${version}-${build}.conda`;

function repodataOf(records: readonly PackageRecord[]): string {
  const packages = records.map((record) => {
    const { name, version, build, build_number, depends, size } = record;
    return [fileNameOf(record), { name, version, build, build_number, depends, size, subdir: 'noarch' }];
  });
  return JSON.stringify({ info: { subdir: 'noarch' }, packages: {}, 'packages.conda': Object.fromEntries(packages) });
}

const withChannelNames = (message: string) =>
  message
    .replace(new RegExp(`'${WEB}/\\d+/\\d+/([^/']+)/?'`, 'g'), (_, name: string) => decodeURIComponent(name))
    .trim();
