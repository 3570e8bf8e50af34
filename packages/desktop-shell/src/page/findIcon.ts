/** Where the page's icon is, once the page says so. */
export async function findIcon(): Promise<string> {
  if (document.readyState === 'loading') {
    await new Promise((resolve) => addEventListener('DOMContentLoaded', resolve, { once: true }));
  }
  const links = document.querySelectorAll<HTMLLinkElement>('link[rel~="icon" i]');
  return Array.from(links).find(({ href }) => href !== '')?.href ?? new URL('/favicon.ico', location.href).href;
}
