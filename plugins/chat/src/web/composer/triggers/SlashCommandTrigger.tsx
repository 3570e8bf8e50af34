/*
 * Offers slash commands in a popover while the composer's text is a slash word. Commands from the
 * shared directives become an adapter with categories, the items of a category and a search. The
 * adapter is withheld once the text is something else. Choosing a command runs it here when it has
 * a client key.
 */
import { ComposerPrimitive, useAuiState } from '@assistant-ui/react';
import { useEffect, useMemo } from 'react';
import { groupSlashCommands, searchSlashCommands, type SlashCommandItem } from '../commands/commandList';
import { isSlashWord } from '../../runtime/queue/slashCommands';
import { useAskAgain } from '../commands/useChatCommands';
import { useRunClientSlashCommand } from '../commands/useRunCommand';
import { useComposerDirectives } from './ComposerDirectives';
import type { TriggerAdapter, TriggerItem } from '../../runtime/thread/kit';
import { ComposerTriggerPopover } from './ComposerTriggerPopover';
import { directiveCategoryIcons } from './directives';

/**
 * The category travels as the item's type, from which iconOf later finds the icon.
 */
const toItem = ({ id, label, description, category }: SlashCommandItem): TriggerItem => ({
  id,
  type: category,
  label,
  ...(description && { description }),
});

/**
 * Groups are worked out once for each list of commands, while a search goes over the whole list
 * again.
 */
function adapterOf(commands: readonly SlashCommandItem[]): TriggerAdapter {
  const groups = groupSlashCommands(commands);
  return {
    // With fewer than two groups there is nothing to choose between, so no categories are given.
    categories: () => (groups.length < 2 ? [] : groups.map(({ id, label }) => ({ id, label }))),
    categoryItems: (wanted) => groups.find(({ id }) => id === wanted)?.items.map(toItem) ?? [],
    search: (query) => searchSlashCommands(query, commands).map(toItem),
  };
}

const iconOf = ({ type }: TriggerItem) =>
  directiveCategoryIcons[type as SlashCommandItem['category']] ?? directiveCategoryIcons.command;

/** The commands, while the text is a slash and the beginning of a name. */
export function SlashCommandTrigger({ canTurn = false }: { canTurn?: boolean }) {
  const { commands, isServerPending, formatter } = useComposerDirectives();
  const isOffered = useAuiState(({ composer }) => isSlashWord(composer.text));
  const askAgain = useAskAgain();
  // This asks when the text becomes a slash word, not again for each further letter, provided
  // askAgain keeps its identity.
  useEffect(() => {
    if (isOffered) askAgain();
  }, [isOffered, askAgain]);
  const adapter = useMemo(() => adapterOf(commands), [commands]);
  const runClientCommand = useRunClientSlashCommand();
  const execute = ({ id }: { id: string }) => {
    // A command without a client key does nothing here; its words stay in the text for whoever
    // receives the message.
    const key = commands.find((command) => command.id === id)?.clientKey;
    if (key !== undefined) runClientCommand(key);
  };
  return (
    <ComposerTriggerPopover
      char="/"
      label="Commands"
      adapter={isOffered ? adapter : undefined}
      isLoading={isServerPending}
      categoryIcons={directiveCategoryIcons}
      iconOf={iconOf}
      emptyLabel="No matching commands"
      loadingLabel="Loading…"
      canTurn={canTurn}
    >
      <ComposerPrimitive.TriggerPopover.Action formatter={formatter} onExecute={execute} />
    </ComposerTriggerPopover>
  );
}
