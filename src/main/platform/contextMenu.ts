import type { ContextMenuRequest, MenuItem, ShellWindow } from '@vorn/desktop-shell';
import { webLinkOf, type ZudovuzShell } from './ZudovuzShell';

interface ContextMenuActions {
  openExternal: (url: string) => void;
  copyText: (text: string) => void;
  /** Only in development. */
  inspect?: () => void;
}

/** The menu for a place of a page: what can be done with the link, the text field or the selection there. */
export function buildContextMenuItems(request: ContextMenuRequest, actions: ContextMenuActions): MenuItem[] {
  const { linkUrl, selectionText, isEditable, canUndo, canRedo, canCut, canCopy, canPaste, canSelectAll } = request;
  const webLink = webLinkOf(linkUrl);
  const { inspect } = actions;
  const link: MenuItem[] = [];
  if (webLink) {
    link.push({ type: 'action', label: 'Open Link in Default Browser', run: () => actions.openExternal(webLink) });
  }
  if (linkUrl) link.push({ type: 'action', label: 'Copy Link', run: () => actions.copyText(linkUrl) });
  const groups = [link];
  if (isEditable) {
    groups.push(
      [
        { type: 'role', role: 'undo', enabled: canUndo },
        { type: 'role', role: 'redo', enabled: canRedo },
      ],
      [
        { type: 'role', role: 'cut', enabled: canCut },
        { type: 'role', role: 'copy', enabled: canCopy },
        { type: 'role', role: 'paste', enabled: canPaste },
      ],
      [{ type: 'role', role: 'selectAll', enabled: canSelectAll }],
    );
  } else if (selectionText.trim() !== '') {
    groups.push([{ type: 'role', role: 'copy', enabled: true }]);
  }
  if (inspect) groups.push([{ type: 'action', label: 'Inspect Element', run: inspect }]);
  return groups
    .filter((group) => group.length > 0)
    .flatMap((group, index): MenuItem[] => (index === 0 ? group : [{ type: 'separator' }, ...group]));
}

/** Answers right clicks in a window with its menu. Answers how to stop. */
export function attachContextMenu(window: ShellWindow, isDevelopment: boolean, shell: ZudovuzShell): () => void {
  return window.on('context-menu', (request) => {
    const items = buildContextMenuItems(request, {
      openExternal: (url) => void shell.openExternal(url),
      copyText: (text) => void shell.copyText(text),
      ...(isDevelopment && { inspect: () => void window.openDeveloperTools({ x: request.x, y: request.y }) }),
    });
    if (items.length > 0) void window.showMenu(items, { x: request.x, y: request.y });
  });
}
