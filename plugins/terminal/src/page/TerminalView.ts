import { pressedKey } from '@vorn/kernel/keys';
import { FitAddon } from '@xterm/addon-fit';
import { Unicode11Addon } from '@xterm/addon-unicode11';
import { WebLinksAddon } from '@xterm/addon-web-links';
import { Terminal } from '@xterm/xterm';
import type { PressedKey, TerminalRequest, TerminalStatus, TerminalTheme, TerminalUpdate } from '../contracts';
import { isForBrowser } from '../shared/isForBrowser';
import { mayLackParts } from '../shared/secondScreen';
import { splitByWidth } from '../shared/writtenWidth';
import { blinkCursor } from './blinkCursor';
import { createDrawQueue } from './drawQueue';
import { emulatorTheme } from './emulatorTheme';
import { inputPieces } from './inputPieces';
import { showNotice } from './notice';
import { drawWithGraphicsCard } from './drawWithGraphicsCard';

const LINE_HEIGHT = 18;
const SLOW_START_MS = 1000;
/** A shell that can tell what is pasted says so with its first prompt, in this mode. */
const PASTE_MODE = 2004;
const FIRST_PROMPT_MS = 5000;
/** Programs that are told of two sizes at once look at the second one only. */
const REDRAW_MS = 100;
/** Stands behind the selection in the emulator's field. It is selected only when the menu selects all. */
const END = '\u200b';
const INTERRUPT = '\x03';
/**
 * What the emulator knows only from other keys: shells undo by the first, and vim goes to the file before by the second, also
 * where another character stands above the 6.
 */
const CONTROL_CHARACTERS: Readonly<Record<string, string>> = { '/': '\x1f', '^': '\x1e', Digit6: '\x1e' };
/** In a text that is pasted they would end the paste, or press keys: what follows would run by itself. */
const CONTROLS_IN_TEXT = /(?![\t\n\r])\p{Cc}/gu;
/** Within this time a second click makes a double click, as in the browser. */
const DOUBLE_CLICK_MS = 500;
// oxlint-disable-next-line no-control-regex -- terminals speak in control characters
const EMULATOR_ANSWER = /^\x1b(?:\[[?>]?[\d;]*\$?[Rcnyt]$|\[[IO]$|\]|P)/;

/** The emulator's own rule for an address in the text, and files: they stand in what failing programs say. */
const ADDRESS = /(?:https?|HTTPS?|file):[/]{2}[^\s"'!*(){}|\\^<>`]*[^\s"':,.!?{}|\\^~[\]`()<>]/;

/** The terminal on the screen, joined to its shell by a port. */
export class TerminalView {
  readonly #port: MessagePort;
  readonly #terminal: Terminal;
  readonly #fit = new FitAddon();
  readonly #resizes: ResizeObserver;
  readonly #draw;
  #status: TerminalStatus = 'starting';
  /** Typed and pasted before the shell takes it. */
  readonly #waitingInput: (() => void)[] = [];
  #startedAt = Infinity;
  /** Whether the shell has said that it can tell what is pasted. */
  #isPasteKnown = false;
  #requests = 0;
  /** The size of the page, once the shell was told of it. */
  #size: { cols: number; rows: number } | undefined;
  #slowStart: ReturnType<typeof setTimeout> | undefined;
  #replaying = false;
  #lacksParts = false;

  constructor(port: MessagePort, theme: TerminalTheme, openFile: (address: string) => void) {
    this.#port = port;
    const element = document.querySelector<HTMLElement>('#terminal')!;
    element.replaceChildren();
    document.body.style.setProperty('--background', theme.background);
    document.body.style.setProperty('--foreground', theme.foreground);

    const openLink = ({ button, ctrlKey }: MouseEvent, address: string) => {
      const open = () => (/^file:/i.test(address) ? openFile(address) : window.open(address));
      if (button !== 0) return;
      if (ctrlKey) open();
      // Other clicks may be for the program, or select the address.
      else if (terminal.modes.mouseTrackingMode === 'none') {
        setTimeout(() => terminal.hasSelection() || open(), DOUBLE_CLICK_MS);
      }
    };
    const { fontFamily, fontSize } = getComputedStyle(document.body);
    const terminal = new Terminal({
      allowProposedApi: true,
      cursorBlink: true,
      fontFamily,
      fontSize: Number.parseFloat(fontSize),
      lineHeight: LINE_HEIGHT / naturalLineHeight(`${fontSize} ${fontFamily}`),
      linkHandler: { activate: openLink, allowNonHttpProtocols: true },
      minimumContrastRatio: 4.5,
      scrollback: 5000,
      theme: emulatorTheme(theme),
    });
    this.#terminal = terminal;
    terminal.loadAddon(this.#fit);
    terminal.loadAddon(new Unicode11Addon());
    terminal.unicode.activeVersion = '11';
    terminal.loadAddon(new WebLinksAddon(openLink, { urlRegex: ADDRESS }));
    terminal.attachCustomKeyEventHandler((event) => {
      const { type, key, code, ctrlKey } = event;
      const chordKey = pressedKey(event);
      // The emulator waits for an accent behind it, and would lose an arrow or Ctrl+C.
      if (key === 'AltGraph') return false;
      const character = CONTROL_CHARACTERS[key] ?? CONTROL_CHARACTERS[code];
      // On a Hebrew keyboard the slash stands in the place of Q.
      if (ctrlKey && character && chordKey !== 'KeyQ') {
        if (type === 'keydown') terminal.input(character);
        return false;
      }
      if (!isForBrowser(event)) return true;
      if (chordKey === 'KeyC' && type === 'keydown') document.execCommand('copy');
      return false;
    });
    terminal.open(element);
    terminal.textarea?.addEventListener('select', ({ currentTarget }) => {
      const { value, selectionEnd } = currentTarget as HTMLTextAreaElement;
      if (value.endsWith(END) && selectionEnd === value.length) terminal.selectAll();
    });
    terminal.loadAddon(blinkCursor());
    // While the history is drawn, the emulator answers what was answered long ago. What the person types counts.
    terminal.onData((text) => (this.#replaying && EMULATOR_ANSWER.test(text)) || this.type(text));
    terminal.parser.registerCsiHandler({ prefix: '?', final: 'h' }, (modes) => {
      // The history may be that of an earlier shell.
      this.#isPasteKnown ||= !this.#replaying && modes.includes(PASTE_MODE);
      return false;
    });
    terminal.onWriteParsed(this.#goOn);
    const onPaste = (event: ClipboardEvent) => {
      event.preventDefault();
      event.stopPropagation();
      this.paste(event.clipboardData?.getData('text/plain') ?? '');
    };
    terminal.element?.addEventListener('paste', onPaste, { capture: true });
    element.addEventListener('mousedown', this.#offerCopyAndPaste, { capture: true });
    const screen = element.querySelector('.xterm-screen');
    // Else the page hears of no mouse beyond its frame, where a selection scrolls. The menu of the right button is about what
    // lies under the pointer.
    screen?.addEventListener('pointerdown', (event) => {
      const { button, pointerId } = event as PointerEvent;
      if (button === 0) screen.setPointerCapture(pointerId);
    });
    void drawWithGraphicsCard(terminal);

    this.#draw = createDrawQueue(
      (text, done) => terminal.write(text, done),
      (count) => this.#send({ type: 'drawn', count }),
    );
    port.onmessage = ({ data }: MessageEvent<TerminalUpdate>) => this.#receive(data);
    port.addEventListener('close', () => this.#loseConnection());
    // The size goes out before the shell starts, or its prompt breaks at another width.
    this.#resizes = new ResizeObserver(() => this.#resize());
    this.#resizes.observe(element);
    this.#resize();
    this.#awaitStart();
    if (document.hasFocus()) terminal.focus();
  }

  focus(): void {
    this.#draw.hurry();
    this.#terminal.focus();
  }

  clear(): void {
    this.#send({ type: 'clear', requestId: this.#nextRequest() });
  }

  dispose(): void {
    clearTimeout(this.#slowStart);
    this.#resizes.disconnect();
    this.#port.close();
    this.#terminal.dispose();
  }

  #send(request: TerminalRequest): void {
    this.#port.postMessage(request);
  }

  #nextRequest(): string {
    this.#requests += 1;
    return String(this.#requests);
  }

  /** A hidden pane measures nothing, and the shell keeps its size. */
  #resize(): void {
    const size = this.#fit.proposeDimensions();
    if (!size || !(size.cols >= 2) || !(size.rows >= 1) || document.body.clientWidth === 0) return;
    const cols = Math.min(size.cols, 1000);
    const rows = Math.min(size.rows, 500);
    if (cols === this.#size?.cols && rows === this.#size.rows) return;
    // The lines flow anew, and other words would be marked, and copied.
    if (cols !== this.#size?.cols) this.#terminal.clearSelection();
    this.#size = { cols, rows };
    if (!this.#replaying) this.#terminal.resize(cols, rows);
    this.#send({ type: 'resize', cols, rows });
    this.#completeScreen();
  }

  /** A program draws its whole screen when the size changes. */
  #completeScreen(): void {
    if (!this.#lacksParts || !this.#size) return;
    this.#lacksParts = false;
    this.#send({ type: 'resize', ...this.#size, rows: Math.max(1, this.#size.rows - 1) });
    setTimeout(() => this.#send({ type: 'resize', ...this.#size! }), REDRAW_MS);
  }

  /** Draws each piece of the history at the width that it was written for, and then has it flow into the page. */
  #replay(history: string): void {
    const terminal = this.#terminal;
    this.#replaying = true;
    for (const { columns, text } of splitByWidth(history)) {
      // What is written waits in a row, and so do sizes.
      if (columns) terminal.write('', () => terminal.resize(columns, terminal.rows));
      terminal.write(text);
    }
    terminal.write('', () => {
      this.#replaying = false;
      if (this.#size) terminal.resize(this.#size.cols, this.#size.rows);
    });
  }

  type(text: string): void {
    // As the driver of a terminal does, an interrupt drops what nobody has read yet.
    if (text === INTERRUPT && this.#status === 'running') this.#waitingInput.length = 0;
    const isBehindOther = this.#waitingInput.length > 0 && !EMULATOR_ANSWER.test(text);
    if (this.#status === 'starting' || isBehindOther) this.#waitingInput.push(() => this.type(text));
    else if (this.#status === 'running') {
      for (const data of inputPieces(text)) this.#send({ type: 'input', requestId: this.#nextRequest(), data });
    }
  }

  /** For a key that the page has not heard itself. The emulator knows what the running program gets for it. */
  press(pressed: PressedKey): void {
    this.#draw.hurry();
    const fire = (type: string, charCode = 0) =>
      this.#terminal.textarea?.dispatchEvent(new KeyboardEvent(type, { ...pressed, charCode, cancelable: true }));
    // It takes capitals and blanks from the second one.
    if (fire('keydown') && pressed.key.length === 1) fire('keypress', pressed.key.codePointAt(0));
  }

  /** Lines wait until a new shell can tell that they are pasted: else it would run them. */
  paste(text: string): void {
    const isTold = this.#isPasteKnown || performance.now() - this.#startedAt > FIRST_PROMPT_MS;
    const mustWait = this.#status === 'starting' || (!isTold && /[\r\n]/.test(text));
    if (mustWait || this.#waitingInput.length > 0) this.#waitingInput.push(() => this.paste(text));
    else this.#terminal.paste(text.replace(CONTROLS_IN_TEXT, ''));
  }

  readonly #goOn = () => {
    for (const input of this.#waitingInput.splice(0)) input();
  };

  #receive(update: TerminalUpdate): void {
    if (update.type === 'snapshot') {
      this.#replay(update.history);
      this.#isPasteKnown = update.status === 'running';
      this.#changeStatus(update.status);
      this.#lacksParts = update.status === 'running' && mayLackParts(update.history);
      this.#completeScreen();
    } else if (update.type === 'output') this.#draw.add(update.data);
    else if (update.type === 'cleared') this.#terminal.clear();
    else if (update.type === 'screen-reader') this.#terminal.options.screenReaderMode = true;
    else if (update.type === 'status') this.#changeStatus(update.status);
    else if (update.type === 'error') this.#fail(update.message);
    else if (update.type === 'ack' && !update.ok && update.error) this.#fail(update.error);
  }

  #changeStatus(status: TerminalStatus): void {
    this.#status = status;
    if (status === 'starting') this.#awaitStart();
    else if (status === 'running') {
      clearTimeout(this.#slowStart);
      showNotice();
      this.#startedAt = performance.now();
      setTimeout(this.#goOn, FIRST_PROMPT_MS + 1);
      this.#goOn();
    } else if (status === 'error') this.#fail('The shell could not be started.');
  }

  #awaitStart(): void {
    this.#isPasteKnown = false;
    clearTimeout(this.#slowStart);
    this.#slowStart = setTimeout(() => showNotice('Starting the shell…'), SLOW_START_MS);
  }

  /** The old output stays readable above the notice. */
  #fail(message: string): void {
    clearTimeout(this.#slowStart);
    showNotice(message, () => {
      showNotice();
      this.#send({ type: 'restart', requestId: this.#nextRequest() });
      this.focus();
    });
  }

  #loseConnection(): void {
    if (this.#status === 'closed') return;
    clearTimeout(this.#slowStart);
    const refused = document.querySelector('#notice-text')?.textContent;
    // A page that is loaded anew gets a new port.
    showNotice(refused || 'The connection to the terminal was lost.', () => location.reload());
  }

  /** The menu of the right button offers what the field under the pointer can do: that is the emulator's. */
  readonly #offerCopyAndPaste = ({ button, clientX, clientY }: MouseEvent) => {
    const { textarea } = this.#terminal;
    const screen = textarea?.offsetParent?.getBoundingClientRect();
    if (button !== 2 || !textarea || !screen) return;
    Object.assign(textarea.style, {
      left: `${clientX - screen.left - 10}px`,
      top: `${clientY - screen.top - 10}px`,
      width: '20px',
      height: '20px',
      zIndex: '1000',
    });
    const offerSelection = () => {
      const selection = this.#terminal.getSelection();
      textarea.value = selection + END;
      textarea.setSelectionRange(0, selection.length);
    };
    textarea.focus();
    offerSelection();
    // The emulator empties its field when the menu takes the keyboard.
    textarea.addEventListener('focus', offerSelection, { once: true });
  };
}

/** How high the emulator takes a line of the font to be. In a page that opens behind another tab no element has a size. */
function naturalLineHeight(font: string): number {
  const context = new OffscreenCanvas(1, 1).getContext('2d')!;
  context.font = font;
  const { fontBoundingBoxAscent, fontBoundingBoxDescent } = context.measureText('W');
  return Math.ceil(fontBoundingBoxAscent + fontBoundingBoxDescent);
}
