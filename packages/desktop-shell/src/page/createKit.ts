import type { IconName, KitOptions } from '../surfaces/views';

export interface OpenLayer<Result> {
  dialog: HTMLDialogElement;
  /** Closes the layer; the element that had the focus before gets it back. */
  close(result?: Result): void;
  /** Settles with the result, or with nothing when the person turned away. */
  closed: Promise<Result | undefined>;
}

export interface Kit {
  element<Tag extends keyof HTMLElementTagNameMap>(
    tag: Tag,
    properties?: Partial<HTMLElementTagNameMap[Tag]>,
    ...children: (Node | string)[]
  ): HTMLElementTagNameMap[Tag];
  icon(name: IconName, size: number): SVGSVGElement;
  openLayer<Result>(properties: Partial<HTMLDialogElement>, ...children: Node[]): OpenLayer<Result>;
  /** The dialog hears no keys until none was pressed for so long: the person may still be typing elsewhere. */
  awaitKeyPause(dialog: HTMLDialogElement, milliseconds: number): void;
}

/** What everything that the shell draws in a page is made of. */
export function createKit({ styles, icons, shadowMode }: KitOptions): Kit {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(styles);

  const element: Kit['element'] = (tag, properties = {}, ...children) => {
    const created = Object.assign(document.createElement(tag), properties);
    created.append(...children);
    return created;
  };

  const icon: Kit['icon'] = (name, size) => {
    const svg = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
    svg.setAttribute('viewBox', '0 0 24 24');
    svg.setAttribute('width', String(size));
    svg.setAttribute('height', String(size));
    svg.setAttribute('class', name);
    svg.ariaHidden = 'true';
    for (const lines of icons[name]) {
      const path = document.createElementNS('http://www.w3.org/2000/svg', 'path');
      path.setAttribute('d', lines);
      svg.append(path);
    }
    return svg;
  };

  /** A modal dialog of the page lies above everything in it, also above its own open dialogs. */
  const openLayer: Kit['openLayer'] = <Result>(properties: Partial<HTMLDialogElement>, ...children: Node[]) => {
    const host = element('div');
    const root = host.attachShadow({ mode: shadowMode });
    const dialog = element('dialog', properties, ...children);
    root.adoptedStyleSheets = [sheet];
    root.append(dialog);
    // As the last child it would have the styles of the whole page worked out anew.
    document.documentElement.insertBefore(host, document.body);
    // The page's own shortcuts rest while the person answers the shell.
    for (const type of ['keydown', 'keyup', 'keypress', 'pointerdown', 'mousedown', 'click', 'focusin']) {
      host.addEventListener(type, (event) => event.stopPropagation());
    }
    dialog.addEventListener('contextmenu', (event) => event.preventDefault());
    frameHandle.openLayers += 1;
    const before = document.activeElement;

    let result: Result | undefined;
    const closed = new Promise<Result | undefined>((resolve) => {
      dialog.addEventListener('close', () => {
        host.remove();
        frameHandle.openLayers -= 1;
        // The browser does so for an element only.
        if (before instanceof HTMLIFrameElement) before.contentWindow?.focus();
        resolve(result);
      });
    });
    dialog.showModal();
    const close = (chosen?: Result) => {
      // A frame that gets the focus back takes it from the page, which closes its menus once more.
      if (!dialog.open) return;
      result = chosen;
      dialog.close();
    };
    return { dialog, close, closed };
  };

  const awaitKeyPause: Kit['awaitKeyPause'] = (dialog, milliseconds) => {
    const heard = new AbortController();
    let lastKeyAt = performance.now();
    const drop = (event: KeyboardEvent) => {
      // These only move about, and whoever uses them has seen the dialog.
      if (/^(Tab|Shift|Arrow)/.test(event.key)) return;
      if (event.timeStamp - lastKeyAt >= milliseconds) return heard.abort();
      lastKeyAt = event.timeStamp;
      event.preventDefault();
      event.stopPropagation();
    };
    dialog.addEventListener('keydown', drop, { capture: true, signal: heard.signal });
    dialog.addEventListener('pointerdown', () => heard.abort(), { capture: true, signal: heard.signal });
  };

  return { element, icon, openLayer, awaitKeyPause };
}
