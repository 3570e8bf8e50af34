import { DownloadToasts } from '../downloads/DownloadToasts';
import { ModelLoadingToast } from './ModelLoadingToast';

/** What is told of local models wherever the person is. */
export const LocalModelToasts = () => (
  <>
    <ModelLoadingToast />
    <DownloadToasts />
  </>
);
