/*
 * Provides everything a composer needs to name commands and mentions. ComposerDirectives gathers
 * the chat commands and the contributed mention sources, derives a formatter, a placeholder and an
 * icon lookup from them, and shares these through a context. A second context carries the
 * OpenTriggers object, in which popovers report whether they are open. DirectiveChip reads the
 * first context to draw one command or mention, so it has to stand inside the provider.
 */
import { ComposerPrimitive, useAui } from '@assistant-ui/react';
import { useContributions } from '@vorn/kernel/react';
import { composerMentionPoint } from '@vorn/plugin-chat/contracts';
import { mergeClasses } from '@vorn/ui';
import { createContext, createElement, type ReactNode, useContext, useMemo, useState } from 'react';
import type { SlashCommandItem } from '../commands/commandList';
import { useChatCommands } from '../commands/useChatCommands';
import { useOptionalComposerPlace } from '../../common/composerContext';
import { mentionPlaceholder } from '../mentions/mentionPlaceholder';
import { mentionSourceKey } from '../mentions/mentionTokens';
import type { MentionSource } from '../mentions/resolveMentionsInParts';
import { createComposerFormatter, type DirectiveFormatter, directiveCategoryIcons, type Icon } from './directives';
import { OpenTriggers, OpenTriggersContext } from './openTriggers';

interface Directives {
  commands: readonly SlashCommandItem[];
  isServerPending: boolean;
  sources: readonly MentionSource[];
  formatter: DirectiveFormatter;
  placeholder: string;
  /**
   * Has an answer for any type, also for one that no present source knows.
   */
  iconOf: (type: string, id: string) => Icon;
}

const DirectivesContext = createContext<Directives | undefined>(undefined);

export function useComposerDirectives(): Directives {
  const directives = useContext(DirectivesContext);
  // There is no useful default without commands and sources, so a misplaced component fails at
  // once instead of drawing an empty composer.
  if (!directives) throw new Error('A composer stands inside ComposerDirectives.');
  return directives;
}

interface ComposerDirectivesProps {
  /** A message that is edited is a prompt in any case, so it offers no commands of the program. */
  promptCommandsOnly?: boolean;
  children: ReactNode;
}

/** What can be named in the composer inside: commands after a slash, and what the mention sources offer. */
export function ComposerDirectives({ promptCommandsOnly = false, children }: ComposerDirectivesProps) {
  const aui = useAui();
  // Outside a composer place there is no directory, and the commands are asked for with null.
  const { commands: all, isServerPending } = useChatCommands(useOptionalComposerPlace()?.directory ?? null);
  const sources = useContributions(composerMentionPoint);
  // Made once for the life of this component. The popovers and the input must share one object,
  // and a new one on a later render would lose what is reported as open.
  const [triggers] = useState(() => new OpenTriggers());
  // A command with a clientKey is one of the program's own and is dropped for an edited message.
  // Otherwise the list is passed on as it is, so its identity, on which the formatter depends,
  // does not change here.
  const commands = useMemo(
    () => (promptCommandsOnly ? all.filter(({ clientKey }) => clientKey === undefined) : all),
    [promptCommandsOnly, all],
  );
  // The same for as long as commands and sources are: with another one the editor compares its whole text.
  const formatter = useMemo(
    () => createComposerFormatter(commands, sources, () => aui.composer().getState().text),
    [commands, sources, aui],
  );
  // Kept as one object, because a new context value draws again whatever uses these directives,
  // each chip in the text included.
  const directives = useMemo(() => {
    const icons = new Map<string, Icon>(Object.entries(directiveCategoryIcons));
    // Keyed the way mention items carry their type, so the type of a chip leads straight to its
    // source.
    const mentioned = new Map(sources.map(({ key, implementation }) => [mentionSourceKey(key), implementation]));
    // From the most particular to the most general: the source's icon for this very id, the
    // source's own icon, the icon of the category, and last that of a command. A mention whose
    // source is no longer contributed falls through to the last two.
    const iconOf = (type: string, id: string) =>
      mentioned.get(type)?.iconOf?.(id) ??
      mentioned.get(type)?.icon ??
      icons.get(type) ??
      directiveCategoryIcons.command;
    return { commands, isServerPending, sources, formatter, placeholder: mentionPlaceholder(sources), iconOf };
  }, [commands, isServerPending, sources, formatter]);
  return (
    <DirectivesContext value={directives}>
      <OpenTriggersContext value={triggers}>
        <ComposerPrimitive.TriggerPopoverRoot>{children}</ComposerPrimitive.TriggerPopoverRoot>
      </OpenTriggersContext>
    </DirectivesContext>
  );
}

interface DirectiveChipProps {
  directiveId: string;
  directiveType: string;
  label: string;
}

/** A command or a mention among the words. */
export function DirectiveChip({ directiveId, directiveType, label }: DirectiveChipProps) {
  // The icon is looked up while drawing and not stored with the chip, so it follows the sources
  // when they change.
  const { iconOf } = useComposerDirectives();
  return (
    <span
      data-slot="directive-text-chip"
      data-directive-type={directiveType}
      data-directive-id={directiveId}
      aria-label={`${directiveType}: ${label}`}
      className={mergeClasses(
        'inline-flex max-w-full items-baseline gap-1 rounded-[5px] bg-state-selected px-1.25 align-baseline leading-[1.4]',
        // Stands for the blank that is written with a mention.
        directiveType.startsWith('m_') && 'mr-[0.25em]',
      )}
    >
      {createElement(iconOf(directiveType, directiveId), {
        className: 'size-3 shrink-0 self-center text-muted-foreground',
      })}
      <span className="truncate">{label}</span>
    </span>
  );
}
