/*
 * Listens for actions asked for from outside and carries them out through the repository's current
 * menu. A matching item either runs or, when it is disabled, has its reason shown as an error
 * toast.
 */
import { useSdk } from '@vorn/kernel/react';
import { showToast } from '@vorn/plugin-shell/contracts';
import { useEffect, useRef } from 'react';
import type { RepositoryActionRequests, RequestedAction } from './RepositoryActionRequests';
import type { UsableRepositoryActions } from './useRepositoryActions';

/** Does what the commands of the palette ask for, or says why not. */
export function useRepositoryActionRequests(
  requests: RepositoryActionRequests,
  actions: UsableRepositoryActions | null,
  askBeforePush: () => boolean,
): void {
  const sdk = useSdk();
  const answer = (action: RequestedAction) => {
    if (!actions) {
      return showToast(sdk, {
        level: 'error',
        title: 'No repository actions here',
        description: "This session's folder is not a git repository.",
      });
    }
    const find = (id: string) => actions.menu.find((item) => item.id === id);
    // A menu without `create-pr` may hold `view-pr`, and then the request opens the existing pull
    // request.
    const item = find(action) ?? (action === 'create-pr' ? find('view-pr') : undefined);
    if (!item) return undefined;
    if (item.disabledReason !== null)
      return showToast(sdk, {
        level: 'error',
        title: `${item.label} isn't available`,
        description: item.disabledReason,
      });
    // Only a push is asked about; when `askBeforePush` returns true, nothing runs here.
    if (item.id !== 'push' || !askBeforePush()) item.run();
    return undefined;
  };
  // Lets a single subscription reach the newest render's `answer`; the listener would otherwise
  // keep the actions it first saw.
  const latest = useRef(answer);
  useEffect(() => void (latest.current = answer));
  useEffect(() => requests.listen((action) => latest.current(action)), [requests]);
}
