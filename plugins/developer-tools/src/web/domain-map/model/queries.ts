/*
 * Answers questions about a finished model by filtering its use edges, without changing it.
 */
import type { DomainActivity, DomainMapModel, MirrorNode, UseEdge } from './types';

/** Whom an activity reaches at once, and whom only through this window's mirror of the object. */
export function routeActivity({ uses, mirrors }: DomainMapModel, domainId: string, activity: DomainActivity) {
  const reached = uses.filter(
    (use) => use.domainId === domainId && (activity.kind === 'state' ? use.state : use.events.includes(activity.event)),
  );
  // Where the source is not the object's own id, the edge starts at a mirror, as 'mirror:a/b' does
  // for 'a/b'.
  const relayed = reached.filter(({ source }) => source !== domainId);
  // Stays null if no reached listener is relayed, even when the model has a mirror of the object.
  const mirror: MirrorNode | null =
    relayed.length > 0 ? (mirrors.find((one) => one.domainId === domainId) ?? null) : null;
  return { direct: reached.filter(({ source }) => source === domainId), relayed, mirror };
}

const KIND_NOTES = { 'domain-object': '', contribution: ' (contribution)', plugin: ' (plugin)' } as const;

export const subscriberLabel = ({ targetId, targetKind }: UseEdge): string => targetId + KIND_NOTES[targetKind];

export const listensToText = ({ state, events }: UseEdge): string =>
  [...(state ? ['state'] : []), ...events].join(', ') || 'none';

/**
 * One subscriber can have an edge in each process; the set keeps its label once.
 */
export const domainSubscriberLabels = ({ uses }: DomainMapModel, domainId: string): string[] => [
  ...new Set(uses.filter((use) => use.domainId === domainId).map(subscriberLabel)),
];

/** The part of an id after its owner. */
export const localName = (id: string): string => id.slice(id.indexOf('/') + 1);
