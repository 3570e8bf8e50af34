import {
  Button,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
  TipButton,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
} from '@vorn/ui';
import { Plus } from 'lucide-react';
import type { PaneKindEntry } from '../panes/paneKinds';
import { PaneTabTooltip } from './PaneTabTooltip';

interface UnavailablePaneKindItemProps {
  entry: PaneKindEntry;
  hint: string;
  qaId: string;
}

function UnavailablePaneKindItem({ entry: { Icon, title }, hint, qaId }: UnavailablePaneKindItemProps) {
  return (
    <Tooltip>
      {/* A disabled item hears of no pointer, so the tooltip belongs to what is around it. */}
      <TooltipTrigger render={<div data-qa-id={`${qaId}-unavailable`} />}>
        <DropdownMenuItem disabled data-qa-id={qaId} aria-description={hint}>
          <Icon />
          {title}
        </DropdownMenuItem>
      </TooltipTrigger>
      <TooltipContent side="right">{hint}</TooltipContent>
    </Tooltip>
  );
}

/** Stands in each strip of tabs, and is seen when the person comes near. */
const AddTabButton = () => (
  <PaneTabTooltip content="Add tab">
    <DropdownMenuTrigger
      render={
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label="Add tab"
          data-qa-id="chat-pane-add-tab"
          className="text-muted-foreground opacity-0 @max-[13rem]:hidden group-focus-within/strip:opacity-100 group-hover/strip:opacity-100 group-data-selected/strip:opacity-100 data-popup-open:opacity-100"
        />
      }
    >
      <Plus className="size-3.5" />
    </DropdownMenuTrigger>
  </PaneTabTooltip>
);

const AddTabGroupButton = () => (
  <DropdownMenuTrigger
    render={<TipButton size="icon-sm" side="bottom" aria-label="Add tab group" data-qa-id="chat-pane-toolbar-add" />}
  >
    <Plus />
  </DropdownMenuTrigger>
);

interface AddPaneMenuProps {
  entries: readonly PaneKindEntry[];
  onLaunch: (kind: PaneKindEntry) => void;
  /** In a strip of tabs, or in the toolbar of the session. */
  placement: 'tab' | 'toolbar';
}

/** Offers the kinds of pane that can be opened here. */
export function AddPaneMenu({ entries, onLaunch, placement }: AddPaneMenuProps) {
  const isTab = placement === 'tab';
  const offered = entries.filter(({ addable, inTabGroups }) => addable && (!isTab || inTabGroups));
  return (
    <DropdownMenu>
      {isTab ? <AddTabButton /> : <AddTabGroupButton />}
      {/* A web page below can have any colour. */}
      <DropdownMenuContent
        align={isTab ? 'start' : 'end'}
        className="supports-backdrop-filter:bg-popover"
        data-qa-id="chat-pane-add-menu"
      >
        {offered.map((entry) => {
          const { id, title, Icon, unavailableHint } = entry;
          const qaId = isTab ? `chat-pane-add-menu-${id}` : `chat-pane-launch-${id}`;
          return unavailableHint === undefined ? (
            <DropdownMenuItem key={id} data-qa-id={qaId} onClick={() => onLaunch(entry)}>
              <Icon />
              {title}
            </DropdownMenuItem>
          ) : (
            <UnavailablePaneKindItem key={id} entry={entry} hint={unavailableHint} qaId={qaId} />
          );
        })}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
