import { FileTree as FileTreeModel, type FileTreeOptions, type GitStatus, type GitStatusEntry } from '@pierre/trees';
import { FileTree as Tree, type FileTreeProps } from '@pierre/trees/react';
import {
  type CSSProperties,
  type KeyboardEvent,
  type MouseEvent,
  type SyntheticEvent,
  useEffect,
  useState,
} from 'react';
import { followsLetters } from '../keyboard/typing';
import { mergeClasses } from '../styling/mergeClasses';
import { ADDED_ICONS, fileIconColors, fileIconSet } from './fileIcons';
import { findTreeScroller } from './holdRows';

/** The tree draws in a shadow root of its own, which classes do not reach. */
const LOOK = {
  '--trees-font-family-override': 'var(--font-sans)',
  '--trees-font-size-override': 'var(--text-sm)',
  '--trees-font-weight-semibold-override': 600,
  '--trees-search-font-weight-override': 400,
  '--trees-fg-override': 'color-mix(in oklab, var(--foreground) 84%, var(--muted-foreground))',
  '--trees-fg-muted-override': 'var(--text-muted)',
  '--trees-bg-override': 'var(--pane-surface)',
  '--trees-bg-muted-override': 'var(--state-hover)',
  '--trees-selected-bg-override': 'var(--state-selected)',
  '--trees-selected-fg-override': 'var(--foreground)',
  '--trees-border-radius-override': '6px',
  '--trees-focus-ring-color-override': 'var(--ring)',
  '--trees-selected-focused-border-color-override': 'var(--ring)',
  '--trees-level-gap-override': '2px',
  '--trees-padding-inline-override': '8px',
  '--trees-item-margin-x-override': '0px',
  '--trees-item-padding-x-override': '6px',
  '--trees-git-modified-color-override': 'var(--info)',
  '--trees-git-renamed-color-override': 'var(--info)',
  '--trees-git-added-color-override': 'var(--success)',
  '--trees-git-untracked-color-override': 'var(--success)',
  '--trees-git-deleted-color-override': 'var(--destructive)',
  '--trees-git-ignored-color-override': 'var(--text-muted)',
  '--truncate-middle-marker-opacity': '100%',
} as CSSProperties;

const RIGHT_TO_LEFT = 'right-to-left';
const RIGHT_TO_LEFT_LETTER = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;
const RIGHT_TO_LEFT_NAME = `[data-type="item"]:has(> [data-item-section="decoration"] > [title="${RIGHT_TO_LEFT}"]) [data-truncate-group-container]`;

const CONFLICT_MARK = '[data-item-git-status="conflicted"] > [data-item-section="git"]';

const RULES = `
  [data-type="item"]:not(:focus-visible)::before { outline-color: transparent !important; }
  [data-item-section="git"] { font-size: var(--text-2xs); }
  [data-item-section="spacing-item"] { border-color: transparent !important; }
  svg[data-icon-name="file-tree-icon-chevron"] { width: 12px; height: 12px; }
  [data-item-git-status="conflicted"] { --trees-item-git-status-color: var(--warning); }
  ${CONFLICT_MARK}::before { content: 'U'; }
  /* The library lays a name's two halves from left to right, which only some scripts stand. */
  ${RIGHT_TO_LEFT_NAME} { display: block; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; unicode-bidi: plaintext; text-align: left; }
  ${RIGHT_TO_LEFT_NAME} * { display: inline; direction: ltr; unicode-bidi: normal; }
  ${RIGHT_TO_LEFT_NAME} :is([data-truncate-content="overflow"], [data-truncate-marker-cell], [data-truncate-fill]) { display: none; }
  /* Git's own sign: the library's would be that of a conflict. */
  [data-item-git-status="untracked"] > [data-item-section="git"] > span { font-size: 0; }
  [data-item-git-status="untracked"] > [data-item-section="git"] > span::after { content: '?'; font-size: var(--text-2xs); }
  ${ADDED_ICONS.map((name) => `[data-icon-name="${name}"] { color: ${fileIconColors.get(name)}; }`).join('\n')}
`;

/** A row is as high as its text needs, and never lower than 24 pixels. */
function rowHeight(): number {
  const size = Number.parseFloat(getComputedStyle(document.documentElement).getPropertyValue('--app-ui-text-size'));
  return Math.max(24, Math.round((size || 13) + 11));
}

/** A tree of paths that are divided by slashes; folders end in one. */
export const createFileTreeModel = (options: FileTreeOptions): FileTreeModel =>
  new FileTreeModel({
    itemHeight: rowHeight(),
    flattenEmptyDirectories: true,
    stickyFolders: false,
    icons: fileIconSet,
    unsafeCSS: RULES,
    // It draws nothing: the rules find the row by it.
    renderRowDecoration: ({ item }) =>
      RIGHT_TO_LEFT_LETTER.test(item.name) ? { text: '', title: RIGHT_TO_LEFT } : null,
    ...options,
  });

/** The options count once, when the tree is made. */
export function useFileTreeModel(options: FileTreeOptions): FileTreeModel {
  // The library's own hook ends the tree when its view is hidden, and what is shown again no longer opens its folders.
  const [model] = useState(() => createFileTreeModel(options));
  return model;
}

export interface FileStatusEntry {
  path: string;
  status: GitStatus | 'conflicted';
}

/** The library knows of no conflicts: it hands their name on to the row, and `RULES` draw them. */
const known = (entries: readonly FileStatusEntry[]) => entries as readonly GitStatusEntry[];

/** Marks these files, and no others. */
export const showFileStatuses = (model: FileTreeModel, entries: readonly FileStatusEntry[]): void =>
  model.setGitStatus(known(entries));

/** Marks these files, too. */
export const addFileStatuses = (model: FileTreeModel, entries: readonly FileStatusEntry[]): void =>
  model.applyGitStatusPatch({ set: known(entries) });

/** The row that had the keyboard last. Only rows in view are drawn, so another one may stand for it. */
function findKeyboardRow(model: FileTreeModel): HTMLElement | null | undefined {
  const tree = model.getFileTreeContainer()?.shadowRoot;
  return (
    tree?.querySelector<HTMLElement>('[role="treeitem"][tabindex="0"]') ?? tree?.querySelector('[role="treeitem"]')
  );
}

/** Brings the keyboard to where it last was in the tree. */
export const focusTree = (model: FileTreeModel, options?: FocusOptions): void => findKeyboardRow(model)?.focus(options);

/**
 * Hands over what brings the keyboard into the tree, as soon as there is a row for it: the tree draws later than the
 * view around it. Answers what takes it back.
 */
export function offerTreeKeyboard(
  model: FileTreeModel,
  keyboardRef: (place: { focus(options?: FocusOptions): void } | null) => void,
): () => void {
  const look = () => {
    if (findKeyboardRow(model)) keyboardRef({ focus: (options) => focusTree(model, options) });
    else frame = requestAnimationFrame(look);
  };
  let frame = requestAnimationFrame(look);
  return () => {
    cancelAnimationFrame(frame);
    keyboardRef(null);
  };
}

/** Scrolls a tree that is shown again to where it was. Answers what remembers that place for the next time. */
export function keepTreePlace(model: FileTreeModel, place: { scrollTop: number }): () => void {
  let isThere = false;
  const look = () => {
    const scroller = findKeyboardRow(model) && findTreeScroller(model);
    // What has no size yet cannot be scrolled.
    if (!scroller?.clientHeight) return void (frame = requestAnimationFrame(look));
    scroller.scrollTop = place.scrollTop;
    isThere = true;
  };
  let frame = requestAnimationFrame(look);
  return () => {
    cancelAnimationFrame(frame);
    const scroller = findTreeScroller(model);
    if (isThere && scroller?.clientHeight) place.scrollTop = scroller.scrollTop;
  };
}

/** The path of the row under a click. */
export function clickedTreePath({ nativeEvent }: SyntheticEvent): string | undefined {
  const row = nativeEvent
    .composedPath()
    .find((target): target is HTMLElement => target instanceof HTMLElement && target.dataset.itemPath !== undefined);
  return row?.dataset.itemPath;
}

/** The library says what each sign means, but for conflicts. */
function explainConflict({ nativeEvent }: MouseEvent): void {
  const [mark] = nativeEvent.composedPath();
  if (mark instanceof HTMLElement && mark.matches(CONFLICT_MARK)) mark.title = 'Git status: in conflict';
}

/** The tree may have got the keyboard while somebody writes. What ends a word there presses no row. */
function leaveWord(event: KeyboardEvent): void {
  const isOnRow = event.nativeEvent.composedPath()[0] instanceof HTMLButtonElement;
  if (isOnRow && /^( |Enter)$/.test(event.key) && followsLetters()) event.preventDefault();
}

/** Who opens a folder with a double click, as elsewhere, finds it open: its second click would close it again. */
function keepFolder(click: MouseEvent): void {
  if (click.detail > 1 && clickedTreePath(click)?.endsWith('/')) click.stopPropagation();
}

/** Who renames a file writes over its name, and its ending stays. */
function selectStem(event: SyntheticEvent): void {
  const [field] = event.nativeEvent.composedPath();
  if (!(field instanceof HTMLInputElement) || clickedTreePath(event)?.endsWith('/')) return;
  const end = field.value.lastIndexOf('.');
  // The library selects all of it right after this.
  if (end > 0) queueMicrotask(() => field.setSelectionRange(0, end));
}

export function FileTree({ className, style, ...props }: FileTreeProps) {
  const { model, 'aria-label': name = null } = props;
  useEffect(() => {
    // The library names only the element around the tree, which assistive technology passes over.
    const look = () => {
      const tree = model.getFileTreeContainer()?.shadowRoot?.querySelector('[role="tree"]');
      if (tree) tree.ariaLabel = name;
      else frame = requestAnimationFrame(look);
    };
    let frame = requestAnimationFrame(look);
    return () => cancelAnimationFrame(frame);
  }, [model, name]);
  return (
    <Tree
      data-slot="file-tree"
      onMouseOver={explainConflict}
      onKeyDownCapture={leaveWord}
      onClickCapture={keepFolder}
      onFocus={selectStem}
      {...props}
      className={mergeClasses('min-h-0 flex-1', className)}
      style={{ ...LOOK, ...style }}
    />
  );
}
