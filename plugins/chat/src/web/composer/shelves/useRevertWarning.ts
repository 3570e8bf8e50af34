/*
 * Warns once when a revert left the workspace files alone though the agent had run tools. The
 * outcome stored with the session's revert selects the text.
 */
import type { WorkspaceRevert } from '@vorn/agent-client';
import { toast } from '@vorn/ui';
import { useEffect } from 'react';
import { useSessionRecord } from '../../runtime/thread/sessionExtras';

/** Why the files are still as they were. */
const WARNINGS: Partial<Record<WorkspaceRevert | 'legacy', string>> = {
  'snapshots-disabled': 'Conversation reverted. File changes were not restored because snapshots are disabled.',
  unavailable: 'Conversation reverted. No file checkpoint was available, so workspace changes were not restored.',
  'not-a-git-repo':
    'Conversation reverted. File changes were not restored because this folder is not a git repository.',
  legacy: 'Conversation reverted. Workspace restoration status is unavailable for this earlier revert.',
};

/** In this window, so that each revert is warned of once. */
const shown = new Set<string>();

export function useRevertWarning({ ranTools, hasChanges }: { ranTools: boolean; hasChanges: boolean }): void {
  const session = useSessionRecord();
  // Without a revert, workspace falls back to legacy too, so the effect has to check messageID
  // before it warns.
  const { messageID, workspace = 'legacy' } = session?.revert ?? {};
  // The outcome is part of the key: the same prompt reverted with another outcome warns again.
  const key = [session?.id, messageID, workspace].join(':');
  // Words alone have changed no file.
  const isMoot = !ranTools || (workspace === 'unavailable' && !hasChanges);
  // An outcome without an entry in WARNINGS gives undefined, and so no toast.
  const warning = isMoot ? undefined : WARNINGS[workspace];
  useEffect(() => {
    if (messageID === undefined || !warning || shown.has(key)) return;
    shown.add(key);
    toast.warning(warning);
  }, [messageID, warning, key]);
}
