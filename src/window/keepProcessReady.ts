/** What has just opened has the machine to itself for so long. */
const OPENING_MS = 2000;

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
  const prepare = () => {
    clearTimeout(opening);
    opening = setTimeout(() => (link.href = `/icon.svg?${++count}`), OPENING_MS);
  };
  prepare();
  // A frame may have taken the process that was ready.
  addEventListener('load', ({ target }) => target instanceof HTMLIFrameElement && prepare(), { capture: true });
}
