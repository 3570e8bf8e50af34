import type { PluginSdk } from '@vorn/kernel';
import { panesObject, sessionsWindowObject } from '@vorn/plugin-work-sessions/contracts';
import { FILES_PANE_KIND, filesPanePath } from '../../contracts';

/** Shows the last tree of the open session, else a new one. Panes with files are of the same kind. */
export function openTree({ domainObjects }: Pick<PluginSdk, 'domainObjects'>): Promise<void> | undefined {
  const sessionsWindow = domainObjects.get(sessionsWindowObject);
  const { activeWorkSessionId } = sessionsWindow?.getState() ?? {};
  const { panes = [] } = domainObjects.get(panesObject)?.getState().byWorkSession[activeWorkSessionId ?? ''] ?? {};
  const tree = panes.findLast((pane) => pane.kind === FILES_PANE_KIND && filesPanePath(pane) === undefined);
  return sessionsWindow?.methods.openPane({
    kind: FILES_PANE_KIND,
    ...(tree ? { paneId: tree.id } : { another: true }),
  });
}
