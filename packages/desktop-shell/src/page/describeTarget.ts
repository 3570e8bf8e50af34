import type { ContextMenuRequest } from '../DesktopShell';

interface MenuTarget {
  menu: ContextMenuRequest;
  /** Selects the menu's word. */
  selectWord: () => void;
}

/** What lies under the pointer, for a menu about it. With `findsWord` also the word there, for its spelling. */
export function describeTarget(event: MouseEvent, findsWord: boolean): MenuTarget {
  const path = event.composedPath();
  const [target] = path;
  const link = path.find((node): node is HTMLAnchorElement => node instanceof HTMLAnchorElement && node.href !== '');
  const field = target instanceof HTMLTextAreaElement || target instanceof HTMLInputElement ? target : undefined;
  const isTextField = field !== undefined && (field instanceof HTMLTextAreaElement || field.selectionStart !== null);

  const editorOf = (element: HTMLElement): HTMLElement =>
    element.parentElement?.isContentEditable ? editorOf(element.parentElement) : element;
  const editor = target instanceof HTMLElement && target.isContentEditable ? editorOf(target) : undefined;
  const isEditable = isTextField ? !field.readOnly && !field.disabled : editor !== undefined;
  // An empty paragraph reads as a line break.
  const text = isTextField ? field.value : (editor?.innerText.trim() ?? '');
  const selectionText = isTextField
    ? field.value.slice(field.selectionStart ?? 0, field.selectionEnd ?? 0)
    : String(getSelection() ?? '');
  const can = (command: string) => isEditable && document.queryCommandEnabled(command);
  /** An editor with a history of its own tells what it can take back. */
  const history = path.find(
    (node): node is HTMLElement => node instanceof HTMLElement && node.dataset['editHistory'] !== undefined,
  );
  const canStep = (command: string) => history?.dataset['editHistory']?.includes(command) ?? can(command);

  let selectWord = () => {};
  const findWord = () => {
    const caret = document.caretPositionFromPoint(event.clientX, event.clientY);
    const node = caret?.offsetNode;
    const around = isTextField ? text : node instanceof Text ? node.data : '';
    const offset = caret?.offset ?? -1;
    const isHere = ({ 0: word, index }: RegExpExecArray) => index <= offset && offset <= index + word.length;
    const found = Array.from(around.matchAll(/\p{L}[\p{L}\p{M}]*(?:['’]\p{L}+)*/gu)).find(isHere);
    if (!found) return '';
    const end = found.index + found[0].length;
    selectWord = () => {
      if (isTextField) field.setSelectionRange(found.index, end);
      else if (node) getSelection()?.setBaseAndExtent(node, found.index, node, end);
    };
    return found[0];
  };
  const checksSpelling = isEditable && (field ?? editor)?.spellcheck !== false && field?.type !== 'password';
  const word = findsWord && checksSpelling ? findWord() : '';

  const isTerminal = path.some((node) => node instanceof HTMLElement && node.dataset['terminal'] !== undefined);
  const menu: ContextMenuRequest = {
    x: event.clientX,
    y: event.clientY,
    // No button of the mouse was pressed.
    byKey: event.button === -1,
    word,
    linkUrl: link?.href ?? '',
    selectionText,
    isEditable,
    isTerminal,
    canUndo: canStep('undo'),
    canRedo: canStep('redo'),
    canCut: can('cut'),
    canCopy: document.queryCommandEnabled('copy'),
    canPaste: isEditable,
    // A terminal's field is empty, and stands for all that the terminal shows.
    canSelectAll: isTerminal || text !== '',
  };
  return { menu, selectWord };
}
