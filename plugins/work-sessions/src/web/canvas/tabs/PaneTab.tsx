/*
 * Draws the tab of one pane: its icon and title, the small buttons or a shortcut hint in their
 * place, and a context menu around them all. The layout's tab gives the id and the title, while
 * the canvas context gives the pane itself, its kind and whether it is popped out. Marks for
 * unsaved changes and lost files come from stores that the pane's kind may offer. What is pressed
 * leaves as a canvas action, a kernel command or a callback; the only state kept here is whether a
 * close is running.
 */
import { Tabs } from '@base-ui/react/tabs';
import { useKernel, useSyncedValue } from '@vorn/kernel/react';
import {
  type LayoutKind,
  type LayoutTab,
  workSessionsCommandIds as commands,
} from '@vorn/plugin-work-sessions/contracts';
import {
  Button,
  ContextMenu,
  ContextMenuContent,
  ContextMenuTrigger,
  mergeClasses,
  PaneStatusDot,
  paneTabStates,
  skipSecondClick,
} from '@vorn/ui';
import {
  AppWindow,
  FileText,
  type LucideIcon,
  Maximize2,
  MessageSquare,
  Minimize2,
  NotebookText,
  SquareArrowDownLeft,
  SquareArrowOutUpRight,
  X,
} from 'lucide-react';
import { type MouseEvent, type ReactNode, type PointerEvent, useRef, useState } from 'react';
import { useCanvas } from '../canvasContext';
import { giveKeyboard } from '../../keyboard/giveKeyboard';
import { tabElementId } from './PaneTabList';
import { PaneTabMenu } from './PaneTabMenu';
import { PaneTabTooltip } from '../../controls/PaneTabTooltip';
import { ShortcutHint } from '../../shortcuts/ShortcutHint';

/**
 * Used when the pane's kind brings no icon of its own. The Record type makes a new LayoutKind fail
 * to compile until it has an entry here.
 */
const KIND_ICONS: Record<LayoutKind, { Icon: LucideIcon; className: string }> = {
  agent: { Icon: MessageSquare, className: 'text-muted-foreground' },
  document: { Icon: FileText, className: 'text-info' },
  notebook: { Icon: NotebookText, className: 'text-chart-3' },
  tool: { Icon: AppWindow, className: 'text-chart-5' },
};

/** In the narrowest tabs the name comes first. */
const ONLY_WITH_ROOM = '@max-[5.25rem]/tab:hidden';

function PaneTabIcon({ tab }: { tab: LayoutTab }) {
  const { panes, kinds } = useCanvas();
  const pane = panes.get(tab.id);
  // Any gap on this path, be it a kind that is not registered, one without an implementation or
  // one without an icon, ends in undefined and leads to the fallback for tab.kind. In both
  // branches a status keeps the icon in the narrowest tabs, where it would otherwise be hidden.
  const Icon = kinds.byKey.get(pane?.kind ?? '')?.implementation?.icon;
  const fallback = KIND_ICONS[tab.kind];
  return (
    <PaneStatusDot status={pane?.status} data-qa-id={`chat-pane-tab-status-${tab.id}`}>
      {Icon ? (
        <Icon
          className={mergeClasses('flex-none', !pane?.status && ONLY_WITH_ROOM)}
          {...(pane?.iconKey && { iconKey: pane.iconKey })}
        />
      ) : (
        <fallback.Icon className={pane?.status ? undefined : mergeClasses(fallback.className, ONLY_WITH_ROOM)} />
      )}
    </PaneStatusDot>
  );
}

/** The keys that lead from one tab to the next. A tab that gets the focus back for another reason stays where it is. */
const WALKING_KEYS: ReadonlySet<string> = new Set(['Tab', 'ArrowLeft', 'ArrowRight', 'Home', 'End']);

interface TabButtonProps {
  label: string;
  tooltip?: string;
  qaId: string;
  isPressed?: boolean;
  /** What is typed meanwhile is for what comes next. */
  isBusy?: boolean;
  tabIndex?: number;
  className?: string;
  onClick: (event: MouseEvent) => void;
  children: ReactNode;
}

/** A small button on a tab. Pressing it does nothing to the tab itself. */
function TabButton({
  label,
  tooltip,
  qaId,
  isPressed,
  isBusy,
  tabIndex,
  className,
  onClick,
  children,
}: TabButtonProps) {
  // Pointer presses are stopped as well as clicks, since a handler further out may act on the
  // press before any click exists.
  const button = (
    <Button
      variant="ghost"
      size="icon-xs"
      aria-label={label}
      aria-pressed={isPressed}
      aria-busy={isBusy}
      tabIndex={tabIndex}
      data-qa-id={qaId}
      onPointerDown={(event: PointerEvent) => event.stopPropagation()}
      onClick={(event: MouseEvent) => {
        // Stopped before the callback runs, so that the elements around do not hear the click even
        // if the callback throws.
        event.stopPropagation();
        onClick(event);
      }}
      className={mergeClasses('size-5 rounded-xs text-muted-foreground aria-pressed:bg-transparent', className)}
    >
      {children}
    </Button>
  );
  // Without a tooltip the label still names the button for screen readers.
  return tooltip ? <PaneTabTooltip content={tooltip}>{button}</PaneTabTooltip> : button;
}

/**
 * Stands in for a store that a kind does not offer. It is one constant, so subscribe stays the
 * same function from render to render; get may return a new set each time because its caller takes
 * only a boolean from it.
 */
const NONE = { subscribe: () => () => {}, get: (): ReadonlySet<string> => new Set() };

/** Whether the pane holds changes that closing it would lose, or has lost its file. */
function useIsAmong(store: 'unsaved' | 'gone', paneId: string): boolean {
  const { panes, kinds } = useCanvas();
  // Both functions are taken off their store and called alone, so an implementation must not rely
  // on "this" in them.
  const { subscribe, get } = kinds.byKey.get(panes.get(paneId)?.kind ?? '')?.implementation?.[store] ?? NONE;
  // The value read is a boolean and not the set: when another pane becomes unsaved, the answer for
  // this one stays equal.
  return useSyncedValue(subscribe, () => get().has(paneId));
}

interface PaneTabProps {
  tab: LayoutTab;
  /** The tabs of the group, in order. */
  groupPaneIds: readonly string[];
  /** The group shows this pane. */
  isSelected: boolean;
  /** It is the active pane of the session. */
  isFocused: boolean;
  /** Its group fills the canvas. */
  isExpanded: boolean;
  /**
   * When undefined, the tab has no button to expand, even if it is selected.
   */
  onToggleExpand: ((paneId: string) => void) | undefined;
  /**
   * While there is a hint, it takes the place of all the tab's buttons, the one for closing
   * included.
   */
  shortcutHint: string | undefined;
}

/** What a narrow tab has no room for is in its menu. */
function PaneTabButtons({
  tab: { id, title },
  isSelected,
  isExpanded,
  isUnsaved,
  onToggleExpand,
}: Pick<PaneTabProps, 'tab' | 'isSelected' | 'isExpanded' | 'onToggleExpand'> & { isUnsaved: boolean }) {
  // poppedOut has three cases: undefined offers neither docking nor popping out, a record with
  // this id offers docking, and a record without it offers popping out, though only on the
  // selected tab.
  const { poppedOut, actions } = useCanvas();
  const kernel = useKernel();
  const [isClosing, setClosing] = useState(false);
  // The close is asynchronous, and the button is marked busy from the press until the command
  // settles.
  const close = async () => {
    setClosing(true);
    // The command reports what fails itself.
    await kernel.commands.execute(commands.closePane, { paneId: id }).catch(() => {});
    // Reached after a failure too, because the rejection is swallowed above; a pane that stays
    // open thus gets a button that is no longer busy.
    setClosing(false);
  };
  const isPoppedOut = poppedOut !== undefined && id in poppedOut;
  // The buttons show on hover, with the focus inside, or at all times if the tab is selected or
  // unsaved; data-cut on the tab overrules all of these. An unselected tab with unsaved changes
  // that is not popped out shows just the close button, with a dot that turns into the cross on
  // hover.
  return (
    <span
      className={mergeClasses(
        'hidden flex-none items-center gap-0.5 group-focus-within/tab:flex group-hover/tab:flex group-data-cut/tab:hidden!',
        (isSelected || isUnsaved) && 'flex',
      )}
    >
      {isSelected && onToggleExpand && (
        <TabButton
          label={`${isExpanded ? 'Restore' : 'Expand'} ${title}`}
          tooltip={isExpanded ? 'Restore' : 'Expand'}
          qaId={`chat-pane-expand-${id}`}
          className="@max-[6rem]/tab:hidden @max-[6rem]/tab:group-focus-within/tab:inline-flex @max-[6rem]/tab:group-hover/tab:inline-flex"
          isPressed={isExpanded}
          onClick={({ detail: clicks }) => {
            // The detail of a click counts presses of the pointer and is 0 when Enter or Space
            // made it. A mouse click gives 1 and hands the keyboard to the pane; a key press gives
            // 0 and leaves the focus on the button, so that it can be pressed again.
            onToggleExpand(id);
            // The button would take a space for one more click.
            if (clicks > 0) giveKeyboard(id);
          }}
        >
          {isExpanded ? <Minimize2 className="size-3" /> : <Maximize2 className="size-3" />}
        </TabButton>
      )}
      {isPoppedOut && (
        <TabButton
          label={`Dock ${title}`}
          tooltip="Dock"
          qaId={`chat-pane-dock-tab-${id}`}
          className="text-info"
          onClick={() => actions.dock(id)}
        >
          <SquareArrowDownLeft className="size-3" />
        </TabButton>
      )}
      {poppedOut && !isPoppedOut && isSelected && (
        <TabButton
          label={`Pop out ${title}`}
          tooltip="Pop out"
          qaId={`chat-pane-pop-out-tab-${id}`}
          className="@max-[9.5rem]/tab:hidden"
          onClick={() => actions.popOut(id)}
        >
          <SquareArrowOutUpRight className="size-3" />
        </TabButton>
      )}
      <TabButton
        label={`Close ${title}`}
        qaId={`chat-pane-close-tab-${id}`}
        // The arrows lead to the tab first.
        tabIndex={isSelected ? 0 : -1}
        className="@max-[8rem]/tab:hidden"
        isBusy={isClosing}
        onClick={() => void close()}
      >
        {isUnsaved && (
          <span
            role="img"
            aria-label="Unsaved changes"
            className="size-2 rounded-full bg-foreground group-hover/tab:hidden"
          />
        )}
        <X className={mergeClasses('size-3.5', isUnsaved && 'hidden group-hover/tab:block')} />
      </TabButton>
    </span>
  );
}

export function PaneTab({
  tab,
  groupPaneIds,
  isSelected,
  isFocused,
  isExpanded,
  onToggleExpand,
  shortcutHint,
}: PaneTabProps) {
  const { workSessionId, panes, kinds, poppedOut, actions } = useCanvas();
  const element = useRef<HTMLDivElement>(null);
  const { id, title } = tab;
  // May be undefined. The tab then still shows its title from the layout and can be activated, but
  // its context menu has no entries.
  const pane = panes.get(id);
  const isPoppedOut = poppedOut !== undefined && id in poppedOut;
  // These two are hooks and must run at every render, also when there is no pane; the answer is
  // then false. Unsaved changes go on to the buttons, while a lost file strikes the title through,
  // and both are read out in the tab's description.
  const isUnsaved = useIsAmong('unsaved', id);
  const isGone = useIsAmong('gone', id);

  // The trigger is the whole tab, buttons included, and also the menu's anchor: the menu opens
  // below the tab's left edge and not at the pointer. The classes that depend on the tab's width
  // or hover state refer to this element by the name "tab".
  return (
    <ContextMenu>
      <ContextMenuTrigger
        ref={element}
        data-pane-tab={id}
        data-pane-kind={tab.kind}
        data-active={isFocused || undefined}
        data-popped-out={isPoppedOut || undefined}
        className={mergeClasses(
          'group/tab @container/tab flex h-control-sm w-[min(14rem,100cqw-4.75rem)] flex-none items-center overflow-x-clip rounded-sm border border-transparent pr-0.75',
          // In a narrow strip one tab has all the room that the way to the others leaves.
          '@max-[13rem]:w-[calc(100cqw-0.75rem)]',
          groupPaneIds.length > 1 && '@min-[7rem]:@max-[13rem]:w-[calc(100cqw-4rem)]',
          'has-[[role=tab]:focus-visible]:border-ring has-[[role=tab]:focus-visible]:ring-3 has-[[role=tab]:focus-visible]:ring-ring/34',
          paneTabStates[isFocused ? 'focused' : isSelected ? 'selected' : 'idle'],
          isPoppedOut && 'border-dashed border-border',
        )}
      >
        <Tabs.Tab
          id={tabElementId(id)}
          value={id}
          data-slot="tabs-trigger"
          data-qa-id={`chat-pane-tab-${id}`}
          aria-description={
            [isGone && 'Not on disk any more', isUnsaved && 'Unsaved changes'].filter(Boolean).join(', ') || undefined
          }
          onClick={({ detail: clicks }) => {
            // Its buttons come under the pointer, and are not what the second click of a double one means.
            if (!isSelected) skipSecondClick(window);
            // Also needed when the tab is already selected: a group can show this pane while the
            // active pane of the session is in another group.
            actions.activatePane(id);
            // Who walks through the tabs by key stays among them.
            if (clicks > 0) giveKeyboard(id);
          }}
          onKeyUp={({ key, currentTarget }) => {
            // A key is released on the element that has the focus by then. If ArrowRight leads
            // from the first tab to the second, the second hears the release and scrolls itself
            // into view; "nearest" moves nothing if it is in full view already.
            if (WALKING_KEYS.has(key)) currentTarget.scrollIntoView({ block: 'nearest', inline: 'nearest' });
          }}
          className="flex h-full min-w-0 flex-1 items-center gap-1.5 overflow-x-clip pl-[calc(0.4375rem+var(--cut,0px))] text-left outline-hidden select-none"
        >
          <PaneTabIcon tab={tab} />
          <span className={mergeClasses('min-w-0 flex-1 truncate', isGone && 'line-through')}>{title}</span>
        </Tabs.Tab>
        {shortcutHint ? (
          <ShortcutHint label={shortcutHint} />
        ) : (
          <PaneTabButtons {...{ tab, isSelected, isExpanded, isUnsaved, onToggleExpand }} />
        )}
      </ContextMenuTrigger>
      <ContextMenuContent anchor={element} side="bottom" align="start" sideOffset={8} className="min-w-52">
        {pane && (
          <PaneTabMenu
            workSessionId={workSessionId}
            pane={pane}
            implementation={kinds.byKey.get(pane.kind)?.implementation}
            groupPaneIds={groupPaneIds}
            canPopOut={poppedOut !== undefined}
          />
        )}
      </ContextMenuContent>
    </ContextMenu>
  );
}
