/** What has just opened has the machine to itself for so long. */
const OPENING_MS = 2000;

/** Who only writes opens nothing. */
const mayOpenSomething = (event: Event) =>
  !(event instanceof KeyboardEvent) || event.ctrlKey || event.metaKey || event.altKey;

/**
 * Has the browser start a process for the window or frame that opens next, which then shows sooner. By the rules in
 * `index.html` it does so when a link comes that may be followed. Nobody finds this one.
 */
export function keepProcessReady(): void {
  const link = document.createElement('a');
  link.inert = true;
  link.dataset['next'] = '';
  link.style.position = 'fixed';
  document.body.append(link);
  let count = 0;
  let opening: ReturnType<typeof setTimeout>;
  const prepareAfter = (delay: number) => {
    clearTimeout(opening);
    opening = setTimeout(() => (link.href = `/icon.svg?${++count}`), delay);
  };
  // A window that nobody has used yet leaves that memory to others.
  const use = new AbortController();
  const onUse = (event: Event) => {
    if (!mayOpenSomething(event)) return;
    use.abort();
    prepareAfter(OPENING_MS - performance.now());
  };
  for (const type of ['pointermove', 'keydown']) {
    addEventListener(type, onUse, { capture: true, passive: true, signal: use.signal });
  }
  // A frame may have taken the process that was ready.
  addEventListener('load', ({ target }) => target instanceof HTMLIFrameElement && prepareAfter(OPENING_MS), {
    capture: true,
  });
}
