import type { CodeViewDiffItem, FileDiffContentsLoader } from '@pierre/diffs';
import { CodeView, type CodeViewHandle } from '@pierre/diffs/react';
import { PaneMemory } from '@vorn/plugin-work-sessions/contracts';
import { diffMetrics, diffOptions, diffStyle, type DiffTheme } from '@vorn/ui/diffs';
import {
  type Ref,
  type RefObject,
  useCallback,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import type { DiffListItem } from '../stream/DiffTreeBuilder';
import { carryExpansions } from './carryExpansions';
import { DiffFileHeader } from './DiffFileHeader';
import type { ChangesFileActions } from './useFileActions';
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
      // The library has no door for this: it counts opened lines by hunk, also when there are other hunks.
      const { instance, item } = before;
      const opened = instance['pendingExpandedHunks'] ?? instance['hunksRenderer'].getExpandedHunksMap();
      instance['pendingExpandedHunks'] = carryExpansions(item.fileDiff, opened, fileDiff);
    }
  }, [items, view]);
  return null;
}

/** More than fit into the view, before and after its first file. */
const VIEW_FILES = 100;
/** Out of sight, with each frame. */
const FRAME_FILES = 500;
/** As many come while they are being read: they need not wait for a frame. */
const FEW_FILES = 200;

const idsOf = (items: readonly DiffListItem[]): ReadonlySet<string> => new Set(items.map(({ id }) => id));
const NONE = idsOf([]);

/** What is in view comes into the list at once, and thousands of further files in the frames that follow. */
function useFilesInTurn(items: readonly DiffListItem[], name: string) {
  const [listed, setListed] = useState(NONE);
  // The library's list ends with a session that is left, and takes in all files anew when the person comes back.
  useLayoutEffect(() => () => setListed(NONE), []);
  const missing = useMemo(() => items.filter(({ id }) => !listed.has(id)), [items, listed]);
  const isWhole = missing.length === 0;
  if (!isWhole && missing.length === items.length) {
    const place = places.recall(name)?.id;
    const first = items.findIndex(({ id }) => id === place);
    setListed(idsOf(items.slice(Math.max(0, first - VIEW_FILES), Math.max(0, first) + VIEW_FILES)));
  } else if (missing.length <= FEW_FILES && (!isWhole || items.length !== listed.size)) setListed(idsOf(items));
  useEffect(() => {
    if (isWhole) return undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const takeNext = () => {
      const first = items.findIndex(({ id }) => listed.has(id));
      const next = missing.slice(Math.max(0, first - FRAME_FILES), Math.max(0, first) + FRAME_FILES);
      setListed(new Set([...listed, ...idsOf(next)]));
    };
    // What is done within the frame itself would hold back its picture.
    const frame = requestAnimationFrame(() => {
      timer = setTimeout(takeNext);
    });
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
    };
  }, [items, listed, missing, isWhole]);
  const files = useMemo(() => (isWhole ? items : items.filter(({ id }) => listed.has(id))), [items, listed, isWhole]);
  return { files, isWhole, showAll: () => setListed(idsOf(items)) };
}

const pressOnKey = (event: KeyboardEvent) => {
  if (event.key !== 'Enter' && event.key !== ' ') return;
  event.preventDefault();
  if (event.currentTarget instanceof HTMLElement) event.currentTarget.click();
};

/** The library's buttons that show unmodified lines hear only the mouse. */
function openButtonsToKeyboard({ shadowRoot }: HTMLElement): void {
  for (const button of shadowRoot?.querySelectorAll<HTMLElement>('[data-gutter] [data-expand-button]') ?? []) {
    button.tabIndex = 0;
    button.ariaLabel = 'Show unmodified lines';
    button.onkeydown = pressOnKey;
  }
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
  const { files, isWhole, showAll } = useFilesInTurn(items, name);
  const goTo = (id: string) => view.current?.scrollTo({ type: 'item', id, align: 'start' });
  const wanted = useRef<string>(undefined);
  const showItem = (id: string) => {
    if (isWhole) return goTo(id);
    wanted.current = id;
    showAll();
  };
  useLayoutEffect(() => {
    if (!isWhole || wanted.current === undefined) return;
    goTo(wanted.current);
    wanted.current = undefined;
  }, [isWhole]);
  const container = useRef<HTMLDivElement>(null);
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
      onPostRender: openButtonsToKeyboard,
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
