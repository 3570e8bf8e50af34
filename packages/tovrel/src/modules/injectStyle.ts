/** Puts rules into the page once. They are its first layer and have no weight, so that any rule of the page wins. */
export function injectStyle(id: string, css: string): void {
  if (document.getElementById(id)) return;
  const style = document.createElement('style');
  style.id = id;
  style.textContent = `@layer tovrel {${css}}`;
  document.head.prepend(style);
}
