/** A build of a package in a channel. */
export interface PackageRecord {
  name: string;
  version: string;
  build: string;
  build_number: number;
  channel: string;
  subdir: string;
  depends: string[];
  size: number;
  /** What Python imports. */
  module?: string;
  summary?: string;
  home?: string;
  /** A program of this computer that the package brings along. */
  program?: string;
}

/** What a channel's table tells of a build; the rest is the same for all. */
export type GivenRecord = Pick<PackageRecord, 'name' | 'version' | 'depends'> & Partial<PackageRecord>;

/** The name under which conda speaks of a build. */
export const distOf = ({ channel, name, version, build }: PackageRecord): string =>
  `${channel}::${name}==${version}=${build}`;
