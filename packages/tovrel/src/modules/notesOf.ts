import type { Node } from '../core/scene';

/** What kinds of nodes say of themselves that have such a method. */
export function notesOf(nodes: readonly Node[], method: 'explain' | 'summary'): string[] {
  return nodes.flatMap((node) => {
    const note: unknown = Reflect.get(node, method);
    return typeof note === 'function' ? [String(Reflect.apply(note, node, []))] : [];
  });
}
