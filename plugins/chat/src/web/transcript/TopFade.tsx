/** At the top of a transcript's view: words that scroll out of it fade, in place of being cut. */
export const TopFade = () => (
  <div
    aria-hidden
    className="pointer-events-none sticky top-0 z-1 -mb-6 h-6 bg-linear-to-b from-background to-transparent"
  />
);
