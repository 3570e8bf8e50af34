/** Loads a frame whose process has ended, once somebody sees it. Whoever owns it hears "crash" before. */
export function bringBackFrame(this: HTMLIFrameElement, mayLoad: boolean): void {
  const observer = new IntersectionObserver((entries) => {
    if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
    observer.disconnect();
    this.dispatchEvent(new Event('crash'));
    const { src } = this;
    if (mayLoad) this.src = src;
  });
  observer.observe(this);
}
