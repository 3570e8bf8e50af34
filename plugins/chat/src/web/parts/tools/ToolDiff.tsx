import { useDomainState } from '@vorn/kernel/react';
import { themeObject } from '@vorn/plugin-shell/contracts';
import { DiffView } from '@vorn/ui/diffs';
import { useMemo } from 'react';
import { useCodeTheme } from '../code/useCodeTheme';
import type { FileChange } from './fileChanges';
import { diffsOfChange } from './fileDiffs';

/** The lines that a call changed. */
export function ToolDiff({ callId, changes }: { callId: string; changes: readonly FileChange[] }) {
  const codeTheme = useCodeTheme();
  const mode = useDomainState(themeObject, (theme) => theme.mode) ?? 'light';
  const diffs = useMemo(() => changes.flatMap((change) => diffsOfChange(change, callId)), [changes, callId]);
  const names = changes.map(({ name }) => name).join(', ');
  return <DiffView className="mt-0.5 mb-2" label={`Changes in ${names}`} {...{ diffs, codeTheme, mode }} />;
}
