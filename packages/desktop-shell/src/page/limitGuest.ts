/**
 * Takes from a guest's page what would end it or leads nowhere, and lets it do in another way what the browser has no window
 * for. From one of the program's own it takes the calls to other computers.
 */
export function limitGuest(): void {
  // As the last page of a sign-in does. There is no tab to close, and the view would stand still.
  window.close = () => {};
  // A script that asks without end can be ended only where it calls a function of the page.
  for (const name of ['alert', 'confirm', 'prompt'] as const) {
    const apply: ProxyHandler<() => unknown>['apply'] = (ask, self, words) => Reflect.apply(ask, self, words);
    Object.assign(window, { [name]: new Proxy(window[name], { apply }) });
  }
  // The program closes a window that a page opens, and the guest goes where that was to lead. Some pages tell that only later.
  window.open = new Proxy(window.open, {
    apply(open, self, [address, ...how]: [(string | URL)?, ...string[]]) {
      const opened = Reflect.apply(open, self, [address, ...how]);
      // A name may also stand for a frame.
      if (opened?.top !== opened || (address && String(address) !== 'about:blank')) return opened;
      // A form that the page then sends to this name opens a window of its own, and the guest goes there.
      opened.name = '';
      const go = (later: string | URL) => void (window.top!.location.href = new URL(later, document.baseURI).href);
      const place = Object.defineProperty({ assign: go, replace: go }, 'href', { get: () => 'about:blank', set: go });
      return new Proxy(opened, {
        get(of, name) {
          if (name === 'location') return place;
          // Who has closed it could give it no address.
          if (name === 'closed') return false;
          const value: unknown = Reflect.get(of, name);
          return typeof value === 'function' ? value.bind(of) : value;
        },
        set: (of, name, value) => (name === 'location' ? (go(value), true) : Reflect.set(of, name, value)),
      });
    },
  });
  // Their dialogs belong to a browser without windows. Without them pages offer downloads, and fields for files.
  for (const name of ['showOpenFilePicker', 'showSaveFilePicker', 'showDirectoryPicker']) {
    Reflect.deleteProperty(window, name);
  }
  // Nobody is asked for the right to use the clipboard. The way of copying that was there before needs only a click.
  const copy = (contents: Record<string, string>) => {
    // The browser says that it has copied also in a field for a password, where it does not.
    let isDone = false;
    const put = (event: ClipboardEvent) => {
      event.preventDefault();
      event.stopImmediatePropagation();
      for (const [type, text] of Object.entries(contents)) event.clipboardData?.setData(type, text);
      isDone = true;
    };
    addEventListener('copy', put, true);
    document.execCommand('copy');
    removeEventListener('copy', put, true);
    if (!isDone) throw new DOMException('Write permission denied.', 'NotAllowedError');
  };
  const readPicture = (picture: Blob) =>
    new Promise<string>((resolve) => {
      const reader = new FileReader();
      reader.onload = () => resolve(`<img src="${reader.result as string}">`);
      reader.readAsDataURL(picture);
    });
  // Pages without encryption that are not of this computer have no such clipboard.
  Object.assign(globalThis.Clipboard?.prototype ?? {}, {
    async writeText(text: string) {
      copy({ 'text/plain': text });
    },
    async write(items: ClipboardItem[]) {
      const contents: Record<string, string> = {};
      for (const item of items) {
        for (const type of item.types) {
          const content = await item.getType(type);
          if (type.startsWith('image/')) contents['text/html'] ??= await readPicture(content);
          else contents[type] = await content.text();
        }
      }
      copy(contents);
    },
  });
  const { ancestorOrigins } = location;
  const site = ancestorOrigins.item(ancestorOrigins.length - 1) ?? window.origin;
  // Nobody on the internet has such a name: the program answers there.
  if (!site.endsWith('.invalid')) return;
  for (const name of Object.getOwnPropertyNames(window)) {
    if (/^(?:webkit)?RTC/.test(name)) Reflect.deleteProperty(window, name);
  }
}
