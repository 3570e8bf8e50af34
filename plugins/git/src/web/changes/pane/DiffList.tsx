import type { CodeViewDiffItem, FileDiffContentsLoader } from '@pierre/diffs';
import { CodeView, type CodeViewHandle } from '@pierre/diffs/react';
import { diffMetrics, diffOptions, diffStyle, type DiffTheme } from '@vorn/ui/diffs';
import { type Ref, useImperativeHandle, useLayoutEffect, useMemo, useRef } from 'react';
import { flushSync } from 'react-dom';
import type { DiffListItem } from '../stream/DiffTreeBuilder';
import { DiffFileHeader } from './DiffFileHeader';
import type { ChangesFileActions } from './useFileActions';
import type { DiffOptions } from './viewSettings';

export interface DiffListHandle {
  /** Brings a file's head to the top. */
  showItem(id: string): void;
}

interface DiffListProps extends DiffTheme {
  ref: Ref<DiffListHandle>;
  items: readonly DiffListItem[];
  look: DiffOptions;
  loadFiles: FileDiffContentsLoader;
  actions: ChangesFileActions;
  onToggle: (id: string) => void;
  containerRef: (element: HTMLDivElement | null) => void;
}

type View = CodeViewHandle<undefined, undefined>;
type Place = Parameters<NonNullable<ReturnType<View['getInstance']>>['scrollToAnchor']>[0];

/** The changed lines of all files, one below the other. Only what is in view is drawn. */
export function DiffList({
  ref,
  items,
  look,
  codeTheme,
  mode,
  loadFiles,
  actions,
  onToggle,
  containerRef,
}: DiffListProps) {
  const view = useRef<View>(null);
  const showItem = (id: string) => view.current?.scrollTo({ type: 'item', id, align: 'start' });
  useImperativeHandle(ref, () => ({ showItem }));

  // A session that comes back to the screen draws its diffs anew.
  const place = useRef<Place>(undefined);
  useLayoutEffect(() => {
    const instance = view.current?.getInstance();
    if (place.current) instance?.scrollToAnchor(place.current);
    return () => void (place.current = instance?.getScrollAnchor(instance.getScrollTop()));
  }, []);

  const options = useMemo(
    () => ({
      ...diffOptions({ codeTheme, mode }),
      diffStyle: look.diffStyle,
      diffIndicators: look.diffIndicators,
      disableBackground: !look.showBackgrounds,
      disableLineNumbers: !look.showLineNumbers,
      overflow: look.wrapLines ? ('wrap' as const) : ('scroll' as const),
      loadDiffFiles: loadFiles,
      stickyHeaders: true,
      itemMetrics: diffMetrics,
      layout: { paddingTop: 0, gap: 0, paddingBottom: 8 },
      searchOptions: { disableShortcuts: true },
    }),
    [codeTheme, mode, look, loadFiles],
  );

  const toggle = (id: string) => {
    const instance = view.current?.getInstance();
    const isCut = instance && (instance.getTopForItem(id) ?? 0) < instance.getScrollTop();
    flushSync(() => onToggle(id));
    // Who closes a file while reading in it stays at its head.
    if (isCut) showItem(id);
  };
  return (
    <CodeView
      ref={view}
      items={items as readonly CodeViewDiffItem[]}
      options={options}
      style={diffStyle}
      className="h-full overflow-y-auto outline-hidden"
      containerRef={containerRef}
      renderCustomHeader={(item) => (
        <DiffFileHeader item={item as DiffListItem} actions={actions} onToggle={() => toggle(item.id)} />
      )}
    />
  );
}
