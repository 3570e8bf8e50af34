import type { pressedKey as PressedKey } from '@vorn/kernel/keys';
import type { FrameHandle, FrameReport, WatchFrameOptions } from '../scripts/reports';
import type { describeTarget as DescribeTarget } from './describeTarget';

declare global {
  var frameHandle: FrameHandle;
  /** Calls the main process. Exists only in the shell's own world, where pages cannot reach it. */
  function reportToShell(report: string): void;
}

/** Runs in every frame of a window, before the frame's own scripts and in a world of its own. */
export function watchFrame(
  describeTarget: typeof DescribeTarget,
  pressedKey: typeof PressedKey,
  { browserChords, signs, title, emptyPage, lockedPages, chordToken }: WatchFrameOptions,
): void {
  const isMainFrame = window.top === window;
  /** Its address would be a way out for all that such a page knows. The window around it can ask the person instead. */
  const isSandboxed = window.origin === 'null';
  const report = (content: FrameReport) => reportToShell(JSON.stringify(content));
  const prevented = new Set(browserChords);
  let chords = new Set<string>();
  let repeatableChords = new Set<string>();
  let menuChords = new Set<string>();
  const handle: FrameHandle = {
    files: [],
    openLayers: 0,
    lastDeed: 0,
    selectWord: () => {},
    takeKeyboardBack: () => {
      if (document.activeElement instanceof HTMLElement) document.activeElement.focus({ preventScroll: true });
    },
    setChords: (own, repeatable, ofMenu) => {
      chords = new Set(own);
      repeatableChords = new Set(repeatable);
      menuChords = new Set(ofMenu);
    },
  };
  globalThis.frameHandle = handle;

  /** A click into a frame is heard of only as the keyboard goes there. */
  const noteDeed = () => {
    if (handle.openLayers === 0 && document.hasFocus()) handle.lastDeed = Date.now();
  };

  // --- keys ----------------------------------------------------------------------------------------------------------

  const chordOf = ({ ctrlKey, altKey, metaKey }: KeyboardEvent, shiftKey: boolean, key: string) =>
    [ctrlKey && 'Ctrl', altKey && 'Alt', shiftKey && 'Shift', metaKey && 'Meta', key].filter(Boolean).join('+');
  /**
   * What the keys may mean, the likeliest first. A sign for which the layout needs Shift, or the key of a digit, also counts
   * as that sign: a German keyboard has `/` above the 7.
   */
  const chordsOf = (event: KeyboardEvent): [string, ...string[]] => {
    const key = pressedKey(event);
    const sign = /^(Key|Numpad)/.test(key) ? undefined : signs[event.key];
    const chord = chordOf(event, event.shiftKey, key);
    return sign && sign !== key ? [chord, chordOf(event, false, sign)] : [chord];
  };
  /**
   * The window's own page runs its chords at once, so that what is typed next comes after them. The page of a frame hears only
   * that there was one.
   */
  const runChord = (chord: string) => {
    const isTaken = !dispatchEvent(new CustomEvent('desktopshellchord', { detail: chord, cancelable: true }));
    if (!isMainFrame) window.top?.postMessage({ chordToken, chord }, new URL(emptyPage).origin);
    else if (!isTaken) report({ kind: 'chord', chord });
  };
  const onMessage = (event: MessageEvent<{ chordToken?: string; chord: string } | null>) => {
    if (event.data?.chordToken !== chordToken) return;
    event.stopImmediatePropagation();
    runChord(event.data.chord);
  };
  const isOfBrowser = (pressed: readonly string[]) => pressed.some((chord) => prevented.has(chord));
  /** Where an input method takes a key for the word that it composes, the browser does not say which letter it writes. */
  const isOfWord = ({ isComposing, keyCode }: KeyboardEvent) => isComposing && keyCode === 229;
  const onKeyDown = (event: KeyboardEvent) => {
    if (!event.isTrusted || isOfWord(event)) return;
    const pressed = chordsOf(event);
    const chord = pressed.find((candidate) => chords.has(candidate));
    if (handle.openLayers === 0 && chord) {
      event.preventDefault();
      event.stopImmediatePropagation();
      const counts = !event.repeat || repeatableChords.has(chord);
      if (counts) runChord(chord);
    } else if (isOfBrowser(pressed)) event.preventDefault();
  };
  /** A button that rests while it has the keyboard refuses each key, and has no use for any. */
  const isAtRest = ([target]: EventTarget[]) =>
    target instanceof Element && target.matches(':disabled, [aria-disabled=true]');
  /**
   * Keys that the page let pass. Alt alone opens no menu: over a remote desktop it is heard whenever somebody goes to another
   * window of their own by Alt+Tab, and what they type when they are back would choose there.
   */
  const onUnusedKeyDown = (event: KeyboardEvent) => {
    const pressed = chordsOf(event);
    if (!event.isTrusted || event.repeat || isOfWord(event)) return;
    if (event.defaultPrevented && !isOfBrowser(pressed) && !isAtRest(event.composedPath())) return;
    const chord = pressed.find((candidate) => menuChords.has(candidate) || candidate === 'F10');
    if (!chord) return;
    event.preventDefault();
    report(chord === 'F10' ? { kind: 'application-menu', byKey: true } : { kind: 'menu-chord', chord });
  };

  // --- links that lead out, and files dropped beside every target ------------------------------------------------------

  const linkOf = (event: Event) =>
    event
      .composedPath()
      .find((node): node is HTMLAnchorElement => node instanceof HTMLAnchorElement && node.href !== '');
  const opensMenu = (event: Event) =>
    event.composedPath().some((node) => node instanceof Element && node.hasAttribute('data-application-menu'));
  const onMouseDown = (event: MouseEvent) => {
    // The keyboard stays where the menu's editing commands belong.
    if (opensMenu(event)) event.preventDefault();
  };
  const onClick = (event: MouseEvent) => {
    if (isMainFrame && event.button === 0 && opensMenu(event)) {
      // Enter on the button is a click without a pointer.
      report({ kind: 'application-menu', byKey: event.detail === 0 });
    }
    const link = event.defaultPrevented ? undefined : linkOf(event);
    if (!link || link.hasAttribute('download')) return;
    const opensWindow =
      event.button === 1 ||
      event.ctrlKey ||
      event.metaKey ||
      event.shiftKey ||
      /^(?!_self$|_parent$|_top$)./.test(link.target);
    const opensProgram = !/^(https?|blob|data|about|javascript):$/.test(link.protocol);
    if (event.button > 1 || !(opensWindow || opensProgram)) return;
    event.preventDefault();
    if (!isSandboxed) report({ kind: 'link', url: link.href });
  };
  const refuseDrop = (event: DragEvent) => {
    const [target] = event.composedPath();
    const isFile = event.dataTransfer?.types.includes('Files');
    const takesWords = !isFile && target instanceof Element && target.matches(':read-write');
    if (event.defaultPrevented || takesWords) return;
    // Else the browser would show the file in place of the page.
    event.preventDefault();
    if (event.dataTransfer) event.dataTransfer.dropEffect = 'none';
  };

  // --- the context menu ------------------------------------------------------------------------------------------------

  const onContextMenu = (event: MouseEvent) => {
    if (event.defaultPrevented) return;
    event.preventDefault();
    const { menu, selectWord } = describeTarget(event, isMainFrame);
    handle.selectWord = selectWord;
    report({ kind: 'context-menu', menu });
  };

  // --- the window ------------------------------------------------------------------------------------------------------

  let isLeaving = false;
  const onNavigate = (event: NavigateEvent) => {
    if (event.destination.sameDocument || event.downloadRequest !== null) return;
    const { origin, protocol } = new URL(event.destination.url);
    const isOwn = origin === location.origin && protocol === location.protocol;
    if (isOwn && event.userInitiated && ['push', 'replace'].includes(event.navigationType)) {
      // A link in a text, say to a file. Its address is no page of the program, and the window's own would be gone.
      event.preventDefault();
    } else if (isOwn) {
      // A reload of the page's own is no attempt to close the window.
      isLeaving = true;
      setTimeout(() => (isLeaving = false));
    } else if (event.cancelable) {
      event.preventDefault();
      report({ kind: 'link', url: event.destination.url });
    }
  };
  const stay = (event: NavigateEvent) => {
    if (!event.destination.sameDocument && event.cancelable) event.preventDefault();
  };
  const onBeforeUnload = (event: BeforeUnloadEvent) => {
    if (!isLeaving) event.preventDefault();
  };
  /** The last title, and what the browser made of it: two blanks in a row, for one, read back as one. */
  let given = { wanted: '', shown: '' };
  const keepTitle = () => {
    const wanted = document.documentElement.dataset['windowTitle'] || title;
    if (wanted === given.wanted && document.title === given.shown) return;
    document.title = wanted;
    given = { wanted, shown: document.title };
  };

  // --- listening -------------------------------------------------------------------------------------------------------

  const onFocusMoved = (event: Event) => {
    if (event.target === window) report({ kind: 'focus-moved' });
  };
  const onFiles = (event: DragEvent | Event) => {
    const [target] = event.composedPath();
    const given =
      event instanceof DragEvent ? event.dataTransfer : target instanceof HTMLInputElement ? target : undefined;
    if (given?.files) handle.files = Array.from(given.files);
  };
  const onResize = () => report({ kind: 'resized' });

  const listen = () => {
    for (const type of ['keydown', 'framekeydown', 'pointerdown']) addEventListener(type, noteDeed, true);
    addEventListener('blur', noteDeed);
    addEventListener('keydown', onKeyDown, true);
    addEventListener('keydown', onUnusedKeyDown);
    addEventListener('mousedown', onMouseDown);
    addEventListener('click', onClick);
    addEventListener('auxclick', onClick);
    addEventListener('dragover', refuseDrop);
    addEventListener('drop', refuseDrop);
    addEventListener('contextmenu', onContextMenu);
    addEventListener('focus', onFocusMoved);
    addEventListener('blur', onFocusMoved);
    if (!isMainFrame) return;
    addEventListener('message', onMessage, true);
    addEventListener('drop', onFiles, true);
    addEventListener('input', onFiles, true);
    addEventListener('resize', onResize);
    if (location.href !== emptyPage) addEventListener('beforeunload', onBeforeUnload);
  };
  listen();
  // `document.open()` drops all listeners of a frame.
  new MutationObserver(listen).observe(document, { childList: true });
  if (lockedPages.includes(location.origin + location.pathname)) navigation.addEventListener('navigate', stay);
  if (isMainFrame) {
    navigation.addEventListener('navigate', onNavigate);
    const darkScheme = matchMedia('(prefers-color-scheme: dark)');
    const reportScheme = () => report({ kind: 'color-scheme', isDark: darkScheme.matches });
    darkScheme.addEventListener('change', reportScheme);
    reportScheme();
    const watchTitle = () => {
      keepTitle();
      new MutationObserver(keepTitle).observe(document.head, { childList: true, subtree: true, characterData: true });
    };
    // The very first page may be there before this script.
    if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', watchTitle);
    else watchTitle();
  }
}
