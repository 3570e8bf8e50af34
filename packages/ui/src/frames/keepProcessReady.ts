/** What has just opened has the machine to itself for so long. */
const OPENING_MS = 2000;

/** From these people open panes and windows: while they choose, the process starts. */
const WAYS = '[role=toolbar], [role=menu], [role=dialog], [role=tree], a[href]';

/** Nobody finds it. */
let link: HTMLAnchorElement | undefined;
let count = 0;

/**
 * Has the browser start a process for the window or frame that opens next, which then shows sooner. By the rules in the
 * window's `index.html` it does so when a link comes that may be followed.
 */
export function prepareProcess(): void {
  if (link) link.href = `/icon.svg?${++count}`;
}

/** Who writes and reads opens nothing. */
const mayOpenSomething = (event: Event) =>
  event instanceof KeyboardEvent
    ? event.ctrlKey || event.metaKey || event.altKey
    : event.target instanceof Element && event.target.closest(WAYS) !== null;

/** Has a process ready from the moment on at which somebody may open a window or a frame. It takes some 10 MB. */
export function keepProcessReady(): void {
  link = document.createElement('a');
  link.inert = true;
  link.dataset['next'] = '';
  link.style.position = 'fixed';
  document.body.append(link);
  let opening: ReturnType<typeof setTimeout>;
  const prepareAfter = (delay: number) => {
    clearTimeout(opening);
    opening = setTimeout(prepareProcess, delay);
  };
  const use = new AbortController();
  const onUse = (event: Event) => {
    if (!mayOpenSomething(event)) return;
    use.abort();
    prepareAfter(OPENING_MS - performance.now());
  };
  for (const type of ['pointerover', 'keydown']) {
    addEventListener(type, onUse, { capture: true, passive: true, signal: use.signal });
  }
  // A frame may have taken the process that was ready. The window itself hears of no frame that loads.
  const onLoad = ({ target }: Event) => target instanceof HTMLIFrameElement && prepareAfter(OPENING_MS);
  document.addEventListener('load', onLoad, { capture: true });
}
