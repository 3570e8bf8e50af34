import { PaneMemory } from '@vorn/plugin-work-sessions/contracts';
import { keepTreePlace } from '@vorn/ui/trees';
import { useCallback, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { ExplorerTree, type ExplorerTreeLook } from './ExplorerTree';
import type { createFileTreeActions } from './fileTreeActions';
import { withoutSlash } from './treePaths';

const trees = new PaneMemory<ExplorerTree>(10);
const looks = new PaneMemory<ExplorerTreeLook>(100, 'trees');

function recallTree(place: string): ExplorerTree {
  const [tree, look] = [trees.recall(place), looks.recall(place)];
  // Another window may have shown it since.
  return tree && (!look || look.id === tree.id) ? tree : new ExplorerTree(look);
}

interface TreeHandlers {
  open: (path: string) => void;
  actions: Pick<ReturnType<typeof createFileTreeActions>, 'rename' | 'reportRenameError'>;
}

/** The tree as the place has left it. What the person selects opens, and what they rename there moves on the disk. */
export function useExplorerTree(place: string, { open, actions }: TreeHandlers) {
  const [tree] = useState(() => recallTree(place));
  const { model } = tree;
  /** The tree tells of every change of its selection, also of those that a rename makes. */
  const isOwnChange = useRef(false);
  const endOwnChange = useCallback(() => void (isOwnChange.current = false), []);
  const changeSelection = useCallback(
    (change: () => void) => {
      isOwnChange.current = true;
      change();
      setTimeout(endOwnChange);
    },
    [endOwnChange],
  );
  const onSelection = useEffectEvent((paths: readonly string[]) => {
    const last = paths.at(-1);
    if (!isOwnChange.current && last && !last.endsWith('/')) open(last);
  });
  const onRename = useEffectEvent(async (from: string, to: string) => {
    changeSelection(() => {});
    const isRenamed = await actions.rename(withoutSlash(from), withoutSlash(to).split('/').at(-1) ?? '');
    // The tree has moved the entry already: what it shows differs from the list until the disk is read again.
    if (!isRenamed) changeSelection(() => model.move(to, from));
    else tree.noteMove(from, to);
  });
  const onRenameError = useEffectEvent((message: string) => actions.reportRenameError(message));
  useEffect(() => {
    trees.keep(place, tree);
    tree.listen({
      onSelection: (paths) => onSelection(paths),
      onRename: (from, to) => void onRename(from, to),
      onRenameError: (message) => onRenameError(message),
    });
  }, [place, tree]);
  useLayoutEffect(() => {
    const keepPlace = keepTreePlace(model, tree);
    return () => {
      keepPlace();
      looks.keep(place, tree.look());
    };
  }, [place, model, tree]);
  return {
    tree,
    /** For changes that open nothing. */
    changeSelection,
    /** Whoever selects something next means to open it. On a busy machine their click comes before any timer. */
    endOwnChange,
  };
}
