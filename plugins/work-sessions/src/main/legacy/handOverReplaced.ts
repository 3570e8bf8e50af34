import type { PluginSdk } from '@vorn/kernel';
import { EMPTY_SESSION_PANES, replacedSessions, type SessionPanes } from '../../contracts';
import { openStore } from '../storage/stores';

/** Gives a session the panes and the saved passages of those whose place it took. Done again, it changes nothing. */
export function handOverReplaced(sdk: PluginSdk): void {
  const replacements = replacedSessions(openStore(sdk, 'work-sessions').get('workSessions'));
  if (replacements.size === 0) return;

  const panes = openStore(sdk, 'panes');
  const byWorkSession = new Map(Object.entries(panes.get('byWorkSession')));
  for (const [gone, replacement] of replacements) {
    const left = byWorkSession.get(gone);
    if (!left) continue;
    byWorkSession.set(replacement, joinPanes(byWorkSession.get(replacement), left));
    byWorkSession.delete(gone);
  }
  panes.set({ byWorkSession: Object.fromEntries(byWorkSession) });

  const saved = openStore(sdk, 'saved');
  const items = saved.get('items');
  const moved = items.map((item) => ({
    ...item,
    workSessionId: replacements.get(item.workSessionId) ?? item.workSessionId,
  }));
  saved.set({ items: moved });
}

/** The layout of the first one stays. Panes that it does not know find their place in it by themselves. */
function joinPanes(first: SessionPanes = EMPTY_SESSION_PANES, second: SessionPanes): SessionPanes {
  const [shown, other] = first.panes.length > 0 ? [first, second] : [second, first];
  return { ...shown, panes: [...shown.panes, ...other.panes] };
}
