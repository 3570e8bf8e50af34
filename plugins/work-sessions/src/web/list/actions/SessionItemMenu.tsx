/*
 * Builds the menu of a session from fixed entries and those that plugins contribute, and offers it
 * alone or behind a button. Contributions are first filtered by whether they apply to the session,
 * then split so that destructive ones stand next to Delete. A contributed entry runs through
 * runAction, while the fixed ones call the session actions passed in.
 */
import { useContributions, useSdk } from '@vorn/kernel/react';
import { runAction } from '@vorn/plugin-shell/contracts';
import { type WorkSession, workSessionMenuPoint } from '@vorn/plugin-work-sessions/contracts';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
} from '@vorn/ui';
import type { ComponentProps, Ref } from 'react';
import { SessionMoreButton } from './SessionMoreButton';
import type { SessionActions } from './useSessionActions';

/**
 * Taken from the result of the hook, so it follows the type of the extension point without being
 * declared again.
 */
type MenuContribution = ReturnType<typeof useContributions<typeof workSessionMenuPoint>>[number];

/**
 * Shows a contribution as a plain entry or, if it offers choices, as a submenu of radio items.
 */
function ContributedSessionMenuItem({ item, session }: { item: MenuContribution; session: WorkSession }) {
  const { title, destructive } = item.metadata;
  const sdk = useSdk();
  // The title becomes part of the failure text: 'Move' gives 'Could not move'. A plain entry
  // passes no choice id.
  const run = (choiceId?: string) =>
    runAction(
      sdk,
      `Could not ${title.toLowerCase()}`,
      () => item.implementation?.run(session, choiceId),
      'Nothing changed.',
    );
  // Asked at each render with the current session. No answer gives a plain entry, but an empty
  // list still gives a submenu, with nothing in it.
  const choices = item.implementation?.choices?.(session);
  if (!choices) {
    return (
      <DropdownMenuItem variant={destructive ? 'destructive' : 'default'} onClick={() => void run()}>
        {title}
      </DropdownMenuItem>
    );
  }
  // The first checked choice is the selected one, and null stands for none, which keeps the group
  // controlled. The menu passes the new id on and keeps no selection of its own, so the mark moves
  // only when choices answers differently.
  return (
    <DropdownMenuSub>
      <DropdownMenuSubTrigger>{title}</DropdownMenuSubTrigger>
      <DropdownMenuSubContent>
        <DropdownMenuRadioGroup
          value={choices.find(({ checked }) => checked)?.id ?? null}
          onValueChange={(id: unknown) => void run(String(id))}
        >
          {choices.map((choice) => (
            <DropdownMenuRadioItem key={choice.id} value={choice.id} closeOnClick>
              {choice.title}
            </DropdownMenuRadioItem>
          ))}
        </DropdownMenuRadioGroup>
      </DropdownMenuSubContent>
    </DropdownMenuSub>
  );
}

interface SessionItemMenuProps {
  session: WorkSession;
  actions: SessionActions;
  /**
   * Without it the Rename entry is left out, for places where a name cannot be edited.
   */
  onRename?: (() => void) | undefined;
}

/** What plugins offer for the session. */
function useSessionMenuContributions(session: WorkSession) {
  // A contribution without an implementation is hidden, as it could do nothing. One without
  // appliesTo fits every session.
  const contributed = useContributions(workSessionMenuPoint).filter(
    ({ implementation }) => implementation && (implementation.appliesTo?.(session) ?? true),
  );
  return {
    ordinary: contributed.filter(({ metadata }) => !metadata.destructive),
    destructive: contributed.filter(({ metadata }) => metadata.destructive),
  };
}

/** The entries of a session's menu, for a dropdown as for a context menu. */
export function SessionItemMenu({ session, actions, onRename }: SessionItemMenuProps) {
  const { ordinary, destructive } = useSessionMenuContributions(session);
  // An archived session has no pin entry, and its archive entry turns into Restore, which sends
  // the opposite of the current state.
  const { archived, pinned } = session;
  return (
    <>
      {!archived && <DropdownMenuItem onClick={actions.togglePinned}>{pinned ? 'Unpin' : 'Pin'}</DropdownMenuItem>}
      {onRename && <DropdownMenuItem onClick={onRename}>Rename</DropdownMenuItem>}
      <DropdownMenuItem onClick={() => actions.setArchived(!archived)}>
        {archived ? 'Restore' : 'Archive'}
      </DropdownMenuItem>
      {ordinary.length > 0 && <DropdownMenuSeparator />}
      {ordinary.map((item) => (
        <ContributedSessionMenuItem key={item.key} item={item} session={session} />
      ))}
      <DropdownMenuSeparator />
      {destructive.map((item) => (
        <ContributedSessionMenuItem key={item.key} item={item} session={session} />
      ))}
      <DropdownMenuItem variant="destructive" onClick={actions.askToDelete}>
        Delete
      </DropdownMenuItem>
    </>
  );
}

interface SessionItemMenuButtonProps extends SessionItemMenuProps {
  label?: string;
  side?: ComponentProps<typeof DropdownMenuContent>['side'];
  triggerRef?: Ref<HTMLButtonElement>;
  tabIndex?: number;
  onOpenChange?: (isOpen: boolean) => void;
}

/**
 * Wraps the same entries in a dropdown with its own trigger; whatever is not about the button or
 * its placement goes on to the menu.
 */
export function SessionItemMenuButton({
  label = 'Session actions',
  side = 'right',
  triggerRef,
  tabIndex,
  onOpenChange,
  ...props
}: SessionItemMenuButtonProps) {
  // Optional props are spread only when given, so the components below do not receive them as
  // explicit undefined.
  return (
    <DropdownMenu {...(onOpenChange && { onOpenChange })}>
      <SessionMoreButton {...{ label, tabIndex }} {...(triggerRef && { triggerRef })} />
      <DropdownMenuContent align="end" {...(side && { side })}>
        <SessionItemMenu {...props} />
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
