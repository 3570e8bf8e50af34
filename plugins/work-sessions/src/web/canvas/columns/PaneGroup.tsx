import { type LayoutKind, type LayoutTab, togglePinnedColumn } from '@vorn/plugin-work-sessions/contracts';
import { Tabs, TabsContent } from '@vorn/ui';
import { memo, type ReactNode } from 'react';
import { AddPaneMenu } from '../../controls/AddPaneMenu';
import { PaneTabs } from '../tabs/PaneTabs';
import { useCanvas } from '../canvasContext';
import { DetachedViewNotice } from '../slots/DetachedViewNotice';
import { PaneContentSlot } from '../slots/PaneHosts';

interface PaneFrameProps {
  paneId: string;
  layoutKind: LayoutKind | undefined;
  isActive: boolean;
  children: ReactNode;
}

/** Stands around the panes of a group. */
const PaneFrame = ({ paneId, layoutKind, isActive, children }: PaneFrameProps) => (
  <div
    data-qa-id="chat-pane-frame"
    data-pane-id={paneId}
    data-pane-kind={layoutKind}
    data-pane-active={isActive}
    className="flex min-h-0 flex-1 flex-col"
  >
    <div data-pan-surface="true" className="relative flex min-h-0 flex-1 flex-col">
      {children}
    </div>
  </div>
);

interface PaneGroupProps {
  id: string;
  /** The part of the column's height. */
  heightWeight: number;
  /** The tab that the group shows. */
  shownTab: LayoutTab | undefined;
  /** All tabs, also those of panes in windows of their own. */
  tabs: readonly LayoutTab[];
  isActive: boolean;
  /** It is the only group. */
  isAlone: boolean;
  isHidden: boolean;
  /** The group fills the canvas. */
  isExpanded: boolean;
  /** Makes a group fill the canvas, or ends that. Absent while there is only one. */
  onToggleExpand: ((groupId: string, paneId: string) => void) | undefined;
  showsPin: boolean;
  isPinned: boolean;
  shortcutHints: ReadonlyMap<string, string>;
}

/** A strip of tabs above the pane that is chosen there. Drawn again only when it changes, not at every new width. */
export const PaneGroup = memo(function PaneGroup({
  id,
  heightWeight,
  shownTab,
  tabs,
  isActive,
  isAlone,
  isHidden,
  isExpanded,
  onToggleExpand,
  showsPin,
  isPinned,
  shortcutHints,
}: PaneGroupProps) {
  const { kinds, poppedOut = {}, actions } = useCanvas();
  const shownId = shownTab?.id ?? '';
  const activateGroup = () => actions.activatePane(shownId);
  const isElsewhere = shownId in poppedOut;

  return (
    <Tabs
      value={shownId}
      data-pane-group-id={id}
      data-pane-id={shownId}
      data-group-active={isActive || undefined}
      data-pinned={isPinned || undefined}
      data-qa-id={`chat-pane-group-${id}`}
      hidden={isHidden}
      style={{ flex: `${isExpanded ? 1 : heightWeight} 1 0` }}
      className="pane-group min-h-0 gap-0"
    >
      <div
        data-qa-id="chat-pane-island"
        data-active={(isActive && !isExpanded && !isAlone) || undefined}
        className="relative flex min-h-0 min-w-0 flex-1 flex-col rounded-lg bg-pane shadow-[0_0_0_1px_var(--hairline)] data-active:shadow-[0_0_0_1px_var(--pane-hairline)]"
      >
        <PaneTabs
          groupId={id}
          tabs={tabs}
          shownPaneId={shownId}
          isActive={isActive}
          isExpanded={isExpanded}
          onToggleExpand={onToggleExpand && ((paneId) => onToggleExpand(id, paneId))}
          pin={
            showsPin
              ? { isPinned, toggle: () => actions.changeLayout((shown) => togglePinnedColumn(shown, id)) }
              : undefined
          }
          shortcutHints={shortcutHints}
          onActivateGroup={activateGroup}
          trailing={
            <AddPaneMenu placement="tab" entries={kinds.inSession} onLaunch={(kind) => actions.launchPane(kind, id)} />
          }
        />
        <div
          data-qa-id={`chat-pane-${shownId}`}
          // Presses inside of a pane do not arrive here: its content is drawn elsewhere and only stands in the slot.
          onPointerDown={({ button }) => {
            if (button === 0 && !isActive) activateGroup();
          }}
          className="relative flex min-h-0 flex-1 flex-col overflow-hidden rounded-b-lg"
        >
          <PaneFrame paneId={shownId} layoutKind={shownTab?.kind} isActive={isActive}>
            {isElsewhere && (
              <TabsContent value={shownId} className="flex flex-1 flex-col">
                <DetachedViewNotice paneId={shownId} />
              </TabsContent>
            )}
            {tabs.map((tab) =>
              tab.id in poppedOut ? null : (
                <TabsContent
                  key={tab.id}
                  value={tab.id}
                  keepMounted
                  data-qa-id={`chat-pane-${tab.id === shownId ? 'content' : 'parked'}-${tab.id}`}
                  className="relative flex min-h-0 flex-1 flex-col"
                >
                  <PaneContentSlot paneId={tab.id} />
                </TabsContent>
              ),
            )}
          </PaneFrame>
        </div>
      </div>
    </Tabs>
  );
});
