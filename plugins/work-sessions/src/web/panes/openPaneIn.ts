import { kernelWindowsObject, type PluginSdk } from '@vorn/kernel';
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { tellFailure } from '@vorn/plugin-shell/contracts';
import {
  dropTabOnGroup,
  findPaneWindow,
  findTabGroup,
  type Pane,
  panesObject,
  type WindowPaneInput,
} from '@vorn/plugin-work-sessions/contracts';
import { useCallback } from 'react';
import { giveKeyboard } from '../keyboard/giveKeyboard';
import { layoutKindFrom, type PaneKindEntry, usePaneKinds } from './paneKinds';
import {
  type LayoutKindOf,
  type PanesHandle,
  reconcilePaneLayout,
  saveSessionLayout,
  sessionPanesOf,
} from './sessionPanes';

/** Where a new pane goes: `into` names a group or a pane in it. Without a place it becomes a tab of the active group. */
export type NewPanePlace = { into: string } | { beside: 'before' | 'after' | 'above' | 'below' };

interface OpenPaneRequest {
  workSessionId: string;
  kind: string;
  layoutKindOf: LayoutKindOf;
  place?: NewPanePlace | undefined;
}

/** Opens a pane. `opened` is false when the session had it already. */
export async function openPaneIn(
  panes: PanesHandle,
  { workSessionId, kind, layoutKindOf, place }: OpenPaneRequest,
): Promise<{ pane: Pane; opened: boolean }> {
  const before = sessionPanesOf(panes.getState(), workSessionId);
  const layoutBefore = reconcilePaneLayout(before, layoutKindOf);
  const activeGroup = findTabGroup(layoutBefore, layoutBefore.activePaneId);
  const isBeside = place !== undefined && 'beside' in place;
  const pane = await panes.methods.open({
    workSessionId,
    kind,
    ...(!isBeside && { placement: 'tab' }),
    ...(place && 'into' in place && { groupId: place.into }),
  });
  const opened = before.panes.every(({ id }) => id !== pane.id);
  if (isBeside && opened && activeGroup) {
    const withPane = { ...before, panes: [...before.panes, pane], activePaneId: pane.id };
    const layout = dropTabOnGroup(reconcilePaneLayout(withPane, layoutKindOf), pane.id, activeGroup.id, place.beside);
    await saveSessionLayout(panes, workSessionId, layout);
  }
  return { pane, opened };
}

/** Shows the pane that is asked for, or the last one of its kind, wherever it is, or opens one. */
export async function openOrRevealPane(
  sdk: Pick<PluginSdk, 'domainObjects' | 'extensions'>,
  workSessionId: string,
  { kind, paneId, placement = 'tab', another = false }: WindowPaneInput,
): Promise<void> {
  const { domainObjects, extensions } = sdk;
  const panes = domainObjects.get(panesObject);
  if (!panes) return;
  const ofKind = sessionPanesOf(panes.getState(), workSessionId).panes.filter((pane) => pane.kind === kind);
  const shown = another ? undefined : ofKind.findLast(({ id }) => paneId === undefined || id === paneId);
  if (!shown) {
    // The first of a kind gets the group, and the others join it: ten columns would be too narrow to read.
    const last = ofKind.at(-1);
    const ownPlace = last ? { into: last.id } : ({ beside: 'after' } as const);
    const place = placement === 'group' ? ownPlace : undefined;
    const opening = openPaneIn(panes, { workSessionId, kind, layoutKindOf: layoutKindFrom(extensions), place });
    giveKeyboard(opening.then(({ pane }) => pane.id));
    await opening;
    return;
  }
  const ownWindow = findPaneWindow(sdk, workSessionId, shown.id);
  if (ownWindow) return domainObjects.get(kernelWindowsObject)?.methods.focus({ windowId: ownWindow.windowId });
  const activating = panes.methods.activate({ workSessionId, paneId: shown.id });
  giveKeyboard(activating.then(() => shown.id));
  await activating;
}

/** The kinds of pane and how a control opens one in the session. */
export function usePaneLauncher(workSessionId: string) {
  const sdk = useSdk();
  const panes = useDomainObject(panesObject);
  const kinds = usePaneKinds();
  const { layoutKindOf } = kinds;
  const launch = useCallback(
    ({ id, title }: Pick<PaneKindEntry, 'id' | 'title'>, place?: NewPanePlace) => {
      if (!panes) return;
      const opening = openPaneIn(panes, { workSessionId, kind: id, layoutKindOf, place });
      giveKeyboard(opening.then(({ pane }) => pane.id));
      opening.catch(tellFailure(sdk, `Could not open ${title}`, 'Nothing changed.'));
    },
    [sdk, panes, workSessionId, layoutKindOf],
  );
  return { kinds, launch };
}
