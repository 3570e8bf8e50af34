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
  /** Gives the place the keyboard. In a dialog that nobody expects only Tab, an arrow or a click leads on to it. */
  begin(dialog: HTMLDialogElement, place: HTMLElement | undefined, isUnexpected: boolean): void;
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
    // An Enter that is still held was pressed before.
    const dropHeld = (event: KeyboardEvent) => {
      if (event.key !== 'Enter' || !event.repeat) return;
      event.preventDefault();
      event.stopPropagation();
    };
    dialog.addEventListener('keydown', dropHeld, true);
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

  const begin: Kit['begin'] = (dialog, place, isUnexpected) => {
    if (!isUnexpected) return place?.focus();
    // It is read out, and the next key, which was meant for something else, presses and writes nothing.
    dialog.tabIndex = -1;
    dialog.focus();
    const noticed = new AbortController();
    let writtenAt = performance.now();
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.target !== dialog) return;
      // Escape turns the question away, as always, but in vim it also ends what somebody writes before they see the question.
      if (event.key !== 'Escape') writtenAt = event.timeStamp;
      else if (event.timeStamp - writtenAt > 1000) return;
      event.preventDefault();
      if (/^(Tab|Arrow)/.test(event.key)) place?.focus();
    };
    dialog.addEventListener('keydown', onKeyDown, { signal: noticed.signal });
    dialog.addEventListener('pointerdown', () => noticed.abort(), { signal: noticed.signal });
  };

  return { element, icon, openLayer, begin };
}
