import type { CodeViewDiffItem, CodeViewItem, FileDiffContentsLoader, FileDiffMetadata } from '@pierre/diffs';
import { CodeView, type CodeViewHandle } from '@pierre/diffs/react';
import { PaneMemory } from '@vorn/plugin-work-sessions/contracts';
import { diffMetrics, diffOptions, diffStyle, type DiffTheme, tabWidthOf } from '@vorn/ui/diffs';
import { insidesOfDiff } from '@vorn/ui/diffs/insides';
import { type Ref, type RefObject, useCallback, useImperativeHandle, useLayoutEffect, useMemo, useRef } from 'react';
import { flushSync } from 'react-dom';
import type { DiffListItem } from '../stream/DiffTreeBuilder';
import { reachesEnd } from '../stream/reachesEnd';
import { carryExpansions } from './carryExpansions';
import { DiffFileHeader } from './DiffFileHeader';
import { type PrepareFiles, preparesFiles } from './prepareFiles';
import type { ChangesFileActions } from './useFileActions';
import { useFilesInTurn } from './useFilesInTurn';
import { useLongSelection } from './useLongSelection';
import type { DiffOptions } from './viewSettings';

export interface DiffListHandle {
  /** Brings a file's head to the top. */
  showItem(id: string): void;
  /** Takes the keyboard. */
  focus(): void;
}

interface DiffListProps extends DiffTheme {
  ref: Ref<DiffListHandle>;
  items: readonly DiffListItem[];
  look: DiffOptions;
  loadFiles: FileDiffContentsLoader;
  actions: ChangesFileActions;
  onToggle: (id: string) => void;
  containerRef: (element: HTMLDivElement | null) => void;
  /** Names the list, also for its next view. */
  name: string;
}

type View = CodeViewHandle<undefined, undefined>;

interface RenderedFile {
  item: CodeViewItem<undefined>;
}

type Place = Parameters<NonNullable<ReturnType<View['getInstance']>>['scrollToAnchor']>[0];

/** Where the person was in the lists. */
const places = new PaneMemory<Place | undefined>(20, 'diffs');

/** Stands before the list, and so hears of new diffs first, while the list still knows what it shows of the old ones. */
function ExpansionKeeper({ items, view }: { items: readonly DiffListItem[]; view: RefObject<View | null> }) {
  useLayoutEffect(() => {
    const shown = view.current?.getInstance()?.idToItem;
    for (const { id, fileDiff } of items) {
      const before = shown?.get(id);
      if (before?.type !== 'diff' || before.item.fileDiff === fileDiff || fileDiff.isPartial) continue;
      // The library counts opened lines by hunk, also when there are other hunks.
      const diff = insidesOfDiff(before);
      const opened = diff.pendingExpandedHunks ?? diff.hunksRenderer.getExpandedHunksMap();
      diff.pendingExpandedHunks = carryExpansions(before.item.fileDiff, opened, fileDiff);
    }
  }, [items, view]);
  return null;
}

const pressOnKey = (event: KeyboardEvent) => {
  if (event.key !== 'Enter' && event.key !== ' ') return;
  event.preventDefault();
  if (event.currentTarget instanceof HTMLElement) event.currentTarget.click();
};

/** The library's buttons that show unmodified lines hear only the mouse. */
function openButtonsToKeyboard(rows: ParentNode): void {
  for (const button of rows.querySelectorAll<HTMLElement>('[data-gutter] [data-expand-button]')) {
    button.tabIndex = 0;
    button.ariaLabel = 'Show unmodified lines';
    button.onkeydown = pressOnKey;
  }
}

/** Below a patch the library offers more lines, also where the file ends. */
function hideLinesBeyondEnd(rows: ParentNode, fileDiff: FileDiffMetadata): void {
  const visibility = fileDiff.isPartial && reachesEnd(fileDiff) ? 'hidden' : '';
  for (const separator of rows.querySelectorAll<HTMLElement>('[data-separator-last]'))
    separator.style.visibility = visibility;
}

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
  name,
}: DiffListProps) {
  const view = useRef<View>(null);
  const prepare = useRef<PrepareFiles>(null);
  useLayoutEffect(() => {
    const instance = view.current?.getInstance();
    if (instance) prepare.current = preparesFiles(instance);
  }, []);
  const { files, listAround } = useFilesInTurn(items, places.recall(name)?.id, prepare);
  const goTo = (id: string) => view.current?.scrollTo({ type: 'item', id, align: 'start' });
  const wanted = useRef<string>(undefined);
  const showItem = (id: string) => {
    if (view.current?.getItem(id)) return goTo(id);
    wanted.current = id;
    listAround(id);
  };
  useLayoutEffect(() => {
    if (wanted.current !== undefined) goTo(wanted.current);
    wanted.current = undefined;
  }, [files]);
  const container = useRef<HTMLDivElement>(null);
  useLongSelection(view, container);
  useImperativeHandle(ref, () => ({ showItem, focus: () => container.current?.focus() }));

  const setContainer = useCallback(
    (element: HTMLDivElement | null) => {
      element?.setAttribute('role', 'region');
      element?.setAttribute('aria-label', 'Changed lines');
      container.current = element;
      containerRef(element);
    },
    [containerRef],
  );

  // What comes back to the screen is drawn anew.
  useLayoutEffect(() => {
    const instance = view.current?.getInstance();
    const place = places.recall(name);
    let frame = 0;
    // The tab around the list can come to the front a moment later, and go a moment earlier.
    const goBack = () => {
      if (!instance?.getHeight()) frame = requestAnimationFrame(goBack);
      else if (place) instance.scrollToAnchor(place);
    };
    goBack();
    return () => {
      cancelAnimationFrame(frame);
      if (instance?.getHeight()) places.keep(name, instance.getScrollAnchor(instance.getScrollTop()));
    };
  }, [name]);

  const options = useMemo(
    () => ({
      ...diffOptions({ codeTheme, mode }),
      diffStyle: look.diffStyle,
      diffIndicators: look.diffIndicators,
      disableBackground: !look.showBackgrounds,
      disableLineNumbers: !look.showLineNumbers,
      overflow: look.wrapLines ? ('wrap' as const) : ('scroll' as const),
      loadDiffFiles: loadFiles,
      onPostRender({ shadowRoot, style }: HTMLElement, _instance: unknown, _phase: unknown, { item }: RenderedFile) {
        if (!shadowRoot || item.type !== 'diff') return;
        style.setProperty('--diffs-tab-size', `${tabWidthOf(item.fileDiff)}`);
        openButtonsToKeyboard(shadowRoot);
        hideLinesBeyondEnd(shadowRoot, item.fileDiff);
      },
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
    <>
      <ExpansionKeeper items={files} view={view} />
      <CodeView
        ref={view}
        items={files as readonly CodeViewDiffItem[]}
        options={options}
        style={diffStyle}
        className="h-full overflow-y-auto outline-hidden"
        containerRef={setContainer}
        renderCustomHeader={(item) => (
          <DiffFileHeader item={item as DiffListItem} actions={actions} onToggle={() => toggle(item.id)} />
        )}
      />
    </>
  );
}
