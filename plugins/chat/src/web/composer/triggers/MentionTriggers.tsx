/*
 * Renders one trigger popover for each mention source, opened by the character in that source's
 * metadata. A popover holds a MentionSearch for the composer's current place and reads it as an
 * external store: the snapshot gives the adapter and the loading flag, and closing the popover
 * calls forget. The formatter from the composer's directives goes to the popover's Directive part,
 * so choosing an item writes a mention.
 */
import { ComposerPrimitive } from '@assistant-ui/react';
import { AtSign } from 'lucide-react';
import { useMemo, useSyncExternalStore } from 'react';
import { useComposerPlace } from '../../common/composerContext';
import type { MentionSource } from '../mentions/resolveMentionsInParts';
import { useComposerDirectives } from './ComposerDirectives';
import { ComposerTriggerPopover } from './ComposerTriggerPopover';
import { MentionSearch } from './MentionSearch';

function MentionTrigger({ source, canTurn }: { source: MentionSource; canTurn: boolean }) {
  const { formatter } = useComposerDirectives();
  const { workSessionId, directory, workspaceId, workspaceFolders } = useComposerPlace();
  // The paths are joined into one string so that a new array with the same folders does not count
  // as a new place and drop the search.
  const placeKey = [workSessionId, directory, ...workspaceFolders.map(({ path }) => path)].join('\n');
  const search = useMemo(
    () => new MentionSearch(source, { workSessionId, directory, workspaceId, workspaceFolders }),
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- What was found holds for as long as the place is the same.
    [source, placeKey],
  );
  // Both methods are handed over detached, as forget is below, so they must work without being
  // called on the search.
  const { adapter, isLoading } = useSyncExternalStore(search.subscribe, search.getSnapshot);
  const { trigger, title } = source.metadata;
  const things = title.toLocaleLowerCase();
  const SourceIcon = source.implementation?.icon ?? AtSign;
  return (
    <ComposerTriggerPopover
      char={trigger}
      label={title}
      adapter={adapter}
      isLoading={isLoading}
      iconOf={({ id }) => search.icons.get(id) ?? SourceIcon}
      emptyLabel={`No matching ${things}`}
      loadingLabel={`Loading ${things}…`}
      canTurn={canTurn}
      onClose={search.forget}
    >
      <ComposerPrimitive.TriggerPopover.Directive formatter={formatter} />
    </ComposerTriggerPopover>
  );
}

/** A popover for each source of mentions, behind its own character. */
export const MentionTriggers = ({ canTurn = false }: { canTurn?: boolean }) =>
  useComposerDirectives().sources.map((source) => (
    <MentionTrigger key={source.key} source={source} canTurn={canTurn} />
  ));
