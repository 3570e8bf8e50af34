/*
 * Watches the pushed downloads and raises a toast when one seen running has completed or failed.
 * Downloads that had already ended when the view opened stay silent.
 */
import { useDomainState } from '@vorn/kernel/react';
import { toast } from '@vorn/ui';
import { useEffect, useRef } from 'react';
import { type ModelDownload, modelServerObject } from '../../contracts';
import { catalogArtifactKey } from '../client/modelRecords';

/** Tells in every view how a download has ended. */
export function DownloadToasts() {
  const downloads = useDomainState(modelServerObject, (state) => state.downloads);
  const running = useRef<ReadonlySet<string>>(new Set());
  useEffect(() => {
    // Returning here keeps the remembered set while the state is away.
    if (!downloads) return;
    // Read before the next line replaces it.
    const before = running.current;
    // A download that turns to 'cancelling' leaves the set, so its end is not told.
    running.current = new Set(downloads.filter(({ status }) => status === 'downloading').map(keyOf));
    for (const download of downloads.filter((one) => before.has(keyOf(one)))) tellEnd(download);
  }, [downloads]);
  return null;
}

const keyOf = (download: ModelDownload) => catalogArtifactKey(download);

function tellEnd({ status, name = 'The model', error }: ModelDownload): void {
  if (status === 'completed') toast.success(`${name} was added`, { description: 'It is ready in every chat.' });
  if (status === 'failed') toast.error(`${name} could not be downloaded`, { description: error });
}
