import { type DomainObjectHandle, kernelWindowsObject, type StateOf } from '@vorn/kernel';
import { useContributions, useDomainState } from '@vorn/kernel/react';
import { sessionsWindowObject, workSessionsViewPoint } from '@vorn/plugin-work-sessions/contracts';

/** The view of a window that shows a work-sessions view; its parameter is `view`, the key of that view. */
const SESSIONS_VIEW_WINDOW_VIEW = 'vorn.work-sessions/work-sessions-view';

/** The work-sessions views that have windows of their own. */
export function detachedSessionViews({
  windows,
}: StateOf<typeof kernelWindowsObject>): { windowId: string; view: string }[] {
  return Object.entries(windows).flatMap(([windowId, { view, params }]) =>
    view === SESSIONS_VIEW_WINDOW_VIEW && params.view ? [{ windowId, view: params.view }] : [],
  );
}

export async function openDetachedSessionsView(
  windows: DomainObjectHandle<typeof kernelWindowsObject>,
  { key, title, width }: { key: string; title: string; width?: number | undefined },
): Promise<void> {
  await windows.methods.open({
    view: SESSIONS_VIEW_WINDOW_VIEW,
    key,
    title,
    params: { view: key },
    ...(width && { width }),
  });
}

export function useSessionsViewContribution(key: string | null | undefined) {
  return useContributions(workSessionsViewPoint).find((view) => view.key === key);
}

/** The view that this window shows in place of the open session. */
export function useCurrentSessionsView() {
  return useSessionsViewContribution(useDomainState(sessionsWindowObject, ({ view }) => view));
}
