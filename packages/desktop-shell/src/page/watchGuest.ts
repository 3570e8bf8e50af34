import type { pressedKey as PressedKey } from '@vorn/kernel/keys';
import type { FieldDescription, ScrollPosition } from '../guests/messages';
import type { GuestHandle, GuestReport } from '../scripts/reports';
import type { describeTarget as DescribeTarget } from './describeTarget';

declare global {
  var guestHandle: GuestHandle;
}

/** Runs in every frame of a guest. It tells what a person would see of a browser, and no picture of the page shows. */
export function watchGuest(describeTarget: typeof DescribeTarget, pressedKey: typeof PressedKey): void {
  const isMainFrame = window.top === window;
  const report = (content: GuestReport) => reportToShell(JSON.stringify(content));
  const handle: GuestHandle = {
    pasteFiles: () => {},
    pasteSelection: () => {},
    choose: () => {},
    selectWord: () => {},
    comeBack: () => {},
    sendForm: () => {},
  };
  globalThis.guestHandle = handle;

  // --- the pointer -----------------------------------------------------------------------------------------------------

  const isOverText = (event: MouseEvent) => {
    const caret = document.caretPositionFromPoint(event.clientX, event.clientY);
    if (!(caret?.offsetNode instanceof Text)) return false;
    const range = document.createRange();
    range.selectNodeContents(caret.offsetNode);
    const { clientX: x, clientY: y } = event;
    return Array.from(range.getClientRects()).some(
      (box) => box.left <= x && x <= box.right && box.top <= y && y <= box.bottom,
    );
  };
  const cursorAt = (event: MouseEvent, element: Element) => {
    const { cursor, userSelect } = getComputedStyle(element);
    // A picture that the page brings along stays in the page.
    const name = cursor.split(',').at(-1)?.trim() ?? 'auto';
    if (name !== 'auto') return name;
    return userSelect !== 'none' && isOverText(event) ? 'text' : 'default';
  };
  let cursor = '';
  let tooltip = '';
  const onPointerMoved = (event: MouseEvent) => {
    const [element] = event.composedPath();
    if (!(element instanceof Element) || element instanceof HTMLIFrameElement) return;
    const newCursor = cursorAt(event, element);
    if (newCursor !== cursor) report({ kind: 'cursor', cursor: (cursor = newCursor) });
    const text = element.closest('[title]')?.getAttribute('title') ?? '';
    if (text !== tooltip) report({ kind: 'tooltip', text: (tooltip = text) });
  };
  const onPointerLeft = () => {
    cursor = '';
    if (tooltip) report({ kind: 'tooltip', text: (tooltip = '') });
  };
  const onContextMenu = (event: MouseEvent) => {
    if (event.defaultPrevented) return;
    event.preventDefault();
    const { menu, selectWord } = describeTarget(event, true);
    handle.selectWord = selectWord;
    report({ kind: 'context-menu', menu });
  };

  // --- the clipboard: the browser of guests has one of its own ---------------------------------------------------------

  const onCopied = (event: ClipboardEvent) => {
    // The page's own listeners may still put something else there.
    if (event.isTrusted) setTimeout(() => report({ kind: 'copied' }));
  };

  handle.pasteFiles = (files, text) => {
    const clipboardData = new DataTransfer();
    if (text) clipboardData.setData('text/plain', text);
    for (const { name, type, data } of files) {
      const bytes = Uint8Array.from(atob(data), (letter) => letter.charCodeAt(0));
      clipboardData.items.add(new File([bytes], name, { type }));
    }
    const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true, composed: true });
    const isUnused = (document.activeElement ?? document).dispatchEvent(paste);
    if (!isUnused) return;
    const picture = files.find(({ type }) => type.startsWith('image/'));
    if (text) document.execCommand('insertText', false, text);
    else if (picture) {
      document.execCommand('insertHTML', false, `<img src="data:${picture.type};base64,${picture.data}">`);
    }
  };

  handle.pasteSelection = (text) => {
    if (document.activeElement?.matches(':read-write')) handle.pasteFiles([], text);
  };
  /** The browser of guests would paste what was last selected in a page. */
  const onButtonUp = (event: MouseEvent) => event.button === 1 && event.preventDefault();
  let selected = '';
  const tellSelection = () => {
    const text = String(getSelection());
    if (text && text !== selected) report({ kind: 'selected', text });
    selected = text;
  };
  // A click on selected words ends the selection only when all have heard of it.
  const onSelected = (event: Event) => event.isTrusted && setTimeout(tellSelection);

  // --- fields that open a window of the browser: they stay shut here, and the person chooses in the view --------------

  const PICKERS = ['date', 'month', 'week', 'time', 'datetime-local', 'color'];
  /** The sign at the end of a date or time. Before it the person writes. */
  const SIGN_WIDTH = 28;
  const tellOfField = (field: HTMLSelectElement | HTMLInputElement) => {
    const { x, y, width, height } = field.getBoundingClientRect();
    const options = field instanceof HTMLSelectElement ? Array.from(field.options) : [];
    const limits = ['min', 'max', 'step'].flatMap((name) => {
      const value = field.getAttribute(name);
      return value === null ? [] : [[name, value]];
    });
    const description: FieldDescription = {
      box: { x, y, width, height },
      type: field instanceof HTMLSelectElement ? 'select' : field.type,
      value: field.value,
      limits: Object.fromEntries(limits) as Record<string, string>,
      options: options.map(({ label, selected, disabled, parentElement: parent }) => ({
        label,
        group: parent instanceof HTMLOptGroupElement ? parent.label : '',
        isSelected: selected,
        isDisabled: disabled || (parent instanceof HTMLOptGroupElement && parent.disabled),
      })),
    };
    handle.choose = (value) => {
      if (field instanceof HTMLSelectElement) field.selectedIndex = Number(value);
      else field.value = String(value);
      for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true, composed: true }));
    };
    report({ kind: 'field', field: description });
  };
  /** Fields with suggestions of the page. Those that `PICKERS` names show them in the browser's own window. */
  const WRITTEN = ['text', 'search', 'email', 'url', 'tel', 'number'];
  let suggestedFor: HTMLInputElement | undefined;
  const tellSuggestions = (field: HTMLInputElement) => {
    const text = field.value.toLowerCase();
    const { x, y, width, height } = field.getBoundingClientRect();
    const options = Array.from(field.list?.querySelectorAll('option') ?? [])
      .filter(({ value, label, disabled }) => !disabled && value && `${value}\n${label}`.toLowerCase().includes(text))
      .map(({ value, label }) => ({ value, label: label || value }));
    if (options.length === 0) return endSuggestions();
    suggestedFor = field;
    handle.choose = (value) => {
      field.value = String(value);
      for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true, composed: true }));
    };
    report({ kind: 'suggestions', suggestions: { box: { x, y, width, height }, options } });
  };
  const endSuggestions = () => {
    if (!suggestedFor) return;
    suggestedFor = undefined;
    report({ kind: 'suggestions', suggestions: { box: { x: 0, y: 0, width: 0, height: 0 }, options: [] } });
  };
  const onWritten = (event: Event) => {
    const [target] = event.composedPath();
    if (!event.isTrusted || !(target instanceof HTMLInputElement)) return;
    const isWritten = WRITTEN.includes(target.type) && !target.disabled && !target.readOnly;
    if (!isWritten || !target.list) return;
    if (!(event instanceof KeyboardEvent) || event.key === 'ArrowDown') tellSuggestions(target);
  };

  const isList = (target: EventTarget | undefined): target is HTMLSelectElement =>
    target instanceof HTMLSelectElement && !target.multiple && target.size <= 1 && !target.disabled;
  const isPicker = (target: EventTarget | undefined): target is HTMLInputElement =>
    target instanceof HTMLInputElement && PICKERS.includes(target.type) && !target.disabled && !target.readOnly;
  const onPressed = (event: MouseEvent) => {
    const [target] = event.composedPath();
    if (event.button !== 0 || event.defaultPrevented || !isList(target)) return;
    event.preventDefault();
    target.focus({ preventScroll: true });
    tellOfField(target);
  };
  const onClicked = (event: MouseEvent) => {
    const [target] = event.composedPath();
    if (event.defaultPrevented || !isPicker(target)) return;
    if (target.type !== 'color' && event.clientX < target.getBoundingClientRect().right - SIGN_WIDTH) return;
    event.preventDefault();
    tellOfField(target);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const [target] = event.composedPath();
    const opens = event.key === ' ' || event.key === 'F4' || (event.altKey && /^Arrow(Up|Down)$/.test(event.key));
    const opensColor = target instanceof HTMLInputElement && target.type === 'color' && event.key === 'Enter';
    if (event.defaultPrevented || !(opens || opensColor) || !(isList(target) || isPicker(target))) return;
    event.preventDefault();
    tellOfField(target);
  };

  // --- forms that are sent to a new window: the guest shows the answer, and an address alone would lose what they hold ---

  let submitter: HTMLElement | null = null;
  const onSubmit = (event: SubmitEvent) => {
    submitter = event.submitter;
    setTimeout(() => (submitter = null));
  };
  /** Also comes when a script only reads the form. */
  const onFormRead = ({ target: form, formData }: FormDataEvent) => {
    if (!(form instanceof HTMLFormElement)) return;
    // A field may have the name of a property of its form, and then stands in its place.
    const read = (name: string) => submitter?.getAttribute(`form${name}`) ?? form.getAttribute(name) ?? '';
    if (read('method').toLowerCase() !== 'post') return;
    const url = new URL(read('action') || location.href, document.baseURI).href;
    const enctype = read('enctype');
    handle.sendForm = () => {
      const copy = document.createElement('form');
      Object.assign(copy, { method: 'post', action: url, enctype, target: '_top', hidden: true });
      const fields = Array.from(formData, ([name, value]) => {
        const field = document.createElement('input');
        field.type = typeof value === 'string' ? 'hidden' : 'file';
        field.name = name;
        if (typeof value === 'string') field.value = value;
        else if (value.name) {
          const files = new DataTransfer();
          files.items.add(value);
          field.files = files.files;
        }
        return field;
      });
      copy.append(...fields);
      document.documentElement.append(copy);
      HTMLFormElement.prototype.submit.call(copy);
      document.documentElement.removeChild(copy);
    };
    report({ kind: 'form', url });
  };

  const onFocused = (event: FocusEvent) => {
    if (event.target === window) report({ kind: 'focused' });
  };

  /** Whether somebody writes, or reads on: they may do so again before they see what the page asks. */
  const goesOn = (event: Event) => {
    const [target] = event.composedPath();
    const isText = target instanceof Element && target.matches(':read-write');
    if (!(event instanceof KeyboardEvent)) return isText;
    const { key, ctrlKey, metaKey } = event;
    if (!isText) return key === ' ';
    const endsLine = key === 'Enter' && target instanceof HTMLInputElement;
    return !(endsLine || ctrlKey || metaKey || /^(Escape|F\d+)$/.test(key));
  };
  /** Told before the page hears of it: it may stand still then for an answer. */
  const tellUse = (event: Event) => {
    if (event.isTrusted && !goesOn(event)) report({ kind: 'used', ago: performance.now() - event.timeStamp });
  };

  /** A browser with windows does this by itself, and does not tell the page of the key. */
  const giveBackScreenAndMouse = (event: KeyboardEvent) => {
    const { fullscreenElement, pointerLockElement } = document;
    if (event.key !== 'Escape' || !(fullscreenElement || pointerLockElement)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (fullscreenElement) void document.exitFullscreen();
    document.exitPointerLock();
  };

  const onAnyKeyDown = (event: KeyboardEvent) => {
    const { ctrlKey, altKey, shiftKey, metaKey } = event;
    const key = pressedKey(event);
    const chord = [ctrlKey && 'Ctrl', altKey && 'Alt', shiftKey && 'Shift', metaKey && 'Meta', key]
      .filter(Boolean)
      .join('+');
    const mayMean = ctrlKey || altKey || metaKey || /^F\d/.test(key);
    if (!event.isTrusted || event.repeat || !mayMean) return;
    // By then the page has heard of it, also where one of its listeners keeps it from the others.
    setTimeout(() => event.defaultPrevented || report({ kind: 'unused-key', chord }));
  };

  const listen = () => {
    for (const type of ['mousedown', 'click', 'keydown']) addEventListener(type, tellUse, true);
    addEventListener('keydown', giveBackScreenAndMouse, true);
    addEventListener('keydown', onAnyKeyDown, true);
    addEventListener('focus', onFocused);
    addEventListener('mousedown', onPressed);
    addEventListener('click', onClicked);
    addEventListener('keydown', onKeyDown);
    for (const type of ['click', 'input', 'keydown']) addEventListener(type, onWritten);
    addEventListener('focusout', endSuggestions);
    addEventListener('scroll', endSuggestions, { capture: true, passive: true });
    addEventListener('mousemove', onPointerMoved, { capture: true, passive: true });
    document.documentElement?.addEventListener('mouseleave', onPointerLeft);
    addEventListener('contextmenu', onContextMenu);
    addEventListener('copy', onCopied, true);
    addEventListener('cut', onCopied, true);
    addEventListener('mouseup', onButtonUp, true);
    for (const type of ['mouseup', 'keyup']) addEventListener(type, onSelected, true);
    addEventListener('submit', onSubmit, true);
    addEventListener('formdata', onFormRead);
  };
  listen();
  // `document.open()` drops all listeners of a frame.
  new MutationObserver(listen).observe(document, { childList: true });

  // What the browser shows in place of a page that cannot be loaded has a title of its own.
  if (!isMainFrame || location.protocol === 'chrome-error:') return;

  // --- the place: a page that ended while nobody looked at it is loaded anew -------------------------------------------

  /** So long after it has loaded a page may still grow. */
  const GROWS_MS = 2000;
  const tellPosition = () => report({ kind: 'scrolled', position: { left: scrollX, top: scrollY } });
  handle.comeBack = ({ left, top }: ScrollPosition) => {
    const use = new AbortController();
    const { signal } = use;
    const goBack = () => scrollTo({ left, top, behavior: 'instant' });
    const sizes = new ResizeObserver(goBack);
    signal.addEventListener('abort', () => sizes.disconnect());
    for (const type of ['wheel', 'pointerdown', 'keydown']) {
      addEventListener(type, () => use.abort(), { capture: true, passive: true, signal });
    }
    const watchSize = () => document.body && sizes.observe(document.body);
    const onLoad = () => {
      watchSize();
      setTimeout(() => use.abort(), GROWS_MS);
    };
    if (document.readyState === 'complete') return onLoad();
    addEventListener('DOMContentLoaded', watchSize, { signal });
    addEventListener('load', onLoad, { signal });
  };
  // The empty page that a guest begins with has none.
  if (location.protocol !== 'about:') {
    document.addEventListener('scrollend', tellPosition);
    tellPosition();
  }

  // --- the title: the protocol is silent when it changes later ---------------------------------------------------------

  /** A page may have a long one, and a thousand others each second: the window would do nothing but show them. */
  const LIMITS = { letters: 1000, perSecond: 5 };
  const readTitle = () => document.title.slice(0, LIMITS.letters);
  let title: string | undefined;
  let toldCount = 0;
  const tellTitle = () => {
    const next = readTitle();
    // A page that takes its title away keeps its name.
    if (toldCount === LIMITS.perSecond || next === title || (next === '' && title)) return;
    report({ kind: 'title', title: (title = next) });
    if (toldCount === 0) setTimeout(tellNext, 1000);
    toldCount += 1;
  };
  const tellNext = () => {
    toldCount = 0;
    tellTitle();
  };
  const watchTitle = () => {
    tellTitle();
    new MutationObserver(tellTitle).observe(document.head, { childList: true, subtree: true, characterData: true });
  };
  // A page that "back" has woken as it was.
  addEventListener('pageshow', ({ persisted }) => {
    if (!persisted) return;
    report({ kind: 'title', title: title ?? readTitle() });
    tellPosition();
  });
  // A page may take long to be all there, or never be.
  const awaitHead = () => {
    if (!document.head) return;
    arrival.disconnect();
    watchTitle();
  };
  const arrival = new MutationObserver(awaitHead);
  arrival.observe(document, { childList: true, subtree: true });
  awaitHead();
}
