/**
 * Holds the tables of made-up package data that the channels offer, keyed by package name. Each
 * version maps to the specs it needs, and `openChannel` makes one record of each version, adding
 * `python` to those needs. Nothing here checks the specs, so a new need also wants an entry in a
 * table of the same channel: pandas 2.2.3 leads to python-dateutil, and that to six. Versions stay
 * in the order written because their keys contain dots; a bare `3` would move ahead of `2.0`, as
 * objects put whole-number keys first.
 */
interface SamplePackage {
  /**
   * Goes unescaped into the docstring of the module that `linkPackage` writes, so three double
   * quotes in it would end that docstring early and break the import. A full stop is added there,
   * so the text goes without one.
   */
  summary: string;
  /** The versions, the oldest first, each with what it needs besides Python. */
  versions: Record<string, string[]>;
  /**
   * Nothing fills this in when it is absent: the record of six, for example, has no `home` either.
   * A missing `module`, in contrast, is derived from the name when the package is linked.
   */
  home?: string;
  /** What Python imports, where that is not the package's name. */
  module?: string;
}

/**
 * Short form for a package with a single version. `more` is spread last, so it adds `home` or
 * `module`, and would replace `summary` or `versions` if it held them. To reach it, a package
 * without needs has to pass an empty list: pillow gives `10.4.0`, `[]` and `{ module: 'PIL' }`,
 * and gets `versions: { '10.4.0': [] }` beside that module name.
 */
const one = (summary: string, version: string, needs: string[] = [], more: Partial<SamplePackage> = {}) => ({
  summary,
  versions: { [version]: needs },
  ...more,
});

/** Packages that people know, with the needs they know of them. */
export const samplePackages: Record<string, SamplePackage> = {
  numpy: {
    summary: 'Arrays with many dimensions, and what is calculated with them',
    home: 'https://numpy.org',
    versions: { '1.24.4': [], '1.26.4': [], '2.0.2': [], '2.1.3': [] },
  },
  pandas: {
    summary: 'Tables of data: reading, joining, grouping and writing them',
    home: 'https://pandas.pydata.org',
    versions: {
      '1.5.3': ['numpy >=1.20,<2', 'python-dateutil >=2.8', 'pytz'],
      '2.2.3': ['numpy >=1.26', 'python-dateutil >=2.8', 'pytz'],
    },
  },
  'python-dateutil': {
    summary: 'Dates read from all kinds of texts',
    module: 'dateutil',
    versions: { '2.8.2': ['six >=1.5'], '2.9.0': ['six >=1.5'] },
  },
  six: { summary: 'Code for Python 2 and 3 alike', versions: { '1.16.0': [], '1.17.0': [] } },
  pytz: one('The time zones of the world', '2024.2'),
  scipy: {
    summary: 'Algorithms for science: statistics, optimization, signals',
    home: 'https://scipy.org',
    versions: { '1.11.4': ['numpy >=1.21,<2'], '1.14.1': ['numpy >=1.23'] },
  },
  'scikit-learn': {
    summary: 'Machine learning: classification, regression, clustering',
    home: 'https://scikit-learn.org',
    module: 'sklearn',
    versions: {
      '1.3.2': ['numpy >=1.17,<2', 'scipy >=1.5', 'joblib', 'threadpoolctl'],
      '1.5.2': ['numpy >=1.19', 'scipy >=1.6', 'joblib', 'threadpoolctl'],
    },
  },
  joblib: one('Work spread over several processes', '1.4.2'),
  threadpoolctl: one('Limits the threads of calculating libraries', '3.5.0'),
  matplotlib: {
    summary: 'Plots of every kind',
    home: 'https://matplotlib.org',
    versions: {
      '3.8.4': ['numpy >=1.21', 'pillow', 'contourpy', 'cycler', 'python-dateutil'],
      '3.9.2': ['numpy >=1.23', 'pillow', 'contourpy', 'cycler', 'python-dateutil'],
    },
  },
  pillow: one('Opens, changes and saves pictures', '10.4.0', [], { module: 'PIL' }),
  contourpy: one('Contour lines of a surface', '1.3.0', ['numpy >=1.23']),
  cycler: one('Styles that follow each other in a plot', '0.12.1'),
  numpydoc: one('Documentation from the comments of numerical code', '1.8.0', ['sphinx', 'tabulate']),
  'msgpack-numpy': one('Arrays in MessagePack', '0.4.8', ['numpy', 'msgpack-python']),
  'msgpack-python': one('MessagePack, a compact format for data', '1.1.0', [], { module: 'msgpack' }),
  tabulate: one('Tables as plain text', '0.9.0'),
  sphinx: one('Documentation as a website or a book', '8.1.3', ['jinja2 >=3.1', 'docutils', 'requests']),
  docutils: one('Reads texts with light markup', '0.21.2'),
  requests: {
    summary: 'HTTP for people',
    versions: {
      '2.31.0': ['urllib3 >=1.21,<3', 'certifi', 'idna', 'charset-normalizer'],
      '2.32.3': ['urllib3 >=1.21,<3', 'certifi', 'idna', 'charset-normalizer'],
    },
  },
  urllib3: { summary: 'A client for HTTP', versions: { '1.26.20': [], '2.2.3': [] } },
  certifi: one('The certificates that the web trusts', '2024.8.30'),
  idna: one('Addresses in every script', '3.10'),
  'charset-normalizer': one('Finds out how a text is encoded', '3.4.0', [], { module: 'charset_normalizer' }),
  flask: {
    summary: 'Small web applications',
    versions: {
      '2.3.3': ['werkzeug >=2.3', 'jinja2 >=3.1', 'click >=8', 'itsdangerous'],
      '3.0.3': ['werkzeug >=3', 'jinja2 >=3.1', 'click >=8', 'itsdangerous'],
    },
  },
  werkzeug: {
    summary: 'What web applications are made of',
    versions: { '2.3.8': ['markupsafe'], '3.0.6': ['markupsafe'] },
  },
  jinja2: one('Texts from templates', '3.1.4', ['markupsafe >=2']),
  markupsafe: one('Text that is safe in HTML', '3.0.2'),
  click: one('Programs for the command line', '8.1.7'),
  itsdangerous: one('Signed data on its way through unsafe places', '2.2.0'),
  sqlalchemy: {
    summary: 'Databases, as tables or as objects',
    versions: { '1.4.54': ['greenlet'], '2.0.36': ['greenlet', 'typing_extensions >=4.6'] },
  },
  greenlet: one('Light threads within one', '3.1.1'),
  typing_extensions: one('Types of newer Pythons for older ones', '4.12.2'),
  pytest: {
    summary: 'Tests that are simple to write',
    versions: { '7.4.4': ['pluggy', 'iniconfig', 'packaging'], '8.3.3': ['pluggy', 'iniconfig', 'packaging'] },
  },
  pluggy: one('Plugins and their hooks', '1.5.0'),
  iniconfig: one('Reads INI files', '2.0.0'),
  packaging: one('Versions and requirements of packages', '24.1'),
  pyyaml: { summary: 'Reads and writes YAML', module: 'yaml', versions: { '6.0.1': [], '6.0.2': [] } },
  // The `environment.yml` that is written for notebooks names it.
  ipykernel: one('Runs the cells of notebooks', '6.29.5'),
  // Whoever exports an environment with packages of pip has it in the file.
  pip: one('Installs packages of Python', '24.2'),
  tqdm: one('Progress bars', '4.66.5'),
  beautifulsoup4: one('Takes data out of web pages', '4.12.3', ['soupsieve'], { module: 'bs4' }),
  soupsieve: one('Finds elements by CSS selectors', '2.6'),
  faker: one('Made-up names, addresses and texts', '30.8.1', ['python-dateutil', 'typing_extensions']),
  lxml: one('XML and HTML, read and written fast', '5.3.0'),
};

/** What this channel has newer, or alone. */
export const communityPackages: Record<string, SamplePackage> = {
  numpy: { ...samplePackages.numpy!, versions: { ...samplePackages.numpy!.versions, '2.2.1': [] } },
  scipy: { ...samplePackages.scipy!, versions: { ...samplePackages.scipy!.versions, '1.15.0': ['numpy >=1.23'] } },
  pyarrow: one('Columns of data in memory', '18.1.0', ['numpy >=1.21']),
  polars: one('Fast tables of data', '1.17.1', [], { home: 'https://pola.rs' }),
  duckdb: one('A database for analyses, within the program', '1.1.3'),
};

/**
 * The table itself restricts nothing; `openChannels` checks the membership before it hands out the
 * channel. The first package needs the second by its bare name, so any version of it will do, and
 * installing the one brings two modules, `secure_sample.py` and `secure_sample_core.py`.
 */
export const memberPackages: Record<string, SamplePackage> = {
  'secure-sample': one('Only for those who are signed in', '1.2.0', ['secure-sample-core']),
  'secure-sample-core': one('What the other one needs', '1.2.0'),
};

/** So many that a list of them has to be cut. */
export const numberedPackages: Record<string, SamplePackage> = Object.fromEntries(
  Array.from({ length: 600 }, (_, index) => {
    // Index 0 gives `001` and index 599 gives `600`. With equal widths, sorting the names as text
    // keeps them in the order of their numbers; otherwise `sample-10` would come before
    // `sample-2`.
    const number = String(index + 1).padStart(3, '0');
    // The middle part of the version repeats after ten packages: `sample-001` has 1.0.0,
    // `sample-010` has 1.9.0 and `sample-011` has 1.0.0 again. None has needs of its own, so each
    // can be installed with Python alone.
    return [`sample-${number}`, one(`Number ${index + 1} of 600 for long lists`, `1.${index % 10}.0`)];
  }),
);

export type { SamplePackage };
