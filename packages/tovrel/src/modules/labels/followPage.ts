/** Something that lies over a canvas and must move with it. */
export interface Follower {
  follow(): void;
}

const followers = new Set<Follower>();
let stopWatching: (() => void) | null = null;

/** Labels move at every picture: what happens inside them says nothing about the page. */
function isInsideLabels({ target }: MutationRecord): boolean {
  const element = target instanceof Element ? target : target.parentElement;
  return Boolean(element?.closest('.tovrel-labels'));
}

function watchPage(): () => void {
  let frame = 0;
  const schedule = () => {
    frame ||= requestAnimationFrame(() => {
      frame = 0;
      for (const follower of followers) follower.follow();
    });
  };
  const observer = new MutationObserver((records) => {
    if (!records.every(isInsideLabels)) schedule();
  });
  observer.observe(document, { subtree: true, childList: true, attributes: true, characterData: true });
  const ended = new AbortController();
  const { signal } = ended;
  window.addEventListener('resize', schedule, { signal });
  document.addEventListener('load', schedule, { signal, capture: true });
  document.fonts.addEventListener('loadingdone', schedule, { signal });
  return () => {
    observer.disconnect();
    ended.abort();
    cancelAnimationFrame(frame);
  };
}

/** Calls `follow` whenever the page may have moved the canvas. Returns what ends that. */
export function followPage(follower: Follower): () => void {
  followers.add(follower);
  stopWatching ??= watchPage();
  return () => {
    followers.delete(follower);
    if (followers.size > 0) return;
    stopWatching?.();
    stopWatching = null;
  };
}
