import type { Arrangement } from '@vorn/plugin-work-sessions/contracts';
import { useCallback, useState } from 'react';

/** Whether the active group fills the canvas. That ends with another arrangement, or when no other group is left. */
export function useGroupExpansion(arrangement: Arrangement, groupCount: number) {
  const canExpand = groupCount > 1;
  const [expandedIn, setExpandedIn] = useState<Arrangement>();
  const isExpanded = canExpand && expandedIn === arrangement;
  if (expandedIn !== undefined && !isExpanded) setExpandedIn(undefined);
  const setExpanded = useCallback((next: boolean) => setExpandedIn(next ? arrangement : undefined), [arrangement]);
  return { canExpand, isExpanded, setExpanded };
}
