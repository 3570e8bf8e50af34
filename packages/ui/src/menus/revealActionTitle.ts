/** What showing a file among its neighbours is called on this system. */
export function revealActionTitle(): string {
  const { platform } = navigator;
  if (/mac|iphone|ipad/i.test(platform)) return 'Show in Finder';
  return /win/i.test(platform) ? 'Show in File Explorer' : 'Show in File Manager';
}
