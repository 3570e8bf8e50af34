/**
 * Loads a frame whose process has ended, once somebody sees it. One that does so again and again waits until it is shown
 * the next time. Whoever owns the frame hears "crash" before.
 */
export function bringBackFrame(this: HTMLIFrameElement, isRepeated: boolean): void {
  let mayLoad = !isRepeated;
  const observer = new IntersectionObserver((entries) => {
    if (!entries.at(-1)?.isIntersecting) {
      mayLoad = true;
      return;
    }
    this.dispatchEvent(new Event('crash'));
    if (!mayLoad) return;
    observer.disconnect();
    const { src } = this;
    this.src = src;
  });
  observer.observe(this);
}
