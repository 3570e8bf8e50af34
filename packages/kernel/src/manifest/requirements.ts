/*
 * Turns what plugins require into edges between owners, sorts the plugins so that owners come
 * before those that name them, and passes failure on along the required edges. A plugin that
 * cannot be resolved stays in the result, with its reasons. The marking relies on the finished
 * order, so sorting must come first.
 */
import { KERNEL_OWNER } from '../ids';
import type { AcceptedPlugin, DefinitionTables, DiscoveredPlugin, ReportIssue } from './types';

interface Node<Entry> {
  plugin: AcceptedPlugin<Entry>;
  id: string;
  /**
   * Collects missing items, cycles and unresolved owners; a list that is still empty at the end
   * means resolved.
   */
  reasons: string[];
  /** The owners that must come first, whether they are required or optional. */
  after: Set<string>;
  /**
   * A subset of `after`: these owners pass on their failure, the others count for the order alone.
   */
  required: Set<string>;
}

/** Orders the plugins by what they require, and marks those whose requirements cannot be met. */
export function resolveRequires<Entry>(
  accepted: readonly AcceptedPlugin<Entry>[],
  tables: DefinitionTables,
  report: ReportIssue,
): DiscoveredPlugin<Entry>[] {
  const nodes = accepted.map((plugin) => nodeOf(plugin, tables));
  const { ordered, cyclic } = orderNodes(nodes);
  for (const { id, reasons } of cyclic) {
    report(id, 'requires-cycle', `"${id}" is part of a requires cycle.`);
    reasons.push('Part of a requires cycle.');
  }
  const unresolved = new Set<string>();
  return [...ordered, ...cyclic].map(({ plugin, id, reasons, required }) => {
    // Owners come first in this order, so an unresolved one reaches all that need it, however long the chain.
    const missing = Array.from(required).find((owner) => unresolved.has(owner));
    // A plugin that has a reason of its own gets no inherited one on top.
    if (reasons.length === 0 && missing !== undefined) {
      reasons.push(`Requires items from "${missing}", which is unresolved.`);
    }
    if (reasons.length > 0) unresolved.add(id);
    return { ...plugin, status: reasons.length > 0 ? 'unresolved' : 'resolved', unresolvedReasons: reasons };
  });
}

function nodeOf<Entry>(
  plugin: AcceptedPlugin<Entry>,
  { extensionPoints, domainObjects }: DefinitionTables,
): Node<Entry> {
  const { id, requires = {} } = plugin.manifest;
  const node: Node<Entry> = { plugin, id, reasons: [], after: new Set(), required: new Set() };
  for (const [item, need] of Object.entries(requires)) {
    const owner = (extensionPoints.get(item) ?? domainObjects.get(item))?.owner;
    // An unknown optional item leaves no trace, neither a reason nor an edge.
    if (owner === undefined) {
      if (need === 'required') node.reasons.push(`Requires "${item}", which is not available.`);
    } else if (owner !== KERNEL_OWNER && owner !== id) {
      node.after.add(owner);
      if (need === 'required') node.required.add(owner);
    }
  }
  return node;
}

function orderNodes<Entry>(nodes: readonly Node<Entry>[]): { ordered: Node<Entry>[]; cyclic: Node<Entry>[] } {
  const ordered: Node<Entry>[] = [];
  const placed = new Set<string>();
  const waiting = [...nodes];
  for (;;) {
    // The search restarts at the front in each round, so of several ready plugins the one
    // registered first is taken. Optional owners count too, so a cycle of optional requirements
    // also ends up in `cyclic`.
    const next = waiting.findIndex(({ after }) => Array.from(after).every((owner) => placed.has(owner)));
    if (next < 0) return { ordered, cyclic: waiting };
    for (const node of waiting.splice(next, 1)) {
      ordered.push(node);
      placed.add(node.id);
    }
  }
}
