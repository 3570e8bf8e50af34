import { useEffect, useState } from 'react';
import { useNotebookPage } from '../useNotebookPage';
import { useRuntimeState } from '../session/useSession';

interface PackageRequest {
  packages: string[];
  /** Names that are almost those of well-known packages. */
  suspicions: { package: string; similar_to: string }[];
  /** Approves exactly these packages. */
  approve: () => Promise<unknown>;
}

/** The packages that the notebook names and its Python lacks, once it is known what their names are worth. */
export function usePackageRequest(): PackageRequest | undefined {
  const { client, session } = useNotebookPage();
  const missing = useRuntimeState(({ missingPackages }) => missingPackages.join('\n'));
  const [request, setRequest] = useState<PackageRequest>();
  useEffect(() => {
    if (missing === '') return undefined;
    let isCurrent = true;
    const ask = async () => {
      const { fingerprint, missing: packages } = await client.request('dependencies');
      const suspicions = await session.findSuspiciousNames(packages);
      const approve = () => client.request('approve', { fingerprint });
      if (isCurrent) setRequest(packages.length > 0 ? { packages, suspicions, approve } : undefined);
    };
    // It is asked again when the list changes.
    ask().catch(() => {});
    return () => void (isCurrent = false);
  }, [missing, client, session]);
  return missing === '' ? undefined : request;
}

const list = new Intl.ListFormat('en');
export const inWords = (names: string[]): string => list.format(names);
