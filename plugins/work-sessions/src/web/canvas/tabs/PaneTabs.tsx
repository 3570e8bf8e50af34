import type { LayoutTab } from '@vorn/plugin-work-sessions/contracts';
import { mergeClasses, Toggle } from '@vorn/ui';
import { Pin, PinOff } from 'lucide-react';
import { type ReactNode, useMemo, useState } from 'react';
import { PaneTab } from './PaneTab';
import { PaneTabList } from './PaneTabList';
import { PaneTabTooltip, PaneTabTooltipScope } from '../../controls/PaneTabTooltip';

interface PinToggleProps {
  groupId: string;
  isPinned: boolean;
  toggle: () => void;
}

/** Keeps a column in place while the others scroll past it. */
function PinToggle({ groupId, isPinned, toggle }: PinToggleProps) {
  const label = isPinned ? 'Unpin column' : 'Pin column';
  return (
    <PaneTabTooltip content={label}>
      <Toggle
        size="sm"
        pressed={isPinned}
        onPressedChange={toggle}
        aria-label={label}
        data-qa-id={`chat-pane-pin-${groupId}`}
        className="size-control-sm min-w-0 p-0 text-muted-foreground opacity-0 group-focus-within/strip:opacity-100 group-hover/strip:opacity-100 group-data-selected/strip:opacity-100 data-pressed:text-foreground data-pressed:opacity-100"
      >
        {isPinned ? <PinOff /> : <Pin />}
      </Toggle>
    </PaneTabTooltip>
  );
}

interface PaneTabsProps {
  groupId: string;
  tabs: readonly LayoutTab[];
  shownPaneId: string;
  /** The group holds the active pane of the session. */
  isActive: boolean;
  /** The group fills the canvas. */
  isExpanded: boolean;
  onToggleExpand: ((paneId: string) => void) | undefined;
  pin: Omit<PinToggleProps, 'groupId'> | undefined;
  shortcutHints: ReadonlyMap<string, string>;
  onActivateGroup: () => void;
  /** Stands after the tabs. */
  trailing: ReactNode;
}

/** The strip at the top of a group. */
export function PaneTabs({
  groupId,
  tabs,
  shownPaneId,
  isActive,
  isExpanded,
  onToggleExpand,
  pin,
  shortcutHints,
  onActivateGroup,
  trailing,
}: PaneTabsProps) {
  const [isScrolling, setScrolling] = useState(false);
  const idsText = JSON.stringify(tabs.map(({ id }) => id));
  // The same list for as long as it holds the same, or the strip would scroll at every change of the layout.
  const paneIds = useMemo(() => JSON.parse(idsText) as string[], [idsText]);
  return (
    <PaneTabTooltipScope isScrolling={isScrolling}>
      <div
        data-qa-id="chat-pane-tabs"
        data-pane-group-tabs={groupId}
        data-selected={isActive || undefined}
        onClick={({ target, currentTarget }) => {
          if (target === currentTarget) onActivateGroup();
        }}
        className="group/strip @container on-tint flex flex-none items-center pr-1"
      >
        <PaneTabList paneIds={paneIds} shownPaneId={shownPaneId} isActive={isActive} onScrollingChange={setScrolling}>
          {tabs.map((tab) => (
            <PaneTab
              key={tab.id}
              tab={tab}
              groupPaneIds={paneIds}
              isSelected={tab.id === shownPaneId}
              isFocused={isActive && tab.id === shownPaneId}
              isExpanded={isExpanded}
              onToggleExpand={onToggleExpand}
              shortcutHint={shortcutHints.get(tab.id)}
            />
          ))}
        </PaneTabList>
        {trailing}
        <button
          type="button"
          tabIndex={-1}
          aria-label="Drag pane group"
          data-pane-group-handle="true"
          data-qa-id={`chat-pane-group-drag-${groupId}`}
          onClick={onActivateGroup}
          className={mergeClasses(
            'min-w-8 flex-1 cursor-grab self-stretch outline-hidden',
            // A tab that is alone is the handle of its group, too.
            tabs.length > 1 ? '@max-[13rem]:min-w-3 @max-[7rem]:min-w-0' : '@max-[13rem]:min-w-0',
          )}
        />
        {pin && <PinToggle groupId={groupId} {...pin} />}
      </div>
    </PaneTabTooltipScope>
  );
}
