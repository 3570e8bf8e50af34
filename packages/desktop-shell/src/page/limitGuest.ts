/** Takes from a guest's page what would end it, and from one of the program's own the calls to other computers. */
export function limitGuest(): void {
  // As the last page of a sign-in does. There is no tab to close, and the view would stand still.
  window.close = () => {};
  // A script that asks without end can be ended only where it calls a function of the page.
  for (const name of ['alert', 'confirm', 'prompt'] as const) {
    const apply: ProxyHandler<() => unknown>['apply'] = (ask, self, words) => Reflect.apply(ask, self, words);
    Object.assign(window, { [name]: new Proxy(window[name], { apply }) });
  }
  const { ancestorOrigins } = location;
  const site = ancestorOrigins.item(ancestorOrigins.length - 1) ?? window.origin;
  // Nobody on the internet has such a name: the program answers there.
  if (!site.endsWith('.invalid')) return;
  for (const name of Object.getOwnPropertyNames(window)) {
    if (/^(?:webkit)?RTC/.test(name)) Reflect.deleteProperty(window, name);
  }
}
