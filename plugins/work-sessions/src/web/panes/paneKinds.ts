import type { ContributionOf, SdkExtensions } from '@vorn/kernel';
import { useContributions, useWhenClauses } from '@vorn/kernel/react';
import { type PaneKindImplementation, paneKindPoint } from '@vorn/plugin-work-sessions/contracts';
import { AppWindow } from 'lucide-react';
import { useMemo } from 'react';
import type { LayoutKindOf } from './sessionPanes';

export type PaneKindContribution = ContributionOf<typeof paneKindPoint>;

/** A kind of pane as the controls offer it. */
export interface PaneKindEntry {
  /** What a pane names as its kind. */
  id: string;
  title: string;
  description: string | undefined;
  keywords: string[];
  Icon: PaneKindImplementation['icon'];
  /** This window can show panes of the kind. */
  addable: boolean;
  /** Why the kind cannot be opened now. */
  unavailableHint: string | undefined;
  /** Has a button of its own in the session's toolbar. */
  pinned: boolean;
  /** Offered as a tab of a group. */
  inTabGroups: boolean;
  /** The command that opens a pane of the kind. */
  openCommand: string | undefined;
}

export interface PaneKindCatalog {
  byKey: ReadonlyMap<string, PaneKindContribution>;
  /** What an open session offers, addable or not. */
  inSession: readonly PaneKindEntry[];
  /** What a new session can begin with. */
  newSession: readonly PaneKindEntry[];
  layoutKindOf: LayoutKindOf;
}

/** How much room panes of a kind need, for code outside of a view. */
export const layoutKindFrom =
  (extensions: Pick<SdkExtensions, 'list'>): LayoutKindOf =>
  (kind) =>
    extensions.list(paneKindPoint).find(({ key }) => key === kind)?.metadata.layoutKind ?? 'tool';

/** Every kind of pane, with what can be opened now. */
export function usePaneKinds(): PaneKindCatalog {
  const listed = useContributions(paneKindPoint);
  const kinds = useMemo(() => listed.toSorted((one, other) => one.metadata.order - other.metadata.order), [listed]);
  // One text for all, so that other context keys change nothing here.
  const availability = useWhenClauses((holds) =>
    kinds.map(({ metadata }) => Number(holds(metadata.availableWhen))).join(''),
  );
  return useMemo(() => {
    const byKey = new Map(kinds.map((kind) => [kind.key, kind]));
    const offeredIn = (place: 'inSession' | 'newSession') =>
      kinds.flatMap((kind, index) => (kind.metadata.launch[place] ? [entryOf(kind, availability[index] === '1')] : []));
    return {
      byKey,
      inSession: offeredIn('inSession'),
      newSession: offeredIn('newSession').filter(({ addable }) => addable),
      layoutKindOf: (kind) => byKey.get(kind)?.metadata.layoutKind ?? 'tool',
    };
  }, [kinds, availability]);
}

function entryOf({ key, metadata, implementation }: PaneKindContribution, isAvailable: boolean): PaneKindEntry {
  const { title, description, keywords, unavailableHint, launch, openCommand } = metadata;
  return {
    id: key,
    title,
    description,
    keywords,
    Icon: implementation?.icon ?? AppWindow,
    addable: implementation !== undefined,
    unavailableHint: isAvailable ? undefined : (unavailableHint ?? `${title} isn't available right now.`),
    pinned: launch.sessionHeader,
    inTabGroups: launch.tabGroup,
    openCommand,
  };
}
