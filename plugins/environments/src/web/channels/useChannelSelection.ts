import { useState } from 'react';
import { orderChannels } from './channels';

const none: readonly string[] = [];

/** Which channels a search and a change use. Until the person changes something, all that there are. */
export function useChannelSelection(configured: readonly string[] = none, linkChannels: readonly string[] = none) {
  const available = [...new Set([...linkChannels, ...orderChannels(configured)])];
  const [chosen, setChosen] = useState<readonly string[]>();
  const selected = chosen ?? available;
  const hasAll = available.every((channel) => selected.includes(channel));

  function summary(): string {
    if (hasAll) return 'All channels';
    if (selected.length === 0) return 'No channels';
    return `${selected.length} ${selected.length === 1 ? 'channel' : 'channels'}`;
  }

  return {
    available,
    linkChannels,
    selected,
    /** For a request: without any channel it takes those that conda is set to. */
    channelsArg: selected.length > 0 ? [...selected] : undefined,
    summary: summary(),
    customized: !hasAll,
    toggle: (channel: string) =>
      setChosen(available.filter((other) => (other === channel) !== selected.includes(other))),
  };
}

export type ChannelSelection = ReturnType<typeof useChannelSelection>;
