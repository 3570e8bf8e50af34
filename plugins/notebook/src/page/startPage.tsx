// The page inside a Notebook pane. The pane hands it a port, over which it speaks with the main process.
import { pressedKey } from '@vorn/kernel/keys';
import { findLinkedPlace, isTyped, paceEndlessAnimations } from '@vorn/ui';
import { copyKey, keepKeysInOrder } from '@vorn/ui/frame-keys';
import { createRoot } from 'react-dom/client';
import {
  NOTEBOOK_EDITABLE_MESSAGE,
  NOTEBOOK_FRAME_PROTOCOL_VERSION,
  NOTEBOOK_PAGE_PARAMETERS,
  NOTEBOOK_PASTE_MESSAGE,
  NOTEBOOK_PROBLEM_MESSAGE,
  NOTEBOOK_TYPE_MESSAGE,
  NotebookConnectMessage,
  type NotebookReadyMessage,
  type NotebookTypeMessage,
  RAIL_CAPABILITY,
} from '../contracts/frameHandshake';
import { NOTEBOOK_THEME_MESSAGE, NOTEBOOK_THEME_READY_MESSAGE } from '../contracts/theme';
import type { NotebookEditor } from './cells/NotebookEditor';
import { NotebookPage } from './NotebookPage';
import { PageSession } from './session/PageSession';
import { applyNotebookTheme } from './theme';
import { focusSelectedCell, typeKey } from './earlyKeys';

/**
 * Used both ways: as the target of what is posted to the pane, and as the origin that incoming
 * messages must have.
 */
const parentOrigin = new URLSearchParams(location.search).get(NOTEBOOK_PAGE_PARAMETERS.parentOrigin) ?? '';

/**
 * Runs once at the end of the start, and again whenever the session has lost its port and wants
 * another.
 */
function announce(): void {
  const ready: NotebookReadyMessage = {
    type: 'nteract:electron-host-ready',
    protocolVersion: NOTEBOOK_FRAME_PROTOCOL_VERSION,
    capabilities: [RAIL_CAPABILITY],
  };
  window.parent.postMessage(ready, parentOrigin);
}

/**
 * Takes real key events as well as keys that the pane passes on as plain data. With Shift or Alt
 * held it is not a save.
 */
const isSaveShortcut = (event: Omit<NotebookTypeMessage, 'type'>) =>
  pressedKey(event) === 'KeyS' && (event.ctrlKey || event.metaKey) && !event.altKey && !event.shiftKey;

paceEndlessAnimations();
const session = new PageSession(announce);
const root = createRoot(document.querySelector('#page')!);
let editor: NotebookEditor | undefined;

/**
 * Looks up the editor at the time of the key, because it is set only after the page has rendered.
 * Until then the result is undefined.
 */
const typeHere = (event: KeyboardEvent) =>
  editor && typeKey(editor, { type: NOTEBOOK_TYPE_MESSAGE, ...copyKey(event) });
// The others do what the browser does with them.
const mayWait = (event: KeyboardEvent) => isTyped(event) || event.key === 'Escape';
const pasteHere = (text: string) => editor && typeKey(editor, { type: NOTEBOOK_PASTE_MESSAGE, text });
keepKeysInOrder(parentOrigin, '.notebook-cells', mayWait, typeHere, pasteHere);

session.subscribe(() => {
  const { client, connection } = session.state;
  const hasProblem = connection.status === 'offline' && connection.problem !== undefined;
  // Told only while there is no copy of the notebook to show. Being offline without a stated
  // problem isn't reported, as the session goes on looking for a runtime.
  if (!client && (hasProblem || connection.status === 'elsewhere'))
    window.parent.postMessage({ type: NOTEBOOK_PROBLEM_MESSAGE }, parentOrigin);
});

/**
 * The editor is set before the pane hears of it, so keys sent in reply find it in place.
 */
function takeKeyboard(ready: NotebookEditor): void {
  editor = ready;
  window.parent.postMessage({ type: NOTEBOOK_EDITABLE_MESSAGE }, parentOrigin);
}

window.addEventListener('message', ({ source, origin, data, ports }: MessageEvent) => {
  if (source !== window.parent || origin !== parentOrigin) return;
  if (data?.type === NOTEBOOK_THEME_MESSAGE) applyNotebookTheme(data);
  if (data?.type === NOTEBOOK_TYPE_MESSAGE && editor) {
    // A key passed on as a message raises no keydown here, so the shortcut has to be recognised a
    // second time.
    if (isSaveShortcut(data)) void session.save();
    else typeKey(editor, data);
  }
  if (data?.type === NOTEBOOK_PASTE_MESSAGE && editor) typeKey(editor, data);
  // Other messages don't fit the schema and give undefined here, which ends their handling.
  const connection = NotebookConnectMessage.safeParse(data).data;
  if (!connection || !ports[0]) return;
  session.connect(ports[0]);
  // A later port comes the same way: the session reconnects, and rendering into the same root
  // updates the page instead of building it anew.
  root.render(<NotebookPage session={session} bootstrap={connection.bootstrap} onReady={takeKeyboard} />);
});

/**
 * A press fires pointerdown before the focus that it causes, so the focus handler can tell a click
 * from a switch by keyboard or program.
 */
let isPointerDown = false;
window.addEventListener('pointerdown', () => (isPointerDown = true), { capture: true });
window.addEventListener(
  'pointerup',
  () => {
    isPointerDown = false;
    // Not before the click: a notice goes then, and what was pressed would move away below the pointer.
    setTimeout(() => session.state.connection.status !== 'connecting' && session.regainFocus());
  },
  { capture: true },
);
window.addEventListener('focus', () => {
  if (!isPointerDown) session.regainFocus();
  const { activeElement: place, body } = document;
  // Who gives the frame the keyboard means the chosen cell, and types at once. A click says itself what it means.
  if (editor && !isPointerDown && (place === body || place?.closest('.notebook-cells'))) focusSelectedCell(editor);
});

window.addEventListener(
  'keydown',
  (event) => {
    if (!isSaveShortcut(event)) return;
    event.preventDefault();
    // A held key repeats. Each repeat is still kept from the browser's own save dialog, but only
    // the first press saves.
    if (!event.repeat) void session.save();
  },
  { capture: true },
);

// The program opens links; the page stays where it is.
document.addEventListener('click', (event) => {
  const link = (event.target as Element).closest<HTMLAnchorElement>('a[href]');
  if (!link) return;
  event.preventDefault();
  // The attribute as written is tested, because the href property holds the whole resolved address
  // and wouldn't start with "#".
  if (link.getAttribute('href')!.startsWith('#')) {
    findLinkedPlace(link, link.closest('[data-cell]'), document.querySelector('.notebook-cells'))?.scrollIntoView();
  } else session.openLink(link.href);
});

window.parent.postMessage({ type: NOTEBOOK_THEME_READY_MESSAGE }, parentOrigin);
// Comes last, when the message listener and the session are ready for the port that follows.
announce();
