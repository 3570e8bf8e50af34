import type {
  ContextMenuRequest,
  EventSource,
  Guest,
  GuestEvents,
  MenuItem,
  MenuRole,
  ShellWindow,
  Spelling,
} from '@vorn/desktop-shell';
import { webLinkOf, type ZudovuzShell } from './ZudovuzShell';

interface ContextMenuActions {
  openExternal: (url: string) => void;
  copyText: (text: string) => void;
  replaceWord: (text: string) => void;
  learnWord: () => void;
  /** Only in development. */
  inspect?: () => void;
}

const TERMINAL_KEYS: Partial<Record<MenuRole, string>> = { copy: 'Ctrl+Shift+C', paste: 'Ctrl+Shift+V' };

/** The menu for a place of a page: what can be done with the link, the text field or the selection there. */
export function buildContextMenuItems(
  request: ContextMenuRequest,
  actions: ContextMenuActions,
  /** For a misspelled word: what it may have been meant to be. */
  suggestions?: readonly string[],
): MenuItem[] {
  const { linkUrl, selectionText, isEditable, isTerminal } = request;
  const { canUndo, canRedo, canCut, canCopy, canPaste, canSelectAll } = request;
  const webLink = webLinkOf(linkUrl);
  const { inspect } = actions;
  const link: MenuItem[] = [];
  if (webLink) {
    link.push({ type: 'action', label: 'Open Link in Default Browser', run: () => actions.openExternal(webLink) });
  }
  if (linkUrl) link.push({ type: 'action', label: 'Copy Link', run: () => actions.copyText(linkUrl) });
  const groups = [...(suggestions ? spellingGroups(suggestions, actions) : []), link];
  const edit = (role: MenuRole, enabled: boolean): MenuItem => ({
    type: 'role',
    role,
    enabled,
    ...(isTerminal && { accelerator: TERMINAL_KEYS[role] ?? '' }),
  });
  if (isEditable) {
    const [copy, paste] = [edit('copy', canCopy), edit('paste', canPaste)];
    // What a shell has said and been told stays.
    if (isTerminal) groups.push([copy, paste]);
    else groups.push([edit('undo', canUndo), edit('redo', canRedo)], [edit('cut', canCut), copy, paste]);
    groups.push([edit('selectAll', canSelectAll)]);
  } else if (selectionText.trim() !== '') {
    groups.push([edit('copy', true)]);
  }
  if (inspect) groups.push([{ type: 'action', label: 'Inspect Element', run: inspect }]);
  return groups
    .filter((group) => group.length > 0)
    .flatMap((group, index): MenuItem[] => (index === 0 ? group : [{ type: 'separator' }, ...group]));
}

function spellingGroups(suggestions: readonly string[], actions: ContextMenuActions): MenuItem[][] {
  const corrections = suggestions.map((label): MenuItem => ({
    type: 'action',
    label,
    run: () => actions.replaceWord(label),
  }));
  const none: MenuItem = { type: 'action', label: 'No Guesses Found', enabled: false, run: () => {} };
  return [
    corrections.length > 0 ? corrections : [none],
    [{ type: 'action', label: 'Add to Dictionary', run: actions.learnWord }],
  ];
}

interface ContextMenuServices {
  links: ZudovuzShell;
  spelling: Spelling;
  /** Shows the place in the developer tools. Only in development. */
  inspect?: (position: { x: number; y: number }) => void;
}

/** Answers right clicks in a window, or in a guest, with its menu. Answers how to stop. */
export function attachContextMenu(
  target: Pick<ShellWindow | Guest, 'showMenu' | 'replaceWord'> & EventSource<Pick<GuestEvents, 'context-menu'>>,
  { links, spelling, inspect }: ContextMenuServices,
): () => void {
  const show = async (request: ContextMenuRequest) => {
    const { x, y, byKey, word } = request;
    const actions: ContextMenuActions = {
      openExternal: (url) => void links.followLink(url),
      copyText: (text) => void links.copyText(text),
      replaceWord: (text) => void target.replaceWord(text),
      learnWord: () => void spelling.learn(word),
      ...(inspect && { inspect: () => inspect({ x, y }) }),
    };
    const items = buildContextMenuItems(request, actions, word === '' ? undefined : await spelling.suggest(word));
    if (items.length > 0) await target.showMenu(items, { x, y, byKey });
  };
  return target.on('context-menu', (request) => void show(request));
}
