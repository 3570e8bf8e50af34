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
}

/** The name under which conda speaks of a build. */
export const distOf = ({ channel, name, version, build }: PackageRecord): string =>
  `${channel}::${name}==${version}=${build}`;
