/** Where the page's icon is, once the page says so. Undefined when its site doesn't give it to this person. */
export async function findIcon(): Promise<string | undefined> {
  if (document.readyState === 'loading') {
    await new Promise((resolve) => addEventListener('DOMContentLoaded', resolve, { once: true }));
  }
  const links = document.querySelectorAll<HTMLLinkElement>('link[rel~="icon" i]');
  const url = Array.from(links).find(({ href }) => href !== '')?.href ?? new URL('/favicon.ico', location.href).href;
  if (new URL(url).origin !== location.origin) return url;
  // What is loaded by its address alone cannot refuse a sign-in, and would keep the page from all further input.
  const isGiven = await fetch(url).then(
    ({ ok }) => ok,
    () => true,
  );
  return isGiven ? url : undefined;
}
