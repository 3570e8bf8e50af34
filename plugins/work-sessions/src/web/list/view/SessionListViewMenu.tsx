/*
 * Renders the options menu of the session list. It holds no state: the view comes in as a prop,
 * each choice is reported as a change of one field, and the owner passes the new view back. What
 * is offered depends on that view and on the plugins, so ordering is left out while a contributed
 * grouping is in effect.
 */
import {
  Button,
  ChoiceSubmenu,
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '@vorn/ui';
import { ListFilter } from 'lucide-react';
import type { SessionGrouping } from '../model/groupSessionList';
import {
  BUILT_IN_GROUPINGS,
  effectiveGrouping,
  inRowOrder,
  isDefaultSessionListView,
  normalizeSessionListView,
  ORDERINGS,
  PULL_REQUEST_FILTERS,
  ROW_EXTRAS,
  type RowExtra,
  type SessionListView,
  STATUS_FILTERS,
} from '../model/listView';

/**
 * The choices while the list has a focus. Naming the workspace key here serves only to keep it out
 * of the rest.
 */
const { workspace: _sectionsOfWorkspaces, ...GROUPINGS_IN_ONE_WORKSPACE } = BUILT_IN_GROUPINGS;

interface SessionListViewMenuProps {
  view: SessionListView;
  groupings: readonly SessionGrouping[];
  /**
   * When false, the filter is not drawn at all rather than disabled.
   */
  pullRequestFilterAvailable: boolean;
  onViewChange: (fields: Partial<SessionListView>) => void;
  onReset: () => void;
  canCollapse: boolean;
  /**
   * Decides both the label and the action of the single folding item. The caller has to rule out
   * an empty list itself, because every() is true for one.
   */
  allCollapsed: boolean;
  onCollapseAll: () => void;
  onExpandAll: () => void;
}

/** How the list is grouped, ordered and filtered, and what its rows show. */
export function SessionListViewMenu(props: SessionListViewMenuProps) {
  const { view, groupings, onViewChange, allCollapsed } = props;
  const grouping = effectiveGrouping(view, groupings);
  // Tests the grouping in effect, not the stored one, so the ordering submenu agrees with the
  // grouping marked in the menu.
  const isContributed = groupings.some(({ id }) => id === grouping);
  // Contributed groupings are spread last: one whose id equals a built-in key takes over its
  // title.
  const groupingChoices = {
    ...(view.focus === null ? BUILT_IN_GROUPINGS : GROUPINGS_IN_ONE_WORKSPACE),
    ...Object.fromEntries(groupings.map(({ id, title }) => [id, title])),
  };
  // What comes back from a menu is text: the record's own rules decide what it may be.
  const choose = (field: keyof SessionListView) => (value: string) =>
    onViewChange({ [field]: normalizeSessionListView({ ...view, [field]: value })[field] });
  // Sends the whole new list of extras, not just the one switched. An added extra is appended, and
  // inRowOrder then settles its place, so the order of the clicks does not matter.
  const toggle = (extra: RowExtra) => (isShown: boolean) =>
    onViewChange({ show: inRowOrder(isShown ? [...view.show, extra] : view.show.filter((one) => one !== extra)) });
  // A view that differs from the default marks the trigger and brings up the reset item.
  const isDefault = isDefaultSessionListView(view);

  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label="Session list options"
            data-active={isDefault ? undefined : ''}
            className="text-muted-foreground"
          />
        }
      >
        <ListFilter />
      </DropdownMenuTrigger>
      <DropdownMenuContent side="right" align="start" collisionAvoidance={{ side: 'shift' }}>
        <ChoiceSubmenu title="Grouping" choices={groupingChoices} value={grouping} onChoose={choose('grouping')} />
        {!isContributed && (
          <ChoiceSubmenu title="Ordering" choices={ORDERINGS} value={view.ordering} onChoose={choose('ordering')} />
        )}
        <DropdownMenuSub>
          <DropdownMenuSubTrigger>Show</DropdownMenuSubTrigger>
          <DropdownMenuSubContent>
            {Object.entries(ROW_EXTRAS).map(([extra, label]) => (
              <DropdownMenuCheckboxItem
                key={extra}
                checked={view.show.includes(extra as RowExtra)}
                onCheckedChange={toggle(extra as RowExtra)}
              >
                {label}
              </DropdownMenuCheckboxItem>
            ))}
          </DropdownMenuSubContent>
        </DropdownMenuSub>
        <DropdownMenuSeparator />
        <DropdownMenuGroup>
          <DropdownMenuLabel>Filters</DropdownMenuLabel>
          <ChoiceSubmenu title="Status" choices={STATUS_FILTERS} value={view.status} onChoose={choose('status')} />
          {props.pullRequestFilterAvailable && (
            <ChoiceSubmenu
              title="Pull request"
              choices={PULL_REQUEST_FILTERS}
              value={view.pullRequest}
              onChoose={choose('pullRequest')}
            />
          )}
        </DropdownMenuGroup>
        <DropdownMenuSeparator />
        <DropdownMenuItem
          disabled={!props.canCollapse}
          onClick={allCollapsed ? props.onExpandAll : props.onCollapseAll}
        >
          {allCollapsed ? 'Expand All' : 'Collapse All'}
        </DropdownMenuItem>
        {!isDefault && <DropdownMenuItem onClick={props.onReset}>Reset view</DropdownMenuItem>}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
