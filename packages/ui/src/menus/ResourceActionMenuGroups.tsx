/*
 * Turns groups of actions into menu rows, with a separator between groups and, if asked for, above
 * the first. An action with choices becomes a submenu whose entries run it with the id of the
 * choice; any other becomes a single entry that runs it without an argument.
 */
import { Fragment } from 'react';
import {
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
} from './DropdownMenu';

interface ResourceAction {
  key: string;
  /**
   * Ends the `data-qa-id`, as in `file-open` for a `qaId` of `file` and an id of `open`.
   */
  id: string;
  title: string;
  /**
   * An empty array still makes a submenu, with no entries.
   */
  choices?: readonly { id: string; title: string }[];
  /**
   * It is called apart from its object, so it can't rely on `this`. A promise is not awaited, so
   * the action deals with its own failures.
   */
  run(choiceId?: string): void | Promise<void>;
}

interface ResourceActionMenuGroupsProps {
  groups: readonly { group: string; actions: readonly ResourceAction[] }[];
  /** Begins the `data-qa-id` of each item. */
  qaId: string;
  /** Other items stand above. */
  isSeparated?: boolean;
}

/** What can be done with a file, as part of a menu. */
export const ResourceActionMenuGroups = ({ groups, qaId, isSeparated = false }: ResourceActionMenuGroupsProps) =>
  groups.map(({ group, actions }, index) => (
    <Fragment key={group}>
      {(isSeparated || index > 0) && <DropdownMenuSeparator />}
      <DropdownMenuGroup>
        {actions.map(({ key, id, title, choices, run }) =>
          choices ? (
            <DropdownMenuSub key={key}>
              <DropdownMenuSubTrigger data-qa-id={`${qaId}-${id}`}>{title}</DropdownMenuSubTrigger>
              <DropdownMenuSubContent>
                {choices.map((choice) => (
                  <DropdownMenuItem key={choice.id} onClick={() => void run(choice.id)}>
                    {choice.title}
                  </DropdownMenuItem>
                ))}
              </DropdownMenuSubContent>
            </DropdownMenuSub>
          ) : (
            <DropdownMenuItem key={key} data-qa-id={`${qaId}-${id}`} onClick={() => void run()}>
              {title}
            </DropdownMenuItem>
          ),
        )}
      </DropdownMenuGroup>
    </Fragment>
  ));
