/*
 * Turns a model's capability flags into labelled icons; the order of `capabilityOptions`, not of
 * the flags, decides the order shown.
 */
import { Eye, type LucideIcon, MessageSquare, Waypoints, Wrench } from 'lucide-react';
import type { CatalogModel } from '../../contracts';

type Capability = keyof CatalogModel['capabilities'];

const capabilityOptions: readonly { id: Capability; label: string; icon: LucideIcon }[] = [
  { id: 'chat', label: 'Chat', icon: MessageSquare },
  { id: 'toolCalling', label: 'Tool calling', icon: Wrench },
  { id: 'vision', label: 'Vision', icon: Eye },
  { id: 'embedding', label: 'Embedding', icon: Waypoints },
];

/**
 * Returns an empty array when no flag is set, which the caller must show itself.
 */
export const capabilitiesOf = ({ capabilities }: Pick<CatalogModel, 'capabilities'>) =>
  capabilityOptions.filter(({ id }) => capabilities[id]);
